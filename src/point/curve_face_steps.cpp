// The methods that find where on a curve or a face the pick lies, and take the parameters of that place.
#include "modelaid/picking_facts.h"
#include "modelaid/px_line.h"
#include "occtree/occ.h"
#include "qdutilsint/point/on_curve.h"
#include "spacework/foreign_geometry.h"
#include "spacework/geom_functions.h"
#include "spacework/point_calc.h"
#include "src/point/common.h"
#include "src/point/create.h"
#include "tracer/evc.h"
#include "viewkit/dss_view.h"
#include "widgetry/menus/uifw.h"

using namespace QDS;
using Geometry::GeomFunctionsFactory;
using UI::Comp::OnCurveSOUtilities;

// Finds the place on a curve or a face that a pick means, stores it as normalized parameters in
// frame->parms and as a position in frame->point, and creates the point from them. A selection
// step takes the object, locates the pick and then either creates at once or sets the callbacks
// that wait for typed values. The typed-value steps overwrite frame->parms and reuse the same
// creators. A geometry handler, where one exists for the object, replaces the general calculation
// in both locating and creating. The creators read picked_object, so it must be set before they
// run.
tag_t UI_POINT__occurrence_in_context(tag_t object) {
    const tag_t component = CONTEXT_ask_work_occ();
    const tag_t occurrence =
        component && !OCC_is_occurrence(object) ? OCC_find_occurrence(component, object) : NULL_TAG;
    return occurrence ? occurrence : object;
}

// True for a facet body, for a face whose facts deny it parameters and for one with a ZSM. A face
// without facts is not hidden on that account. UI_POINT__on_surf_selection then takes the pick
// position instead of asking for parameters.
bool UI_POINT__hide_surface_uv_parms(tag_t face) {
    const auto facts = Geometry::Factory::GetFace(face);
    return RM_ask_entity_type(face) == RM_facet_body || (facts && !facts->has_parameters) ||
           ModlUtils::DoesInputTagHaveZSM(face);
}

// ---- From the parameters to the point ----
void UI_POINT__calc_curve_point(UI_POINT_frame_s* frame) {
    tag_t curve = frame->picked_object;
    if (const auto* handler = GeomFunctionsFactory::GetEdgeHandlerForTag(curve)) {
        frame->point = handler->Evaluate(curve, frame->parms[0]);
        return;
    }
    UI_POINT__report_failure([&] {
        // A section has no parameter of its own here, so the curve is fetched from it on each
        // call. The auxiliary below clears that curve away when the block ends, even if the
        // calculation raises an error.
        if (SC_is_section(curve)) OnCurveSOUtilities::GetCurveFromSection(frame->picked_object, &curve);
        const POINT_auxiliary auxiliary(frame, curve);
        frame->point = POINT_calc_curve_point(curve, frame->parms[0]);
    });
}

void UI_POINT__calc_surface_point(UI_POINT_frame_s* frame) {
    const tag_t face = frame->picked_object;
    const auto [u, v] = frame->parms;
    const auto* handler = GeomFunctionsFactory::GetFaceHandlerForTag(face);
    frame->point = handler ? handler->Evaluate(face, u, v) : POINT_calc_surface_point(face, u, v);
}

// False: the handler has made it.
static bool create_point(UI_POINT_frame_s* frame, Geometry::IHandler* handler, UI_POINT_base_method_t method,
                         void (*creator)(UI_POINT_frame_s*)) {
    // Both guards last until the function returns. They end in reverse order, so the late update
    // ends while the model mode still applies.
    const UI_POINT_in_model mode(cu0007());
    const POINT_late_update late(frame);
    int status = 0;
    if (handler)
        handler->MakePoint(method, frame, frame->picked_object, NULL_TAG, &status);
    else
        UI_POINT__create_guarded(frame, [&] { creator(frame); });
    return !handler;
}

