// What happens when a method is chosen.
#include "modelaid/look_facts.h"
#include "modelaid/picking_facts.h"
#include "modelstore/context.h"
#include "src/point/common.h"
#include "src/point/methods.h"
#include "toolshelf/ap.h"

static UI_POINT_response_t wait_for(UI_POINT_frame_s* frame, void (*set_up)(UI_POINT_frame_s*, SEL_filter_s*),
                                    UI_POINT_filter_fn_t filter = UI_POINT__filter_cb) {
    set_up(frame, &frame->selection->filter);
    UI_POINT__set_filter(frame, filter);
    return UI_POINT_CONTINUE;
}

UI_POINT_response_t UI_POINT__inferred_pt_option(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__inferred_pt_option\n");
    wait_for(frame, UI_POINT__sel_inferred_point);
    UI_POINT__filter_snaps(frame);
    frame->selection->mask |= UI_POINT__snap_gestures;
    return UI_POINT_CONTINUE;
}

UI_POINT_response_t UI_POINT__toolbar_inferred_pt_option(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__toolbar_inferred_pt_option\n");
    UI_POINT__set_prompt(frame, nat110("Select object to infer point"));
    UI_POINT__reset_selection(frame);
    SEL_disable_all_types(&frame->selection->filter);  // objects count by their snaps alone
    if (frame->selection->snap_switches & INFER_PT_cursor_locations &&
        !UI_POINT_requires_associative(frame->point_type)) {
        frame->selection->options |= SEL_POSITIONS_TOO;
        frame->position_cb = UI_POINT__cursor_pt_position;
    }
    frame->selection_cb = UI_POINT__toolbar_infer_selection;
    return UI_POINT_CONTINUE;
}

UI_POINT_response_t UI_POINT__cursor_pt_option(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__cursor_pt_option\n");
    UI_POINT__sel_cursor_pos(frame);
    return UI_POINT_CONTINUE;
}

UI_POINT_response_t UI_POINT__exist_pt_option(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__exist_pt_option\n");
    return wait_for(frame, UI_POINT__sel_existing_point);
}

UI_POINT_response_t UI_POINT__end_pt_option(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__end_pt_option\n");
    return wait_for(frame, UI_POINT__sel_end_point);
}

UI_POINT_response_t UI_POINT__control_pt_option(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__control_pt_option\n");
    return wait_for(frame, UI_POINT__sel_control_point);
}

UI_POINT_response_t UI_POINT__intersect_pt_option(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__intersect_pt_option\n");
    const bool simulates = AP_is_type(CONTEXT_ask_work_part(), AP_simulation);
    return wait_for(frame, UI_POINT__sel_intersect_obj1,
                    simulates ? UI_POINT__intersect_filter_cb : UI_POINT__filter_cb);
}

UI_POINT_response_t UI_POINT__center_pt_option(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__center_pt_option\n");
    return wait_for(frame, UI_POINT__sel_center_point,
                    frame->arc_centres ? UI_POINT__center_pt_filter_cb : UI_POINT__filter_cb);
}

UI_POINT_response_t UI_POINT__quad_pt_option(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__quad_pt_option\n");
    return wait_for(frame, UI_POINT__sel_quad_point);
}

UI_POINT_response_t UI_POINT__project_pt_option(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__project_pt_option\n");
    return wait_for(frame, UI_POINT__sel_project_obj1);
}

UI_POINT_response_t UI_POINT__angle_pt_option(UI_POINT_frame_s* frame) {
    return wait_for(frame, UI_POINT__sel_at_angle);
}
UI_POINT_response_t UI_POINT__on_curve_option(UI_POINT_frame_s* frame) {
    return wait_for(frame, UI_POINT__sel_on_curve);
}
UI_POINT_response_t UI_POINT__on_surface_option(UI_POINT_frame_s* frame) {
    return wait_for(frame, UI_POINT__sel_on_surface);
}

UI_POINT_response_t UI_POINT__csys_pt_option(UI_POINT_frame_s* frame) {
    const bool associative = LOOK_session_facts().active_sketch && PICKING_facts().associative_sketch_csys;
    frame->state = UI_POINT_AWAITS_CSYS_COORDS;
    frame->coord_reference = UI_POINT_IN_WORK_PART;
    frame->data_input_cb = UI_POINT__csys_base_pt_data_input;
    frame->reject_cb = UI_POINT__csys_pt_reject;
    frame->reference_object = frame->csys;
    UI_POINT__reset_selection(frame);
    UI_POINT__set_prompt(frame, nat110(associative ? "Enter location in associative CSYS coordinates"
                                                   : "Enter location in CSYS coordinates"));
    return UI_POINT_CONTINUE;
}

void UI_POINT__start_method(UI_POINT_frame_s* frame) {
    if (UI_POINT__infers(frame->method))
        (frame->toolbar_active ? UI_POINT__toolbar_inferred_pt_option : UI_POINT__inferred_pt_option)(frame);
    else if (const UI_POINT_step_t start = UI_POINT__describe_method(frame->method).start)
        start(frame);
}
