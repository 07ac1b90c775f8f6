// What the user does in the graphics window, on its way to a step or to the client.
#include <optional>

#include "modelaid/picking_facts.h"
#include "modelstore/condemned.h"
#include "modelstore/foreign_types.h"
#include "scriptrec/smart_object.h"
#include "spacework/point_methods.h"
#include "spacework/section.h"
#include "src/point/common.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/gestures/git.h"
#include "widgetry/windows/uipos.h"

// Sorts the gestures from the graphics window and passes each to the frame's current step or to a
// client callback. UI_POINT__process_selection is the dialog's entry: it has
// UI_POINT__handle_gesture dispatch by gesture code, and on UI_POINT_DONE it moves the state on
// and hands the result to the client. Positions, snaps and ordinary picks note their view in the
// frame before the step runs, so that the step finds it there. Deselection goes the other way: it
// clears the lost parent and drops the point that rested on it.
void UI_POINT__note_view(UI_POINT_frame_s* frame, int vseq) {
    frame->gesture_vseq = frame->view_vseq = vseq;
    frame->selection_view = DISPLAY_ask_tag_of_active_vseq(vseq);
}

static UI_POINT_response_t run(UI_POINT_step_t step, UI_POINT_frame_s* frame) {
    // A missing step counts as CONTINUE, so a gesture that nobody waits for doesn't move the state
    // on.
    return step ? step(frame) : UI_POINT_CONTINUE;
}

static void hold(tag_t point, bool held) {
    if (const int error = OrvaneOpen::SmartObject.SetHoldState.journalled(point, held))
        ERROR_raise(error, "ui_point_selection", __LINE__);
}

// ---- Positions ----
static UI_POINT_response_t take_position(UI_POINT_frame_s* frame) {
    UI_POINT__note_view(frame, frame->selection->gesture.vseq);
    return run(frame->position_cb, frame);
}

// Moves the state on itself. Gestures that come through UI_POINT__process_selection use
// take_position directly, because the state is advanced there and would otherwise move twice.
UI_POINT_response_t UI_POINT__process_position(UI_POINT_frame_s* frame) {
    const UI_POINT_response_t response = take_position(frame);
    if (response == UI_POINT_DONE) UI_POINT__next_state(frame);
    return response;
}

static UI_POINT_response_t take_snap(UI_POINT_frame_s* frame) {
    const SEL_gesture_s& gesture = frame->selection->gesture;
    // The view is the one the snap was found in, not the gesture's own vseq.
    UI_POINT__note_view(frame, INFER_PT_ask_snap_view(&gesture.snap));
    // The client learns of the snapped object when the drag ends, before the step uses it.
    if (gesture.code == SEL_SNAPPED_DRAG_END && frame->snap_object_cb)
        frame->snap_object_cb(frame->client_data, gesture.snap.objects[0]);
    return run(frame->selection_cb, frame);
}

// ---- Picks ----
static UI_POINT_response_t take_unloaded_solid(UI_POINT_frame_s* frame, tag_t facets) {
    DMV_facet_load_solid(facets);
    DSS_HILT_unhighlight_object(facets);
    frame->result_tag = facets;
    frame->state = UI_POINT_COMPLETE;
    // CONTINUE despite the COMPLETE state: UI_POINT__process_selection still calls
    // UI_POINT__should_exit, but no point goes to point_cb.
    return UI_POINT_CONTINUE;
}

static UI_POINT_response_t take_handle(UI_POINT_frame_s* frame, QDUI_selection_s* selection, tag_t handle) {
    frame->result_tag = handle;
    if (frame->in_dialog) {
        frame->state = UI_POINT_COMPLETE;
        // The result is already there, so later data input mustn't run the step that was waiting
        // and make a point.
        frame->data_input_cb = [](UI_POINT_frame_s*) { return UI_POINT_CONTINUE; };
        return UI_POINT_CONTINUE;
    }
    // With neither dialog nor point block, DONE sends result_tag straight to point_cb.
    if (!frame->in_point_block) return UI_POINT_DONE;
    selection->double_click_candidate = handle;
    // Taken out of the selection again, so the handle stays a mere candidate for a double click.
    selection->selected.remove(handle);
    DSS_HILT_unhighlight_object(handle);
    return UI_POINT_CONTINUE;
}