static void create_point_on_curve(UI_POINT_frame_s* frame) {
    UI_POINT__trace("create_point_on_curve\n");
    const tag_t curve = frame->picked_object;
    const bool by_creator =
        create_point(frame, GeomFunctionsFactory::GetEdgeHandlerForTag(curve), UI_POINT_ON_CURVE_PT, POINT_on_curve);
    // The notice is for the general creator only, and for a loose line. In a dialog it also needs
    // a method that infers, whereas in a point block the method does not matter.
    if (by_creator && POINT__is_loose_line(curve) &&
        (frame->in_point_block || (frame->in_dialog && UI_POINT__infers(frame->method))))
        UIFW_show_message(nat110("A non-associative point will be created."));
    if (frame->pt_tag) UI_POINT__set_status(frame, UI_POINT_ON_CURVE_STATUS);
}

static void create_point_on_surface(UI_POINT_frame_s* frame) {
    UI_POINT__trace("create_point_on_surface\n");
    create_point(frame, GeomFunctionsFactory::GetFaceHandlerForTag(frame->picked_object), UI_POINT_ON_SURFACE_PT,
                 POINT_on_surface);
    if (frame->pt_tag) UI_POINT__set_status(frame, UI_POINT_ON_SURFACE_STATUS);
}

// ---- What the picks share ----
static UI_POINT_pick_s take_object(UI_POINT_frame_s* frame, const char* step) {
    frame->show_offset = false;
    const UI_POINT_pick_s pick = UI_POINT__take_pick(frame);
    if (!pick.object) return pick;
    UI_POINT__trace("%s, tag= %u, type=%d.%d\n", step, pick.object, pick.types[0], pick.types[1]);
    // Written only when something was picked; an empty pick leaves the previous object in the
    // frame.
    frame->picked_object = frame->selected_object = pick.object;
    return pick;
}

static bool has_fields(const UI_POINT_frame_s* frame) { return frame->in_dialog || frame->in_point_block; }

static UI_POINT_response_t create_at_once(UI_POINT_frame_s* frame, void (*create)(UI_POINT_frame_s*)) {
    // With fields the input goes on after the point is made, so the state moves forward and the
    // input is ended. Without them the selection is closed first and its callback removed, and
    // then the point is made.
    if (has_fields(frame)) {
        create(frame);
        UI_POINT__next_state(frame);
        return UI_POINT__end_input(frame);
    }
    UI_POINT__reset_selection(frame);
    UI_POINT__clear_selection(frame);
    frame->selection_cb = nullptr;
    create(frame);
    return UI_POINT_DONE;
}

static void ask_for_parameters(UI_POINT_frame_s* frame, const char* cue, UI_POINT_state_t state, UI_POINT_step_t step) {
    UI_POINT__set_prompt(frame, nat110(cue));
    frame->state = state;
    frame->data_input_cb = step;
    frame->reject_cb = UI_POINT__parm_reject;
}

// ---- On a curve ----
static void ask_for_curve_parameter(UI_POINT_frame_s* frame) {
    ask_for_parameters(frame, "Specify curve parameter percentage", UI_POINT_AWAITS_CURVE_PARM,
                       UI_POINT__on_curve_parm_data_input);
}

// A snap lies on the curve, and so tells apart the places that the view shows as one.
static void locate_on_curve(UI_POINT_frame_s* frame, tag_t curve, bool snapped) {
    const Math::Point3& pick = frame->pick_point;
    // This is the starting value, 0 if no parameter is found for the pick. Without a snap it is
    // replaced by the parameter that looks closest in the view of the pick.
    double parameter = em17a(curve, pick).value_or(0);
    if (!snapped)
        if (const int error = EVC_ask_parm_of_closest_point_in_view(
                curve, DSS_VIEW_ask_3x3(POINT__ask_view_of_pick(frame)), pick, &parameter))
            ERROR_raise(error, "ui_point", __LINE__);
    UI_POINT__trace("UI_POINT__on_curve_selection, parm before normalize=%f, selection point= %f, %f, %f\n", parameter,
                    pick.x, pick.y, pick.z);
    // The point is computed again from the normalized and end-snapped parameter, so frame->point
    // and frame->parms[0] describe the same place, not the raw pick.
    frame->parms[0] = POINT__snapped_to_ends(EVC_normalize_parameter(curve, parameter));
    frame->point = POINT_calc_curve_point(curve, frame->parms[0]);
}

