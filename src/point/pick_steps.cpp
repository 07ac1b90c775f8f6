// The methods that take their point from one picked object.
#include "spacework/geom_functions.h"
#include "src/point/common.h"
#include "widgetry/gestures/git.h"
#include "widgetry/windows/frame.h"

using QDS::Geometry::GeomFunctionsFactory;
using QDS::Geometry::IHandler;

using Pick = UI_POINT_pick_s;

static bool has_snap(const UI_POINT_frame_s* frame) { return frame->selection && GIT_ask_snap_data(frame->selection); }

Pick UI_POINT__take_pick(UI_POINT_frame_s* frame) {
    SEL_selected_object_s picked;
    const INFER_PT_data_s* snap = nullptr;
    if (UI_POINT__infers(frame->method) && has_snap(frame)) {
        UI_POINT__get_toolbar_infer_object(frame, &picked, &snap);
        frame->pick_point = snap->point;
    } else {
        UI_POINT__get_selection_object(frame, &picked);
    }
    return {picked.tag, {picked.type, picked.subtype}, snap};
}

static bool is_allowed_handle(const UI_POINT_frame_s* frame, const Pick& pick) {
    return pick.types[0] == RM_display_object && frame->allow_display_objects;
}
static UI_POINT_response_t take_cursor_for_handle(UI_POINT_frame_s* frame) {
    frame->selection_cb = nullptr;
    return UI_POINT__cursor_pt_position(frame);
}

static UI_POINT_response_t finish(UI_POINT_frame_s* frame, const Pick& pick, UI_POINT_status_t status) {
    frame->picked_object = pick.object;
    UI_POINT__finish_step(frame, status);
    return UI_POINT_DONE;
}

// Another library's geometry makes its own points. The step finishes even where that, or the creator, has failed.
static UI_POINT_response_t make_point(UI_POINT_frame_s* frame, const Pick& pick, UI_POINT_base_method_t method,
                                      UI_POINT_status_t status, const std::function<void(int* status)>& create) {
    if (!pick.object) return UI_POINT_CONTINUE;
    if (is_allowed_handle(frame, pick)) return take_cursor_for_handle(frame);
    const auto [type, subtype] = pick.types;
    IHandler* handler = GeomFunctionsFactory::GetEdgeHandlerForTypeAndSubtype(type, subtype);
    if (!handler && method == UI_POINT_CENTER_PT)
        handler = GeomFunctionsFactory::GetFaceHandlerForTypeAndSubtype(type, subtype);
    int code = 0;
    if (!handler)
        UI_POINT__create_guarded(frame, [&] { create(&code); });
    else if (!handler->MakePoint(method, frame, pick.object, NULL_TAG, &code) && !frame->in_dialog)
        frame->pt_tag = NULL_TAG;
    return finish(frame, pick, status);
}

UI_POINT_response_t UI_POINT__end_pt_selection(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__end_pt_selection\n");
    const Pick pick = UI_POINT__take_pick(frame);
    return make_point(frame, pick, UI_POINT_END_PT, UI_POINT_END_STATUS,
                      [&](int* status) { POINT_end_pt_selection(frame, pick.object, status); });
}

UI_POINT_response_t UI_POINT__control_pt_selection(UI_POINT_frame_s* frame) {
    const Pick pick = UI_POINT__take_pick(frame);
    UI_POINT__trace("UI_POINT__control_pt_selection, object= %u, type= %d, subtype= %d\n", pick.object, pick.types[0],
                    pick.types[1]);
    const bool at_middle = INFER_PT_ask_snap_type(pick.snap) == INFER_PT_middle;
    const UI_POINT_response_t response =
        make_point(frame, pick, UI_POINT_CONTROL_PT, UI_POINT_CONTROL_STATUS,
                   [&](int* status) { POINT_control_point(frame, pick.object, at_middle, status); });
    UI_POINT__trace("end of UI_POINT__control_pt_selection, point= %u\n", frame->pt_tag);
    return response;
}

UI_POINT_response_t UI_POINT__center_pt_selection(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__center_pt_selection\n");
    const Pick pick = UI_POINT__take_pick(frame);
    return make_point(frame, pick, UI_POINT_CENTER_PT, UI_POINT_CENTER_STATUS,
                      [&](int* status) { POINT_center_pt_selection(frame, pick.object, pick.types, status); });
}

UI_POINT_response_t UI_POINT__quad_pt_selection(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__quad_pt_selection\n");
    const Pick pick = UI_POINT__take_pick(frame);
    return make_point(frame, pick, UI_POINT_QUADRANT_PT, UI_POINT_QUADRANT_STATUS,
                      [&](int* status) { POINT_quad_point(frame, pick.object, status); });
}

UI_POINT_response_t UI_POINT__exist_pt_selection(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__exist_pt_selection\n");
    const Pick pick = UI_POINT__take_pick(frame);
    if (!pick.object) return UI_POINT_CONTINUE;
    if (is_allowed_handle(frame, pick)) return take_cursor_for_handle(frame);
    const auto [type, subtype] = pick.types;
    IHandler* handler = type == RM_non_database ? GeomFunctionsFactory::GetPointHandlerForTag(pick.object)
                                                : GeomFunctionsFactory::GetPointHandlerForTypeAndSubtype(type, subtype);
    int status = 0;
    bool made = false;
    if (handler)
        made = handler->MakePoint(UI_POINT_EXISTING_PT, frame, pick.object, NULL_TAG, &status);
    else
        UI_POINT__create_guarded(frame, [&] { made = POINT_existing_pt(frame, pick.object, pick.types[0], &status); });
    return made ? finish(frame, pick, UI_POINT_EXISTING_STATUS) : UI_POINT_CONTINUE;
}

UI_POINT_response_t UI_POINT__angle_pt_selection(UI_POINT_frame_s* frame) {
    const tag_t arc = UI_POINT__get_selection_object(frame, nullptr);
    if (!arc) return UI_POINT_CONTINUE;
    UI_POINT__set_prompt(frame, nat110("Enter angle on arc/ellipse"));
    mtClearStatusArea();
    frame->picked_object = arc;
    frame->reject_cb = UI_POINT__parm_reject;
    frame->data_input_cb = UI_POINT__angle_data_input;
    frame->state = UI_POINT_AWAITS_ANGLE;
    return UI_POINT_CONTINUE;
}

UI_POINT_response_t UI_POINT__inferred_pt_selection(UI_POINT_frame_s* frame) {
    const UI_POINT_response_t response =
        has_snap(frame) ? UI_POINT__toolbar_infer_selection(frame) : UI_POINT__exist_pt_selection(frame);
    UI_POINT__show_point(frame);
    return response;
}
