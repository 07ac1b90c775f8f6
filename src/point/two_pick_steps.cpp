// The methods that keep one object while the user picks another: intersections and projections.
#include <set>

#include "modelaid/neighbours.h"
#include "modelstore/collector.h"
#include "qdutilsint/point/on_curve.h"
#include "spacework/geom_functions.h"
#include "src/point/common.h"
#include "toolshelf/ap.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/windows/frame.h"

using namespace QDS;
using Geometry::GeomFunctionsFactory;
using UI::Comp::OnCurveSOUtilities;

// The pick position is copied along with the object, so that it outlasts a later change of
// pick_point. Null is accepted as the object, and callers that cannot go on without one have to
// test for it.
static void keep_first(UI_POINT_frame_s* frame, tag_t object) {
    frame->picked_object = object;
    frame->picked_type = RM_ask_entity_type(object);
    frame->first_pick_point = frame->pick_point;
}
static bool has_both(const UI_POINT_frame_s* frame) { return frame->picked_object && frame->picked_object2; }

static UI_POINT_response_t wait_for_second() {
    mtClearStatusArea();
    return UI_POINT_CONTINUE;
}

// Common end of intersecting and projecting. The status text appears only when a point was made,
// but second_object is updated whatever the response.
static UI_POINT_response_t finish(UI_POINT_frame_s* frame, UI_POINT_status_t kind, UI_POINT_response_t response) {
    if (response == UI_POINT_DONE) UI_POINT__set_status(frame, kind);
    frame->second_object = frame->picked_object2;
    // Only a frame with a status callback is moved to its next state here, and before it is told,
    // so that the callback sees the new state.
    if (response == UI_POINT_DONE && frame->status_cb) {
        UI_POINT__next_state(frame);
        UI_POINT__tell_status(frame);
    }
    return response;
}

// Turns the handler's yes or no into a response: done, or carry on picking. The status number is
// not passed on.
static UI_POINT_response_t ask_handler(Geometry::IHandler& handler, UI_POINT_base_method_t method,
                                       UI_POINT_frame_s* frame) {
    int status = 0;
    const bool made = handler.MakePoint(method, frame, frame->picked_object, frame->picked_object2, &status);
    return made ? UI_POINT_DONE : UI_POINT_CONTINUE;
}

// ---- Intersecting ----
static bool is_surface(tag_t object) {
    // A solid body counts as a surface only if pxgtfa gives exactly one entry for it; with more it
    // would not be clear which face is meant.
    const int type = RM_ask_entity_type(object);
    const bool is_sheet = type == RM_solid && RM_ask_entity_subtype(object) == RM_body && pxgtfa({object}).size() == 1;
    return TAG_ask<SC_collector>(object) || is_sheet || Geometry::Factory::IsFace(object) || type == RM_plane ||
           type == RM_datum_plane;
}

// Chooses the calculation by what the two objects are. If neither a surface nor a handler applies,
// both are treated as plain curves.
static UI_POINT_response_t intersect(UI_POINT_frame_s* frame) {
    const tag_t first = frame->picked_object, second = frame->picked_object2;
    int status = 0;
    // Only the first object is tested, and the second is then taken as the curve. That is why the
    // surface has to be in first place before this is called.
    if (is_surface(first)) return POINT_int_surface_curve(frame, second, &status);
    Geometry::IHandler* handler = GeomFunctionsFactory::GetFaceHandlerForTag(first);
    // Edge handlers are tried only if neither object has a face handler. If just the second has
    // one, handler stays null and the pair goes to POINT_int_curve_curve.
    if (!handler && !GeomFunctionsFactory::GetFaceHandlerForTag(second)) {
        handler = GeomFunctionsFactory::GetEdgeHandlerForTag(first);
        if (!handler) handler = GeomFunctionsFactory::GetEdgeHandlerForTag(second);
    }
    return handler ? ask_handler(*handler, UI_POINT_INTERSECT_PT, frame)
                   : POINT_int_curve_curve(frame, second, &status);
}