UI_POINT_response_t UI_POINT__on_curve_selection(UI_POINT_frame_s* frame) {
    const UI_POINT_pick_s pick = take_object(frame, "UI_POINT__on_curve_selection");
    if (!pick.object) return UI_POINT_CONTINUE;
    if (const auto* handler = GeomFunctionsFactory::GetEdgeHandlerForTag(pick.object)) {
        frame->parms[0] = handler->GetParameter(pick.object, frame->pick_point, POINT__ask_view_of_pick(frame));
        UI_POINT__calc_curve_point(frame);
    } else if (!UI_POINT__report_failure([&] { locate_on_curve(frame, pick.object, pick.snap); })) {
        return UI_POINT_CONTINUE;
    }
    UI_POINT__trace("                                parm after  normalize=%f, new location   = %f, %f, %f\n",
                    frame->parms[0], frame->point.x, frame->point.y, frame->point.z);
    // Reached only with a located place. A frame without fields, or a method that infers, has no
    // use for a typed percentage and gets its point now; otherwise the callback creates it later.
    if (!has_fields(frame) || UI_POINT__infers(frame->method)) return create_at_once(frame, create_point_on_curve);
    ask_for_curve_parameter(frame);
    return UI_POINT_DONE;
}

UI_POINT_response_t UI_POINT__on_curve_section_selection(UI_POINT_frame_s* frame) {
    frame->show_offset = false;
    const tag_t section = frame->picked_object;
    if (!section || !ERROR_check(SC_is_section(section), "ui_point",
                                 "(OM::TagToPointer<OM::Object>(path))->GetClassId() == SC_sectionClassId"))
        return UI_POINT_CONTINUE;
    tag_t curve = NULL_TAG;
    // A false answer shows the message and marks the pick as failed, but it is the missing curve
    // that ends the step below.
    if (!OnCurveSOUtilities::GetCurveFromSection(section, &curve)) {
        UIFW_show_message(nat110("Section cannot contain multiple loops. Respecify section."));
        frame->state = UI_POINT_PICK_FAILED;
    }
    if (!curve) return UI_POINT_CONTINUE;
    // The curve is needed only for locating, and picked_object stays the section.
    // UI_POINT__calc_curve_point can therefore fetch a curve again whenever the parameter changes.
    const POINT_auxiliary auxiliary(frame, curve);
    if (UI_POINT__report_failure([&] { locate_on_curve(frame, curve, false); })) ask_for_curve_parameter(frame);
    return UI_POINT_DONE;
}

// ---- On a face ----
static bool is_clipped(const Math::Point3& place, tag_t view) {
    // The depth is measured from the origin along the view's z axis. With z = (0, 0, 1) and a
    // front of 50, a place at height 60 is clipped and one at exactly 50 is not. A view without an
    // entry clips nothing.
    const auto front = PICKING_facts().clipped.find(view);
    return front != PICKING_facts().clipped.end() &&
           VEC3_dot(place - Math::Point3(), DSS_VIEW_ask_3x3(view).z) > front->second;
}

static bool locate_on_face(UI_POINT_frame_s* frame, tag_t face) {
    const tag_t picked_in = POINT__ask_view_of_pick(frame);
    const Math::Matrix3& view = DSS_VIEW_ask_3x3(picked_in);
    if (const auto* handler = GeomFunctionsFactory::GetFaceHandlerForTag(face)) {
        // UI_POINT__calc_surface_point reads the face from picked_object and the values from
        // frame->parms, so take_object must have run and the copy must come first.
        std::ranges::copy(handler->GetParameters(face, frame->pick_point, view), frame->parms);
        UI_POINT__calc_surface_point(frame);
        return true;
    }
    // The line runs through the pick against the view's z axis, into the picture. The first hit
    // that is not clipped wins, so the order in which the hits are listed decides between several
    // sheets of one face.
    for (const auto& [point, u, v] : PX_int_face_srf_and_line(face, frame->pick_point, -view.z)) {
        if (is_clipped(point, picked_in)) continue;
        double shares[] = {u, v};
        UI_POINT__trace("UI_POINT__on_surf_selection, parms from PX = %f, %f\n", u, v);
        POINT_normalize_surf_parms(face, shares);
        UI_POINT__trace("                             normalized parms = %f, %f\n", shares[0], shares[1]);
        // It is on the face, though a place on its border or seam may count as just beside it.
        for (double& share : shares) share = POINT__snapped_to_ends(std::clamp(share, 0.0, 1.0));
        // Unlike on a curve, the position is the hit itself and is not computed again from the
        // adjusted shares.
        frame->point = point;
        std::ranges::copy(shares, frame->parms);
        return true;
    }
    return false;
}