UI_POINT_response_t UI_POINT__process_single_select(UI_POINT_frame_s* frame, QDUI_selection_s* selection, tag_t object,
                                                    int type_and_subtype[2]) {
    const int type = type_and_subtype[0], subtype = type_and_subtype[1];
    // The loading question comes last in the test, so it is asked for unloaded solids alone; if
    // the answer is false, the object goes on as an ordinary pick.
    if (type == RM_drafting_symbol && subtype == RM_unloaded_solid &&
        DMV_facet_ask_load_DMV_facet_rep_solid_on_selection())
        return take_unloaded_solid(frame, object);
    if (type == RM_display_object && frame->allow_display_objects) return take_handle(frame, selection, object);

    const SEL_gesture_s& gesture = selection->gesture;
    UI_POINT__note_view(frame, gesture.vseq);
    // A deselection keeps the position of the earlier pick.
    if (!SEL_is_deselect_gesture(gesture.code)) frame->pick_point = UIPOS_in_view(gesture.position, gesture.vseq);
    if (!frame->selection_cb) return UI_POINT_CONTINUE;
    const tag_t base = frame->offset_base;
    // Releases a hold such as drop_point may have set, before the step works with the base. A base
    // that is itself the picked object is left alone unless it is an extracted point.
    if (base && (base != frame->picked_object || POINT_is_extracted_point(base))) hold(base, false);

    const UI_POINT_response_t response = frame->selection_cb(frame);
    // A failed step keeps its state; otherwise the state follows from whether there is a point
    // now.
    if (frame->state == UI_POINT_PICK_FAILED) return response;
    frame->state = frame->pt_tag ? UI_POINT_COMPLETE : UI_POINT_AWAITS_BASE;
    if (!frame->pt_tag && frame->in_dialog && frame->status_cb) frame->status_cb(frame, NULL_TAG);
    return response;
}

static UI_POINT_response_t take_pick(UI_POINT_frame_s* frame) {
    QDUI_selection_s* selection = frame->selection;
    SEL_selected_object_s picked;
    const tag_t object = UI_POINT__get_selection_object(frame, &picked);
    if (!object) return UI_POINT_CONTINUE;
    int types[] = {picked.type, picked.subtype};
    const UI_POINT_response_t response = UI_POINT__process_single_select(frame, selection, object, types);
    const bool intersects = frame->method == UI_POINT_INTERSECT_PT;
    if (intersects && frame->pick_cb) frame->pick_cb(frame->client_data, object);
    // An intersection needs more than one pick, so its list is kept until the point is complete.
    // With the first pick, pt_tag is still null and the list stays; other methods free it at once.
    if (!intersects || frame->state == UI_POINT_COMPLETE) SEL_free_list(&selection->selected);
    return response;
}

// ---- Deselections ----
static bool has_members(tag_t section) {
    const auto parms = SO_ask_parms<SC_section_parms>(section);
    return parms && !parms->members().empty();
}

static bool drop_parent(UI_POINT_frame_s* frame, tag_t object) {
    const bool second = object == frame->picked_object2;
    // A section that still has members remains the first parent, since losing one curve doesn't
    // remove it. The second parent is tested first and goes without that check.
    if (!second && (object != frame->picked_object || has_members(object))) return false;
    (second ? frame->picked_object2 : frame->picked_object) = NULL_TAG;
    if (!second) frame->base_pick_vseq = 0;
    return true;
}

static void drop_point(UI_POINT_frame_s* frame) {
    const bool keeps_base = frame->state == UI_POINT_AWAITS_GUIDE;
    const tag_t base = frame->offset_base;
    // While a guide is awaited the base survives, because just the offset from it has become
    // invalid; otherwise it goes with the point.
    if (base && !keeps_base) POINT_delete_offset_base_point(frame);
    // The hold is set before the old point is deleted, and a later pick can release it.
    if (base && keeps_base && RM_ask_condemned_state(base) && !RM_ask_sleep_state(base)) hold(base, true);
    POINT_delete_old_point(frame);
    if (frame->in_point_block)
        frame->pt_tag = NULL_TAG;
    else if (keeps_base)
        frame->pt_tag = frame->offset_base;
    else
        frame->state = UI_POINT_AWAITS_BASE;
}

// Tells the client the current point at the end even if nothing was dropped. An object that is
// neither the guide nor a parent changes nothing else.
void UI_POINT__process_single_deselect(UI_POINT_frame_s* frame, tag_t object, bool from_offset) {
    bool stale = false;  // the point so far rests on what is gone
    if (from_offset && object == frame->offset_guide) {
        // Set before drop_point, which reads this state to decide whether the base is kept.
        frame->state = UI_POINT_AWAITS_GUIDE;
        frame->offset_guide = NULL_TAG;
        frame->curve_pick_vseq = 0;
        // If the point so far is the base itself, nothing has been built with the guide and
        // nothing needs dropping.
        stale = frame->pt_tag != frame->offset_base;
    } else {
        stale = object && drop_parent(frame, object);
    }
    if (stale && frame->pt_tag) drop_point(frame);
    if (frame->status_cb) frame->status_cb(frame, frame->pt_tag);
}

