// Gestures: the one road on which all that the user does in the graphics window reaches a selection.
#pragma once
#include "widgetry/selection/sel.h"

// Tests the selection's mask, stores the gesture, asks the filters, changes list and highlights, and calls back.
// Answers why nothing came of it, as a sentence for the user, or nothing.
//
// The maker of a gesture doesn't know the selection, so codes are fitted to it: a position with a snap becomes the
// snapped gesture where that is waited for, and SEL_OVER_OBJECT becomes SEL_OVER_SELECTED over what is selected.
[[nodiscard]] std::string SEL_deliver(const SEL_gesture_s& gesture);  // to the selection whose turn it is
// The dialog is the receiver's; a start callback names its own, which is not in front yet.
[[nodiscard]] std::string SEL_deliver(QDUI_selection_s* selection, const SEL_gesture_s& gesture,
                                      DLG_cb_data_s* dialog = nullptr);

// As if the user had done it. False when nothing came of it.
bool GIT_select_single(QDUI_selection_s* selection, int vseq, const SEL_selected_object_s* object);
bool GIT_deselect_all(QDUI_selection_s* selection);

// ---- The record, for those who come from the gestures' side ----
void GIT_init_context(QDUI_selection_s* selection, void* application_data);  // empty, and waiting for nothing
inline void GIT_set_gesture_mask(QDUI_selection_s* selection, int mask) { selection->mask = mask; }
inline void GIT_add_gesture_bits(QDUI_selection_s* selection, int bits) { selection->mask |= bits; }
inline void GIT_remove_gesture_bits(QDUI_selection_s* selection, int bits) { selection->mask &= ~bits; }
inline void GIT_set_snap_tb_vis_mask(QDUI_selection_s* selection, int methods) { selection->snap_switches = methods; }
inline void GIT_set_snap_toolbar(QDUI_selection_s* selection, bool shown) { selection->snap_toolbar_shown = shown; }
const INFER_PT_data_s* GIT_ask_snap_data(const QDUI_selection_s* selection);  // null unless the last gesture snapped
tag_t GIT_ask_drag_handle(const QDUI_selection_s* selection);                 // none unless a handle is dragged
tag_t GIT_ask_drag_object(const QDUI_selection_s* selection);                 // none unless an object is dragged