static UI_POINT_response_t take_place_on_facets(UI_POINT_frame_s* frame) {
    frame->point = frame->pick_point;
    // The old point goes before the new one is made at the pick. The input is ended in either
    // case, also after a reported failure.
    UI_POINT__report_failure([frame] {
        POINT_delete_old_point(frame);
        POINT__create_at_pick(frame, frame->picked_object, false, {});
    });
    UI_POINT__next_state(frame);
    return UI_POINT__end_input(frame);
}

UI_POINT_response_t UI_POINT__on_surf_selection(UI_POINT_frame_s* frame) {
    const tag_t face = take_object(frame, "UI_POINT__on_surf_selection").object;
    if (!face) return UI_POINT_CONTINUE;
    if (UI_POINT__hide_surface_uv_parms(face)) return take_place_on_facets(frame);
    // Stays false both when no usable hit exists and when locating raises an error, so one test
    // covers the two.
    bool found = false;
    UI_POINT__report_failure([&] { found = locate_on_face(frame, face); });
    if (!found) return UI_POINT_CONTINUE;
    if (!has_fields(frame) || UI_POINT__infers(frame->method)) return create_at_once(frame, create_point_on_surface);
    ask_for_parameters(frame, "Specify surface parameter percentages", UI_POINT_AWAITS_FACE_PARMS,
                       UI_POINT__on_surf_parms_data_input);
    return UI_POINT_CONTINUE;
}

// ---- Typed parameters ----
UI_POINT_response_t UI_POINT__on_curve_parm_data_input(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__on_curve_parm_data_input called\n");
    if (!UI_POINT__get_parm_input_values(frame, 1, frame->parms, &frame->parm_exp, UI_POINT_CURVE_FIELD))
        return UI_POINT_CONTINUE;
    create_point_on_curve(frame);
    return UI_POINT__end_input(frame);
}

UI_POINT_response_t UI_POINT__on_surf_parms_data_input(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__on_surf_parms_data_input called\n");
    // The two expressions are separate fields of the frame but are read as one array. They are
    // written back only after the input was accepted, so a refused entry leaves u_exp and v_exp as
    // they were.
    tag_t expressions[] = {frame->u_exp, frame->v_exp};
    if (!UI_POINT__get_parm_input_values(frame, std::size(expressions), frame->parms, expressions,
                                         UI_POINT_FACE_FIELDS))
        return UI_POINT_CONTINUE;
    frame->u_exp = expressions[0];
    frame->v_exp = expressions[1];
    UI_POINT__trace("UI_POINT__on_surf_parms_data, parm values = %f, %f, expresssions=%u, %u\n", frame->parms[0],
                    frame->parms[1], frame->u_exp, frame->v_exp);
    create_point_on_surface(frame);
    return UI_POINT__end_input(frame);
}

UI_POINT_response_t UI_POINT__location_parm_data_input(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__location_parm_data_input called\n");
    // The share between the two points uses the same frame->parms[0] as the curve parameter, but
    // with an expression field of its own.
    if (!UI_POINT__get_parm_input_values(frame, 1, frame->parms, &frame->percent_exp, UI_POINT_BETWEEN_FIELD))
        return UI_POINT_CONTINUE;
    POINT_between_two_points(frame, frame->between_points[0], frame->between_points[1]);
    return UI_POINT__end_input(frame);
}
