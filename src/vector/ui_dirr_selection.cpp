// The constructor's selection: how it begins and ends, what each method makes of it, and its gestures.
#include <algorithm>
#include <map>
#include <utility>

#include "modelstore/condemned.h"
#include "occtree/as_shown.h"
#include "src/vector/ui_dirr_private.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/dss_view.h"
#include "widgetry/dialogs/cue.h"
#include "widgetry/gestures/git.h"
#include "widgetry/gestures/git_snap.h"
#include "widgetry/windows/frame.h"
#include "widgetry/windows/uipos.h"

using Frame = UI_DIRR_frame_s;
using Method = UI_DIRR_base_method_t;

// ---- Starting afresh ----
void UI_DIRR__clear_constraints(Frame* frame) {
    std::ranges::fill(frame->constraint_tag, NULL_TAG);
    std::ranges::fill(frame->occ_constraint_tag, NULL_TAG);
}

void UI_DIRR__reinitialize_data(Frame* frame, bool clear_constraints) {
    UI_DIRR__trace("UI_DIRR__reinitialize_data\n");
    UI_DIRR__end_point_selection(frame);
    if (!frame->keep_selection) {
        frame->num_constraints = 0;
        frame->condition = UI_DIRR_NOTHING_YET;
        frame->text_entry = false;
        if (frame->selection) SEL_free_list(&frame->selection->selected);
    }
    if (clear_constraints) {
        UI_DIRR__clear_constraints(frame);
        frame->face_point_face = frame->face_point_curve = NULL_TAG;
    }
    frame->num_solutions = frame->solution = 0;
    frame->reverse = false;
    frame->palette_label = UI_DIRR_ask_method_name(UI_DIRR_ask_method(frame));
    frame->vector = frame->selection_view = NULL_TAG;
}

// ---- The methods ----
static SEL_filter_procedure_t filter_of(Frame* frame) {
    return [frame](SEL_selected_object_s* object, QDUI_selection_s* selection) {
        int kind[] = {object->type, object->subtype};
        return UI_DIRR__filter_cb(&object->tag, kind, frame, selection);
    };
}

void UI_DIRR__set_selection_type(Frame* frame) {
    constexpr int any_key = GIT_shift | GIT_control | GIT_alt;
    const UI_DIRR_options_s& options = frame->options;
    QDUI_selection_s* selection = frame->selection;
    const auto for_client = [&](UI_DIRR_gesture_filter_t filter) {
        return filter ? SEL_filter_procedure_t(filter, options.client_data) : SEL_filter_procedure_t();
    };
    selection->mask = GIT_GCB_SINGLE_SELECTION;
    if (options.enable_drag) {
        selection->mask |= GIT_GCB_HANDLE_DRAG | GIT_GCB_DETACHED_DRAG;
        selection->drag_filter = for_client(options.drag_filter_cb);
        selection->drag_modifiers = any_key;
    }
    if (options.enable_spaceball) selection->mask |= GIT_GCB_INPUT3D_NOTIFY;
    if (options.enable_motion) selection->mask |= GIT_GCB_PRESEL_NOTIFY;
    if (options.enable_dbclick) selection->mask |= GIT_GCB_DBCLICK;
    if (options.enable_dbclick && options.dbclick_filter_cb)
        selection->double_click_filter = for_client(options.dbclick_filter_cb);
    if (options.snap_candidate_cb)
        GIT_register_snap_candidate_cb(selection, options.snap_candidate_cb, options.client_data);
    selection->objects = options.allow_display_objects ? SEL_SELECT_OBJECTS_BOTH : SEL_SELECT_REGULAR_OBJECTS_ONLY;
}

namespace {
struct Picking {
    const char* name;  // in traces
    void (*enable)(Frame*);
    int (*handler)(Frame*);
};
}  // namespace

