/*
 * Turns picks into snapped positions and judges snaps. Two masks work together: snap_switches
 * holds what the toolbar offers and snap_methods what is turned on, and a kind of snap counts when
 * a bit of it is in both. A pick is first inferred into a snap; the refusal then checks the
 * switches, the objects snapped to and the owner's candidate callback, in that order.
 */
#include "widgetry/gestures/git_snap.h"

#include "widgetry/windows/uipos.h"

// This leaves snap_switches alone, so a type whose switch is hidden still doesn't snap.
void GIT_add_snap_types(QDUI_selection_s* selection, INFER_PT_type_e type) {
    selection->snap_methods |= INFER_PT_ask_methods(type);
}
void GIT_register_snap_candidate_cb(QDUI_selection_s* selection, GIT_snap_candidate_fn_t callback, void* client) {
    selection->snap_client.candidate = nullptr;
    if (callback) selection->snap_client.candidate = [=](const auto& snap) { return callback(&snap, client); };
}
void GIT_TCB_register_callback(QDUI_selection_s* selection, GIT_toggle_fn_t callback, void* client) {
    selection->toggle_callback = nullptr;
    if (callback) selection->toggle_callback = [=](int bit, bool on) { callback(bit, on, client); };
}

static bool shows(const QDUI_selection_s& selection, int bit) {
    return selection.snap_toolbar_shown && selection.snap_switches & bit;
}

// Callbacks are copied, since they may put others in their place.
bool GIT_turn_snap_switch(QDUI_selection_s* selection, int bit, bool on) {
    // A hidden switch can't be turned, and then no callback is called. The mask is changed before
    // the callbacks, which therefore find the new state in the selection.
    if (!shows(*selection, bit)) return false;
    selection->snap_methods = on ? selection->snap_methods | bit : selection->snap_methods & ~bit;
    if (const auto toggled = selection->snap_client.toggled) toggled(bit, on);
    if (const auto callback = selection->toggle_callback) callback(bit, on);
    return true;
}
bool GIT_press_snap_button(QDUI_selection_s* selection) {
    const auto button = selection->snap_client.button;
    if (!button || !shows(*selection, INFER_PT_constructor_button)) return false;
    button(selection);
    return true;
}

void GIT__infer_snap(const QDUI_selection_s& selection, SEL_gesture_s* gesture) {
    constexpr double reach_in_inches = 0.05;
    if (gesture->code != SEL_SELECTED || !selection.snap_client.filter || !(selection.mask & GIT_GCB_SNAP)) return;
    // The reach is a length on the screen turned into one in the model, so zooming doesn't change
    // how near the pointer must be.
    const auto snap = INFER_PT_infer(gesture->object.tag, gesture->object.point,
                                     DSS_ask_length_in_view(gesture->vseq, reach_in_inches),
                                     selection.snap_methods & selection.snap_switches);
    if (!snap) return;
    // The position moves from the pointer to the snapped point. The gesture is then replaced as a
    // whole, which drops the picked object, so the snap has to be filled in afterwards.
    const QDS::Math::Point3 position = MAP_abs_to_vdc(gesture->vseq, snap->point);
    *gesture = {SEL_SNAPPED_POSITION, gesture->vseq, position, position, gesture->modifier};
    gesture->snap = *snap;
    gesture->snap.vseq = gesture->vseq;
    gesture->snap.position = position;
}

std::string GIT__ask_snap_refusal(QDUI_selection_s* selection, const INFER_PT_data_s& snap) {
    if (!snap.type) return "";
    // The review runs before the masks are read, so switches that it changes already count for
    // this snap.
    if (const auto review = selection->snap_client.review) review({snap});
    if (!(selection->snap_methods & selection->snap_switches & INFER_PT_ask_methods(snap.type)))
        return "Snapping to such points is switched off.";
    // A snap names up to two objects, the second for a crossing. Empty tags are skipped, and one
    // refused object refuses the snap.
    for (const tag_t tag : snap.objects) {
        if (!tag || !selection->snap_client.filter) continue;
        SEL_selected_object_s object = SEL_make_selected_object(tag);
        object.point = snap.point;
        object.view = DISPLAY_ask_tag_of_active_vseq(snap.vseq);
        if (const std::string refusal = SEL_ask_snap_refusal(selection, object); !refusal.empty())
            return OM_ask_user_name(tag) + ": " + refusal + ".";
    }
    const auto candidate = selection->snap_client.candidate;
    return !candidate || candidate(snap) ? "" : "That point can't be used here.";
}
