// The run of a point constructor, from a gesture to the result. For its dialog, its steps and the other constructors.
#pragma once
#include "qdutilsint/point/ui_point.h"

inline constexpr const char* UI_POINT_dialog_command = "QDS::UI::Comp::PtConstructor";  // its object is the frame

// ---- The frame and its menu ----
QDUTILSINT_EXPORT void UI_POINT__init_frame(UI_POINT_frame_s* frame);  // forgets all but the options
QDUTILSINT_EXPORT bool UI_POINT__is_sketch_smart_point(
    UI_POINT_frame_s* frame);  // an associative point is required, and a sketch is active
// For hosts: points where curves cross follow them. On a drawing they do so by themselves, as the view shows them.
QDUTILSINT_EXPORT void UI_POINT__follow_crossings(UI_POINT_options_s* options);
// For whoever runs the constructor again: a result has its offset already, and would get it a second time.
QDUTILSINT_EXPORT void UI_POINT__start_at_base(UI_POINT_options_s* options);
QDUTILSINT_EXPORT void UI_POINT__configure_menu(UI_POINT_frame_s* frame, MT_options_s* menu);
QDUTILSINT_EXPORT void UI_POINT__configure_block_menu(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT bool UI_POINT__not_allowed_in_menu(UI_POINT_base_method_t method);  // it needs the dialog's fields
QDUTILSINT_EXPORT void UI_POINT__set_base_mode(UI_POINT_frame_s* frame,
                                               UI_POINT_base_method_t method);  // outside the dialog, starts it too
QDUTILSINT_EXPORT void UI_POINT__start_method(
    UI_POINT_frame_s* frame);  // runs the present method's option step, if it has one

// ---- The dialog ----
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__run_block(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT void UI_POINT__set_block_base_mode(UI_POINT_frame_s* frame, UI_POINT_base_method_t method);
QDUTILSINT_EXPORT void UI_POINT__set_point_values(UI_POINT_frame_s* frame);  // the coordinate fields show `point`
QDUTILSINT_EXPORT void UI_POINT__reinit_point_data(UI_POINT_frame_s* frame,
                                                   bool reset);  // for a new base point; `reset` forgets the picks
QDUTILSINT_EXPORT bool UI_POINT__coord_val_changed(
    UI_POINT_frame_s* frame);  // the point with its offset has left the start
QDUTILSINT_EXPORT tag_t UI_POINT__process_okay_apply(UI_POINT_frame_s* frame, UI_POINT_response_t* result);

// ---- Gestures ----
QDUTILSINT_EXPORT int UI_POINT__process_selection(DLG_cb_data_s* dialog, void* frame, QDUI_DIALOG_PICK_CB_s* pick);
// `handled`: the gesture was the client's. `keep_active` may be null.
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__handle_gesture(QDUI_DIALOG_PICK_CB_s* pick, UI_POINT_frame_s* frame,
                                                               bool* handled, int* keep_active);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__process_position(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_response_t UI_POINT__process_single_select(UI_POINT_frame_s* frame,
                                                                      QDUI_selection_s* selection, tag_t object,
                                                                      int type_and_subtype[2]);
QDUTILSINT_EXPORT void UI_POINT__process_single_deselect(UI_POINT_frame_s* frame, tag_t object, bool from_offset);

// ---- What was picked or snapped to. Each gives the work part's copy of another part's object, where one is due. ----
QDUTILSINT_EXPORT tag_t UI_POINT__get_selection_object(UI_POINT_frame_s* frame, SEL_selected_object_s* type_out);
QDUTILSINT_EXPORT tag_t UI_POINT__get_toolbar_infer_object(UI_POINT_frame_s* frame, SEL_selected_object_s* type_out,
                                                           const INFER_PT_data_s** snap_data);
QDUTILSINT_EXPORT void UI_POINT__get_toolbar_infer_2objects(UI_POINT_frame_s* frame, tag_t objects[2],
                                                            SEL_selected_object_s types_out[2],
                                                            const INFER_PT_data_s** snap_data);
QDUTILSINT_EXPORT void UI_POINT__refresh_toolbar_infer_object(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT tag_t UI_POINT__interpart_copy(UI_POINT_frame_s* frame, tag_t object);
QDUTILSINT_EXPORT void UI_POINT__resolve_interpart_mode(UI_POINT_frame_s* frame);  // by the user's toggle

// ---- From step to step ----
enum UI_POINT_status_t : int {  // what the status area says has been specified
    UI_POINT_EXISTING_STATUS,
    UI_POINT_CONTROL_STATUS,
    UI_POINT_CENTER_STATUS,
    UI_POINT_END_STATUS,
    UI_POINT_QUADRANT_STATUS,
    UI_POINT_INTERSECTION_STATUS,
    UI_POINT_ON_SURFACE_STATUS,
    UI_POINT_ON_CURVE_STATUS,
    UI_POINT_CURSOR_STATUS,
    UI_POINT_POLE_STATUS,
    UI_POINT_DEFPT_STATUS,
    UI_POINT_EXPRESSION_STATUS,
    UI_POINT_FIXED_STATUS
};
QDUTILSINT_EXPORT void UI_POINT__next_state(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT bool UI_POINT__should_exit(
    UI_POINT_frame_s* frame);  // the point is complete; the frame then waits for the next
QDUTILSINT_EXPORT void UI_POINT__finish_step(UI_POINT_frame_s* frame, int status_kind);
QDUTILSINT_EXPORT void UI_POINT__set_status(UI_POINT_frame_s* frame, int kind);
QDUTILSINT_EXPORT void UI_POINT__set_prompt(UI_POINT_frame_s* frame, const char* text);
QDUTILSINT_EXPORT void UI_POINT__update_cue(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT void UI_POINT__reject_steps(UI_POINT_frame_s* frame);  // gives up all that are under way
QDUTILSINT_EXPORT void UI_POINT__parm_reject(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT void UI_POINT__csys_pt_reject(UI_POINT_frame_s* frame);

// ---- Filters; the third argument is the frame ----
QDUTILSINT_EXPORT int UI_POINT__filter_cb(tag_t* object, int types[], void* frame, QDUI_selection_s* selection);
QDUTILSINT_EXPORT int UI_POINT__center_pt_filter_cb(tag_t* object, int types[], void* frame,
                                                    QDUI_selection_s* selection);
QDUTILSINT_EXPORT int UI_POINT__intersect_filter_cb(tag_t* object, int types[], void* frame,
                                                    QDUI_selection_s* selection);
QDUTILSINT_EXPORT void UI_POINT__set_filter(
    UI_POINT_frame_s* frame, UI_POINT_filter_fn_t filter);  // makes one of them the selection's procedure

// ---- What the selection waits for ----
QDUTILSINT_EXPORT void UI_POINT__reset_selection(UI_POINT_frame_s* frame);  // to what all methods share
QDUTILSINT_EXPORT void UI_POINT__clear_selection(UI_POINT_frame_s* frame);  // to nothing
QDUTILSINT_EXPORT void UI_POINT__set_selection_data(UI_POINT_frame_s* frame, bool arcs_at_center);
QDUTILSINT_EXPORT void UI_POINT__set_drag_gestures(UI_POINT_frame_s* frame, int* mask);
QDUTILSINT_EXPORT void UI_POINT__enable_subtype_94(
    SEL_filter_s* filter);  // facets that become solids when they are picked
// Each sets the cue, the kinds of objects and the step that takes them.
QDUTILSINT_EXPORT void UI_POINT__sel_inferred_point(UI_POINT_frame_s* frame, SEL_filter_s* filter);
QDUTILSINT_EXPORT void UI_POINT__sel_existing_point(UI_POINT_frame_s* frame, SEL_filter_s* filter);
QDUTILSINT_EXPORT void UI_POINT__sel_end_point(UI_POINT_frame_s* frame, SEL_filter_s* filter);
QDUTILSINT_EXPORT void UI_POINT__sel_control_point(UI_POINT_frame_s* frame, SEL_filter_s* filter);
QDUTILSINT_EXPORT void UI_POINT__sel_center_point(UI_POINT_frame_s* frame, SEL_filter_s* filter);
QDUTILSINT_EXPORT void UI_POINT__sel_quad_point(UI_POINT_frame_s* frame, SEL_filter_s* filter);
QDUTILSINT_EXPORT void UI_POINT__sel_at_angle(UI_POINT_frame_s* frame, SEL_filter_s* filter);
QDUTILSINT_EXPORT void UI_POINT__sel_on_curve(UI_POINT_frame_s* frame, SEL_filter_s* filter);
QDUTILSINT_EXPORT void UI_POINT__sel_on_surface(UI_POINT_frame_s* frame, SEL_filter_s* filter);
QDUTILSINT_EXPORT void UI_POINT__sel_intersect_obj1(UI_POINT_frame_s* frame, SEL_filter_s* filter);
QDUTILSINT_EXPORT void UI_POINT__sel_intersect_obj2(UI_POINT_frame_s* frame, SEL_filter_s* filter);
QDUTILSINT_EXPORT void UI_POINT__sel_intent_intersect_obj1(UI_POINT_frame_s* frame, SEL_filter_s* filter);
QDUTILSINT_EXPORT void UI_POINT__sel_intent_intersect_obj2(UI_POINT_frame_s* frame, SEL_filter_s* filter);
QDUTILSINT_EXPORT void UI_POINT__sel_project_obj1(UI_POINT_frame_s* frame, SEL_filter_s* filter);
QDUTILSINT_EXPORT void UI_POINT__sel_curve_offset(UI_POINT_frame_s* frame, SEL_filter_s* filter);
QDUTILSINT_EXPORT void UI_POINT__SetupSplinePoleSelection(UI_POINT_frame_s* frame, SEL_filter_s* filter);
QDUTILSINT_EXPORT void UI_POINT__SetupSplineDefptSelection(UI_POINT_frame_s* frame, SEL_filter_s* filter);
QDUTILSINT_EXPORT void UI_POINT__sel_cursor_pos(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT void UI_POINT__sel_on_curve_section(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT void UI_POINT__sel_project_obj2(UI_POINT_frame_s* frame);

// ---- The snap toolbar ----
QDUTILSINT_EXPORT void UI_POINT__setup_snap_toolbar(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT void UI_POINT__set_snap_toolbar_methods(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT void UI_POINT__free_toolbar_frame(UI_POINT_frame_s* frame);