static const std::map<Method, Picking> pickings{
    {UI_DIRR_INFERRED,
     {"UI_DIRR__inferred_option",
      [](Frame* frame) {
          frame->options.enable_motion = true;  // for the axes of coordinate systems
          if (!frame->fixed_available) frame->solution = UI_DIRR_AXIS_OF_FACE;
          UI_DIRR__enable_inferred_selections(frame);
      },
      UI_DIRR__process_selection}},
    {UI_DIRR_AT_ANGLE, {"UI_DIRR__angle_option", [](Frame* frame) { frame->text_entry = false; }, nullptr}},
    {UI_DIRR_CURVE_AXIS,
     {"UI_DIRR__edge_curve_option",
      [](Frame* frame) {
          UI_DIRR__enable_all_wires_and_edges(frame, true);
          UI_DIRR__enable_facets(frame);
          UI_DIRR__enable_section_edges(frame);
          UI_DIRR__enable_datum_axis(frame);
      },
      UI_DIRR__select_edge_curve_axis}},
    {UI_DIRR_ON_CURVE,
     {"UI_DIRR__on_curve_option",
      [](Frame* frame) {
          UI_DIRR__enable_all_wires_and_edges(frame, true);
          UI_DIRR__enable_facets(frame);
      },
      UI_DIRR__select_on_curve}},
    {UI_DIRR_FACE_NORMAL,
     {"UI_DIRR__face_option",
      [](Frame* frame) {
          if (!frame->fixed_available) frame->solution = UI_DIRR_NORMAL_AT_POINT;
          UI_DIRR__enable_faces(frame);
          UI_DIRR__enable_planes(frame);
      },
      UI_DIRR__select_face_or_plane}},
    {UI_DIRR_PLANE_NORMAL, {"UI_DIRR__datum_plane_option", UI_DIRR__enable_planes, UI_DIRR__select_datum_plane}},
    {UI_DIRR_DATUM_AXIS, {"UI_DIRR__datum_axis_option", UI_DIRR__enable_datum_axis, UI_DIRR__select_datum_axis}},
    {UI_DIRR_ON_SURFACE, {"UI_DIRR__surface_option", UI_DIRR__enable_faces, UI_DIRR__select_surface}}};

static void set_up_picking(Frame* frame, Method method, const Picking& picking) {
    UI_DIRR__trace("%s, frame = %p\n", picking.name, static_cast<void*>(frame));
    UI_DIRR__set_prompt(frame, method);
    frame->pick_handler = picking.handler;
    if (!frame->selection) return;
    if (method != UI_DIRR_INFERRED) SEL_disable_all_types(&frame->selection->filter);
    if (method != UI_DIRR_INFERRED || !frame->options.inferred_mode)
        frame->selection->filter_procedure = filter_of(frame);
    picking.enable(frame);
    UI_DIRR__set_selection_type(frame);
}

static void take_axis(Frame* frame, Method method) {
    set_up_picking(frame, method, {"UI_DIRR__axis_option", [](Frame*) {}, nullptr});
    frame->reverse = std::exchange(frame->options.reverse_axis, false);
    frame->text_entry = false;
    const QDS::Math::Matrix3 axes;
    const QDS::Math::Vector3 axis = method == UI_DIRR_XC || method == UI_DIRR_NEG_XC   ? axes.x
                                    : method == UI_DIRR_YC || method == UI_DIRR_NEG_YC ? axes.y
                                                                                       : axes.z;
    const bool negative = method >= UI_DIRR_NEG_XC && method <= UI_DIRR_NEG_ZC;
    UI_DIRR__assign_values(frame, negative == frame->reverse ? axis : QDS::Math::Vector3() - axis);
    UI_DIRR__create_from_values(frame);
}

void UI_DIRR__set_base_mode(Frame* frame, Method method) {
    const UI_DIRR_inside inside(frame);
    UI_DIRR__trace("UI_DIRR__set_base_mode, new mode is %d\n", method);
    mtClearStatusArea();
    frame->menu_option = UI_DIRR_ask_index_of_method(frame, method);
    frame->options.method = method;
    if (method == UI_DIRR_TWO_POINTS)
        UI_DIRR__two_points_option(frame);
    else if (method >= UI_DIRR_XC && method <= UI_DIRR_VIEW_DIRECTION)
        take_axis(frame, method);
    else if (pickings.contains(method))
        set_up_picking(frame, method, pickings.at(method));
}

// ---- Beginning and ending ----
// False when the menu stands on a method that needs a dialog.
static bool begin(DLG_cb_data_s* dialog, Frame* frame, const char* prompt, UI_DIRR_vector_cb_t vector_cb) {
    if (UI_DIRR__is_tracing()) ERROR_lprintf("    caller is ...\n");
    frame->dialog_data = dialog;
    frame->selection_active = true;
    frame->options.prompt = MT_cut_cue(prompt ? prompt : "");
    frame->vector_cb = vector_cb;
    if (frame->menu_index < 0) return true;
    if (dialog) mtAskItemValue(dialog, frame->menu_index, &frame->menu_option);
    frame->options.method = UI_DIRR_ask_method(frame);
    return frame->options.method != UI_DIRR_AT_ANGLE && frame->options.method != UI_DIRR_VECTOR_CONSTRUCTOR;
}