UI_POINT_response_t UI_POINT__intersection(UI_POINT_frame_s* frame) {
    UI_POINT_response_t response = UI_POINT_CONTINUE;
    // The response starts as UI_POINT_CONTINUE. A severe failure is caught inside the guard and
    // leaves it so, and is then handled below like a missing intersection.
    UI_POINT__create_guarded(frame, [&] { response = intersect(frame); });
    if (response != UI_POINT_CONTINUE) return finish(frame, UI_POINT_INTERSECTION_STATUS, response);
    mtErrorDialog(nat110("Point Constructor"), {nat110("No intersection point found")});
    // UI_POINT__next_state leaves this state as it is, so a failed pick is not taken for a
    // complete point.
    frame->state = UI_POINT_PICK_FAILED;
    return response;
}

UI_POINT_response_t UI_POINT__intersect_1st_selection(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__intersect_1st_selection\n");
    const tag_t object = UI_POINT__get_selection_object(frame, nullptr);
    if (!object) return UI_POINT_CONTINUE;
    keep_first(frame, object);
    // In a dialog or block the second object may have been chosen earlier. Picking a new first one
    // then recomputes the point at once.
    if (frame->in_dialog || frame->in_point_block)
        return frame->picked_object2 ? UI_POINT__intersection(frame) : wait_for_second();

    const bool simulates = AP_is_type(CONTEXT_ask_work_part(), AP_simulation);
    // Elsewhere the picks follow strictly one after the other, so an old second object is dropped
    // and the selection is prepared for the next. A simulation work part gets a filter callback of
    // its own.
    frame->picked_object2 = NULL_TAG;
    UI_POINT__sel_intersect_obj2(frame, &frame->selection->filter);
    UI_POINT__set_filter(frame, simulates ? UI_POINT__intersect_filter_cb : UI_POINT__filter_cb);
    return wait_for_second();
}

UI_POINT_response_t UI_POINT__intersect_2nd_selection(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__intersect_2nd_selection\n");
    // When inferring, both objects come from the toolbar together and the first pick step has not
    // run, so its fields are filled in here.
    if (UI_POINT__infers(frame->method)) {
        tag_t objects[2] = {};
        UI_POINT__get_toolbar_infer_2objects(frame, objects, nullptr, nullptr);
        if (is_surface(objects[1]) && !is_surface(objects[0])) std::swap(objects[0], objects[1]);  // as they are picked
        keep_first(frame, frame->selected_object = objects[0]);
        frame->picked_object2 = objects[1];
    } else if (frame->picked_object) {
        // Without a first object nothing is read, and has_both then keeps the user picking.
        frame->picked_object2 = UI_POINT__get_selection_object(frame, nullptr);
    }
    return has_both(frame) ? UI_POINT__intersection(frame) : UI_POINT_CONTINUE;
}

// ---- Sections and collectors ----
static bool are_connected(const std::vector<tag_t>& faces) {
    // Spreads out from the first face, round by round, and strikes each face it reaches from those
    // left. For A, B and C with A next to B and B next to C, the first round strikes B and the
    // second C, so they are connected. If C touches neither, it remains and the answer is false.
    // No faces count as connected.
    if (faces.empty()) return true;
    std::set<tag_t> left(faces.begin() + 1, faces.end());
    for (std::vector<tag_t> reached{faces.front()}; !reached.empty();) {
        reached = pxgtfa(reached);
        // The erase is test and mark in one: a face outside the set, or reached before, drops out
        // of the round. As every round must shrink the set, the loop ends.
        std::erase_if(reached, [&](tag_t face) { return !left.erase(face); });
    }
    return left.empty();
}

