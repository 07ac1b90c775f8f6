// What the owners of handles ask of a gesture, and tell the pointer.
#pragma once
#include "widgetry/gestures/git.h"

enum GIT_cursor_tip_e {
    GIT_no_tip = 0,
    GIT_rotation_tip = 12,
    GIT_point_tip = 14,
    GIT_linear_tip = 19,
    GIT_axis_tip = 22
};
inline void GIT_set_cursor_tip(QDUI_selection_s* selection, int tip) { selection->cursor_tip = tip; }

enum GIT_presel_csr_hint_t { GIT_no_hint = 0, GIT_not_draggable = 1, GIT_draggable = 2, GIT_hint_leader = 4 };
using GIT_drag_filter_t = bool (*)(SEL_selected_object_s* object, QDUI_selection_s* selection, void* data,
                                   GIT_presel_csr_hint_t* hint);
inline void GIT_register_drag_filter_cb(QDUI_selection_s* selection, GIT_drag_filter_t filter, void* data) {
    selection->drag_filter = [=](SEL_selected_object_s* object, QDUI_selection_s* asking) {
        GIT_presel_csr_hint_t hint = GIT_not_draggable;  // our pointer has no picture for it
        return filter(object, asking, data, &hint);
    };
}
bool SEL_is_object_draggable(QDUI_selection_s* selection, SEL_selected_object_s object);

// Whether the selection's popup menu may be asked for there (GIT_popup_mode_e).
bool GIT_offers_popup(const QDUI_selection_s* selection, const SEL_selected_object_s& object);

inline int GIT_ask_drag_pos_modifier(const QDUI_selection_s* selection) { return selection->gesture.modifier; }
inline tag_t GIT_ask_dbclick_tag(const QDUI_selection_s* selection) {
    return selection->gesture.code == SEL_DOUBLE_CLICK ? selection->gesture.object.tag : NULL_TAG;
}