static void UI_DIRR__destroy_cb(Frame* frame) {
    UI_DIRR__trace("    destroy normal reason\n");
    frame->selection_active = frame->owns_selection = false;
    frame->selection = nullptr;
    if (frame->destroy_cb) frame->destroy_cb(frame->options.client_data);
}

static void activate_dirr_selection(Frame* frame) {
    frame->callback_invoked = false;
    if (!frame->owns_selection) frame->selection = SEL_push_current_selection(frame->dialog_data);
    frame->owns_selection = true;
    QDUI_selection_s* selection = frame->selection;
    SEL_unhighlight_list(&selection->selected);
    GIT_init_context(selection, frame);
    selection->destroy_callback = [frame] { UI_DIRR__destroy_cb(frame); };
    selection->debug_name = "UI_DIRR";
    selection->mask = GIT_GCB_SINGLE_SELECTION;
    selection->callback = {UI_DIRR__select_cb, frame};
    selection->filter_procedure = filter_of(frame);
    selection->options = frame->options.selection_options;
    selection->after_modeling = frame->options.update_option == SO_after_modeling;
    UI_DIRR__reinitialize_data(frame, true);
    UI_DIRR__set_base_mode(frame, frame->options.method);
}

bool UI_DIRR_activate_selection(DLG_cb_data_s* dialog, Frame* frame, const char* prompt,
                                UI_DIRR_vector_cb_t vector_cb) {
    const UI_DIRR_inside inside(frame);
    UI_DIRR__trace("UI_DIRR_activate_selection\n");
    const bool picks = begin(dialog, frame, prompt, vector_cb);
    activate_dirr_selection(frame);
    return picks;
}

bool UI_DIRR_activate_inferred_selection(DLG_cb_data_s* dialog, QDUI_selection_s* selection, Frame* frame,
                                         const char* prompt, UI_DIRR_vector_cb_t vector_cb) {
    const UI_DIRR_inside inside(frame);
    UI_DIRR__trace("UI_DIRR_activate_inferred_selection\n");
    if (!begin(dialog, frame, prompt, vector_cb)) return false;
    const int clients_mask = selection->mask;
    frame->callback_invoked = false;
    UI_DIRR__reinitialize_data(frame, true);
    frame->selection = selection;
    UI_DIRR__set_base_mode(frame, frame->options.method);
    selection->mask = clients_mask | GIT_GCB_SINGLE_SELECTION;
    selection->options |= frame->options.selection_options;
    SEL_set_facet_face_edge_selection(&selection->filter, frame->options.facet_selection);
    return true;
}

void UI_DIRR_deactivate_inferred_selection(Frame* frame) {
    frame->vector_cb = nullptr;
    frame->callback_invoked = false;
    UI_DIRR__end_point_selection(frame);
    UI_DIRR__remove_axis_highlight(frame);
    frame->selection_active = false;
    if (!frame->owns_selection) frame->selection = nullptr;
}

void UI_DIRR_deactivate_selection(Frame* frame) {
    UI_DIRR_deactivate_inferred_selection(frame);
    if (!frame->owns_selection) return;
    UI_DIRR__trace("  popping dirr selection...%p\n", static_cast<void*>(frame->selection));
    SEL_pop_current_selection(frame->selection);
}

static void unselect(Frame* frame, tag_t object) {
    if (object && frame->selection && frame->selection->selected.remove(object)) DSS_HILT_unhighlight_object(object);
}

void UI_DIRR_unselect_picked_objects(Frame* frame) {
    for (const tag_t object : frame->constraint_tag) unselect(frame, object);
    for (const tag_t object : frame->occ_constraint_tag) unselect(frame, object);
}

// ---- Gestures ----
bool UI_DIRR__handle_unselect_point(tag_t object, Frame* frame) {
    UI_DIRR__trace("UI_DIRR__handle_unselect_point \n num_constraints = %d \n", frame->num_constraints);
    const bool second = object == frame->constraint_tag[1] || object == frame->occ_constraint_tag[1];
    UI_DIRR__trace(" removed index is %d\n", second);
    for (tag_t* pair : {frame->constraint_tag, frame->occ_constraint_tag}) {
        if (!second) pair[0] = pair[1];
        pair[1] = NULL_TAG;
    }
    --frame->num_constraints;
    unselect(frame, object);
    frame->condition = UI_DIRR_POINT_UNSELECTED;
    return false;
}