// ---- The client's gestures ----
namespace {
struct ClientsGesture {
    UI_POINT_gesture_fn_t callback;
    void* data;
    const char* lack;  // the note where there is no callback; null for none
};
}  // namespace

// A callback that returns false gives up the selection. Outside a dialog it is deactivated; inside
// one, keep_active is set if the caller passed it. UI_POINT__process_selection passes null, so
// there a refused drag deactivates the selection while a refused spaceball gesture leaves it, as
// ends_without_flag differs.
static void hand_to_client(const ClientsGesture& gesture, QDUI_DIALOG_PICK_CB_s* pick, UI_POINT_frame_s* frame,
                           bool* handled, int* keep_active, bool ends_without_flag) {
    *handled = true;
    // In a point block the gesture is swallowed: it counts as handled, but no callback runs.
    if (frame->in_point_block) return;
    if (!gesture.callback) {
        if (gesture.lack) ERROR_lprintf("%s\n", gesture.lack);
        return;
    }
    if (gesture.callback(frame->selection, gesture.data, handled, pick)) return;
    if (frame->in_dialog && keep_active)
        *keep_active = true;
    else if (!frame->in_dialog || ends_without_flag)
        UI_POINT_deactivate_selection(frame);
}

static std::optional<ClientsGesture> find_drag_or_double_click(const UI_POINT_frame_s& frame, int code) {
    if (code == SEL_DOUBLE_CLICK)
        return {{frame.dbclick_cb, frame.client_data, "Please specify a dbclick callback when enabling dragging!"}};
    // SEL_SNAPPED_DRAG_END doesn't get this far, as the dispatcher has already treated it as a
    // snap.
    if ((code < SEL_DRAG_BEGIN || code > SEL_DRAG_END) && code != SEL_SNAPPED_DRAG_MOVE) return {};
    return {{frame.drag_cb, frame.drag_client_data ? frame.drag_client_data : frame.client_data,
             frame.enable_drag ? "Please specify a drag callback when enabling dragging!" : nullptr}};
}

// ---- All of them ----
UI_POINT_response_t UI_POINT__handle_gesture(QDUI_DIALOG_PICK_CB_s* pick, UI_POINT_frame_s* frame, bool* handled,
                                             int* keep_active) {
    constexpr int selected_by_name = 2;
    // A pick without a selection falls back on the one the frame has, so one of the two must
    // exist.
    if (pick->selection) frame->selection = pick->selection;
    const int code = frame->selection->gesture.code;
    if (code == SEL_POSITION) return take_position(frame);
    if (code == SEL_SELECTED || code == selected_by_name) return take_pick(frame);
    if (code == SEL_SNAPPED_POSITION || code == SEL_SNAPPED_DRAG_END) return take_snap(frame);

    if ((code >= SEL_MOTION && code <= SEL_OVER_SELECTED) || code == SEL_SNAPPED_MOTION) {
        *handled = true;
        if (frame->gesture_cb) frame->gesture_cb(frame->selection, frame->client_data, handled, pick);
    } else if (code == SEL_SPACEBALL) {
        const char* lack = "Please specify a spaceball callback when enabling it!";
        hand_to_client({frame->spaceball_cb, frame->client_data, lack}, pick, frame, handled, keep_active, false);
    } else if (const auto gesture = find_drag_or_double_click(*frame, code)) {
        if (keep_active) *keep_active = false;
        hand_to_client(*gesture, pick, frame, handled, keep_active, true);
    }
    return UI_POINT_CONTINUE;
}

int UI_POINT__process_selection(DLG_cb_data_s*, void* data, QDUI_DIALOG_PICK_CB_s* pick) {
    auto* frame = static_cast<UI_POINT_frame_s*>(data);
    // Otherwise a handle from an earlier gesture would be reported in place of the new point.
    frame->result_tag = NULL_TAG;
    if (pick->reason != SEL_pick_reason) return 0;
    bool handled = false;
    const bool done = UI_POINT__handle_gesture(pick, frame, &handled, nullptr) == UI_POINT_DONE;
    // The client has dealt with the gesture and may have ended the selection, so the frame isn't
    // touched again.
    if (handled) return 0;
    if (done) UI_POINT__next_state(frame);
    UI_POINT__should_exit(frame);
    if (!done) return 0;

    // A result tag is handed out as it is; a constructed point first gets its marker and any
    // extraction. If that fails, the client isn't called.
    if (!frame->result_tag) {
        if (!frame->no_temp_marker) UI_POINT__display_temp_pt(frame, &frame->point);
        if (!UI_POINT__report_failure([frame] { UI_POINT__extract_if_required(frame); })) return 0;
        frame->selected_object = frame->picked_object;
    }
    if (frame->point_cb) frame->point_cb(frame->client_data, frame->result_tag ? frame->result_tag : frame->pt_tag);
    return 0;
}