// A section is judged by the section rules, and a plain object needs only to be there. A collector
// must form one piece, and it alone brings up a message when refused.
bool UI_POINT__IsFirstSIIntersectSelectionValid(tag_t object) {
    if (SC_is_section(object)) return OnCurveSOUtilities::IsSectionValid(object, true);
    if (!TAG_ask<SC_collector>(object)) return object;
    const std::vector<tag_t> members = SC_ask_members(object);
    const bool has_plane = std::ranges::count(members, RM_datum_plane, RM_ask_entity_type);
    // A datum plane has to be the only member. A plane together with one face makes two members
    // and is refused, even if they touch.
    if (has_plane ? members.size() == 1 : are_connected(members)) return true;
    UIFW_show_message(nat110("Collector contains multiple disconnected faces or datum planes. Respecify collector."));
    return false;
}

// The offset base goes before the point built on it. The host is told only if the point's tag
// really was cleared.
void UI_POINT__drop_intersection_point(UI_POINT_frame_s* frame) {
    if (!frame->pt_tag) return;
    POINT_delete_offset_base_point(frame);
    POINT_delete_old_point(frame);
    if (!frame->pt_tag) UI_POINT__tell_status(frame);
}

UI_POINT_response_t UI_POINT__intersect_1st_selection_intent(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__intersect_1st_selection_intent\n");
    const tag_t first = frame->picked_object;
    if (!first) return UI_POINT_CONTINUE;
    // Sections and collectors are left with type 0; only a plain object gets its real type, from
    // keep_first.
    frame->picked_type = 0;
    if (!UI_POINT__IsFirstSIIntersectSelectionValid(first)) {
        UI_POINT__drop_intersection_point(frame);
        return UI_POINT_CONTINUE;
    }
    if (!SC_is_section(first) && !TAG_ask<SC_collector>(first))
        keep_first(frame, UI_POINT__get_selection_object(frame, nullptr));
    // Needed for sections and collectors, which do not pass through keep_first.
    frame->first_pick_point = frame->pick_point;
    // A valid second section from before is intersected straight away, so changing the first input
    // updates the point.
    return OnCurveSOUtilities::IsSectionValid(frame->picked_object2, true) ? UI_POINT__intersection(frame)
                                                                           : wait_for_second();
}

UI_POINT_response_t UI_POINT__intersect_2nd_selection_intent(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__intersect_2nd_selection_intent\n");
    const bool is_valid = OnCurveSOUtilities::IsSectionValid(frame->picked_object2, true);
    if (is_valid && UI_POINT__IsFirstSIIntersectSelectionValid(frame->picked_object))
        return UI_POINT__intersection(frame);
    // The point is dropped only if there is a second input and it is invalid. With none yet, or
    // with just the first one unfit, the present point stays.
    if (!is_valid && frame->picked_object2) UI_POINT__drop_intersection_point(frame);
    return UI_POINT_CONTINUE;
}

// ---- Projecting ----
UI_POINT_response_t UI_POINT__project_point(UI_POINT_frame_s* frame) {
    // Without a face handler for the first object the answer is to continue, and no message is
    // shown.
    auto* handler = GeomFunctionsFactory::GetFaceHandlerForTag(frame->picked_object);
    return finish(frame, UI_POINT_ON_SURFACE_STATUS,
                  handler ? ask_handler(*handler, UI_POINT_PROJECT_PT, frame) : UI_POINT_CONTINUE);
}

UI_POINT_response_t UI_POINT__project_1st_selection(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__project_1st_selection\n");
    keep_first(frame, UI_POINT__get_selection_object(frame, nullptr));
    // If the second object is known already, the projection is done at once. Otherwise the next
    // pick is sent to UI_POINT__project_2nd_selection.
    if (frame->picked_object2) return UI_POINT__project_point(frame);
    frame->selection_cb = UI_POINT__project_2nd_selection;
    return wait_for_second();
}

// An empty pick clears the second object and leaves the step waiting.
UI_POINT_response_t UI_POINT__project_2nd_selection(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__project_2nd_selection\n");
    frame->picked_object2 = UI_POINT__get_selection_object(frame, nullptr);
    return has_both(frame) ? UI_POINT__project_point(frame) : UI_POINT_CONTINUE;
}