static int take_handle(Frame* frame, tag_t handle) {
    frame->picked_display_object = handle;
    if (frame->toolkit_mode == UI_DIRR_TOOLKIT_DIALOG) return 1;
    if (frame->vector_cb) frame->vector_cb(frame->options.client_data, handle);
    if (frame->selection) frame->selection->double_click_candidate = handle;  // unless the client has ended it
    unselect(frame, handle);
    return 0;
}

static int on_pick(Frame* frame, QDUI_selection_s* selection) {
    const SEL_gesture_s gesture = selection->gesture;
    int kind[] = {gesture.object.type, gesture.object.subtype};
    const tag_t object = UI_DIRR__get_selected_object(frame, selection, kind);
    if (frame->options.allow_display_objects && DISP_OBJ_is_display_object(object)) return take_handle(frame, object);

    const tag_t first = frame->constraint_tag[0];
    const bool has_pair = frame->constraint_tag[1];  // the next point begins another
    if (first && (has_pair || RM_ask_entity_type(first) != RM_point || kind[0] != RM_point)) {
        UI_DIRR_erase_temp_display(frame);
        if (RM_ask_entity_type(first) == RM_point)  // of a client's list, too
            for (const tag_t point : frame->occ_constraint_tag)
                if (!OCC_is_same_object(point, gesture.object.tag)) unselect(frame, point);
        UI_DIRR__clear_constraints(frame);
        frame->num_constraints = 0;
        frame->condition = UI_DIRR_NOTHING_YET;
        if (frame->vector) RM_set_condemned_state(std::exchange(frame->vector, NULL_TAG), true);
    } else if (!first) {
        UI_DIRR_erase_temp_display(frame);
    }
    frame->selection_view = DISPLAY_ask_tag_of_active_vseq(gesture.vseq);
    frame->pick_point = UIPOS_in_view(gesture.position, gesture.vseq);
    const bool failed = frame->pick_handler && frame->pick_handler(frame);
    if (!frame->options.inferred_mode && frame->selection) SEL_free_list(&frame->selection->selected);
    return failed;
}

static void on_unselect(Frame* frame, QDUI_selection_s* selection) {
    if (frame->num_constraints < 2 || selection->deselected.empty()) {
        frame->constraint_tag[0] = frame->occ_constraint_tag[0] = NULL_TAG;
        frame->num_constraints = 0;
        selection->mask = GIT_GCB_SINGLE_SELECTION;
    } else {
        UI_DIRR__handle_unselect_point(selection->deselected.front().tag, frame);
        selection->mask = GIT_GCB_SINGLE_SELECTION | GIT_GCB_SINGLE_DESELECTION;
    }
    UI_DIRR_erase_temp_display(frame);
    frame->keep_selection = false;
    frame->vector = NULL_TAG;
    frame->condition = UI_DIRR_NOTHING_YET;
    mtClearStatusArea();
}

static void hand_on(Frame* frame, QDUI_selection_s* selection, UI_DIRR_handler_t handler, void* data,
                    const char* lack) {
    if (ERROR_check(handler, UI_DIRR__source, lack) && !handler(selection, data)) UI_DIRR_deactivate_selection(frame);
}

int UI_DIRR__select_cb(DLG_cb_data_s*, Frame* frame, QDUI_DIALOG_PICK_CB_s* event) {
    const UI_DIRR_inside inside(frame);
    const UI_DIRR_options_s& options = frame->options;
    QDUI_selection_s* selection = event->selection;
    const int code = selection->gesture.code;
    frame->text_entry = false;
    if (code == SEL_SELECTED) return on_pick(frame, selection);

    if (code == SEL_DESELECTED) {
        on_unselect(frame, selection);
    } else if ((code >= SEL_MOTION && code < SEL_DRAG_BEGIN) || code == SEL_SNAPPED_MOTION) {
        UI_DIRR__preselect_axis(frame);
        if (options.gesture_cb) options.gesture_cb(selection, options.client_data);
    } else if ((code >= SEL_DRAG_BEGIN && code <= SEL_DRAG_END) || code == SEL_SNAPPED_DRAG_MOVE ||
               code == SEL_SNAPPED_DRAG_END) {
        hand_on(frame, selection, options.drag_cb, frame->drag_data ? frame->drag_data : options.client_data,
                "Please specify a drag callback when enabling dragging!");
    } else if (code == SEL_SPACEBALL) {
        hand_on(frame, selection, options.spaceball_cb, options.client_data,
                "Please specify a spaceball callback when enabling it!");
    } else if (code == SEL_DOUBLE_CLICK) {
        hand_on(frame, selection, options.dbclick_cb, options.client_data,
                "Please specify a dbclick callback when enabling dbclick!");
    }
    return 0;
}
