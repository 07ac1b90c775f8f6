// Directions of curves and edges, and at places on them.
#include "modelaid/pick_queries.h"
#include "modelaid/px.h"
#include "modelstore/context.h"
#include "modelstore/part_unit.h"
#include "modelstore/update.h"
#include "qdutilsint/point/on_curve.h"
#include "scriptrec/direction.h"
#include "scriptrec/point.h"
#include "spacework/geom_functions.h"
#include "src/vector/ui_dirr_private.h"
#include "tracer/evc.h"

using namespace QDS;
using Frame = UI_DIRR_frame_s;
using Geometry::IEdgeHandler;
using Math::Vector3;
using OrvaneOpen::AxisCollection, OrvaneOpen::DirectionCollection, OrvaneOpen::PointCollection;
using UI::Comp::OnCurveSOUtilities;

// ---- The curve ----
static const IEdgeHandler* ask_handler(tag_t curve) {
    return Geometry::GeomFunctionsFactory::GetEdgeHandlerForTag(curve);
}

static bool is_line(tag_t curve) {
    // Curves that have a registered handler answer through it. EVC is asked only about the rest,
    // here and in the functions below.
    const IEdgeHandler* handler = ask_handler(curve);
    return handler ? handler->GetKind(curve) == IEdgeHandler::line : EVC_ask_curve_type(curve) == EVC_line;
}
static bool is_conic(tag_t curve) {
    // For a curve with a handler, each kind other than a line counts as a conic.
    if (const IEdgeHandler* handler = ask_handler(curve)) return handler->GetKind(curve) != IEdgeHandler::line;
    const int type = EVC_ask_curve_type(curve);
    // Relies on the conic types being consecutive, from circle to hyperbola.
    return type >= EVC_circle && type <= EVC_hyperbola;
}

double UI_DIRR__ask_curve_length(tag_t curve) {
    // A zero stands for no usable length, so callers have to test before dividing by it.
    if (!curve || SC_is_section(curve) || UI_DIRR__check_for_missing_parent(curve)) return 0;
    const IEdgeHandler* handler = ask_handler(curve);
    const double own = handler ? handler->GetLength(curve) : Zelt::mass(SO_ask_shape(curve))->amount;
    // From the units of the curve's part to those of the work part: a curve of 2 inches measures 2
    // * 25.4 / 1 = 50.8 when the work part is in millimetres.
    return own * PART_ask_millimetres(PART_ask_part_of_object(curve)) / PART_ask_millimetres(CONTEXT_ask_work_part());
}

namespace {
// The object itself, or for a section a curve that is only there to be looked at.
struct CurveToLookAt {
    // Set before curve, which is declared after it. The destructor needs it to tell a temporary
    // curve from the client's own object.
    const bool of_section;
    tag_t curve;
    bool one_loop = true;

    explicit CurveToLookAt(tag_t object) : of_section(SC_is_section(object)), curve(object) {
        // Overwrites curve with one drawn from the section, and gives false when the section has
        // several loops.
        if (of_section) one_loop = OnCurveSOUtilities::GetCurveFromSection(object, &curve);
    }
    // A copy would log the same temporary curve for deletion a second time.
    CurveToLookAt(const CurveToLookAt&) = delete;
    ~CurveToLookAt() {
        // Only a curve drawn from a section is discarded. An object that was passed in directly is
        // left alone.
        if (of_section && curve) UPDATE_log_entity_to_delete(curve);
    }
};
}  // namespace

// ---- The place on it ----
static double ask_share(const Frame* frame, tag_t curve) {  // of its length
    // A share is stored as it is, while other locations are read as a length: 30 on a curve 120
    // long gives 0.25. A curve with no usable length gives 0.
    if (frame->curve_location == UI_DIRR_SHARE_OF_LENGTH) return frame->curve_parameter;
    const double length = UI_DIRR__ask_curve_length(curve);
    return length > VEC3_length_tolerance ? frame->curve_parameter / length : 0;
}

void UI_DIRR__take_curve_parameter_from_pick(Frame* frame) {
    const CurveToLookAt own(frame->constraint_tag[0]);
    // The pick point lies where the occurrence is shown, so the occurrence is measured and not the
    // object behind it.
    const tag_t seen = own.of_section ? own.curve : frame->occ_constraint_tag[0];
    double share = 0, limits[2];
    if (const IEdgeHandler* handler = ask_handler(seen))
        share = handler->GetParameter(seen, PX_ask_seen_transform(seen).inverse()(frame->pick_point),
                                      frame->selection_view);
    else if (const auto parameter = em17a(seen, frame->pick_point); parameter && !EVC_ask_curve_limits(seen, limits))
        share = ev_crv_length(seen, limits[0], *parameter) / ev_crv_length(seen);
    // The reverse of ask_share: a share of 0.25 on a length of 120 is stored as 30. If no
    // parameter was found for the pick, the share is still 0, the start of the curve.
    frame->curve_parameter =
        frame->curve_location == UI_DIRR_SHARE_OF_LENGTH ? share : share * UI_DIRR__ask_curve_length(own.curve);
}

// A curve has a normal, and with it a binormal, only where it bends.
static bool bends_at(tag_t curve, double share) {
    if (is_line(curve)) return false;
    if (const IEdgeHandler* handler = ask_handler(curve))
        return VEC3_mag(handler->GetNormal(curve, share)) > VEC3_length_tolerance;
    double parameter = 0;
    Math::Point3 point;
    Vector3 tangent, normal, binormal;
    // The EVC calls return 0 on success, hence the negations. A failed evaluation counts as not
    // bending.
    return !ev_cv_par_by_arcl(curve, share * ev_crv_length(curve), &parameter) &&
           !EVC_evaluate_unit_vectors(curve, parameter, &point, &tangent, &normal, &binormal) &&
           VEC3_mag(normal) > VEC3_length_tolerance;
}

bool UI_DIRR_HasOnCurveAlternateSolutions(Frame* frame) {
    if (!frame->constraint_tag[0]) return false;
    const CurveToLookAt of(frame->constraint_tag[0]);
    // The message does not end the check: a curve that was still obtained is looked at as usual.
    if (!of.one_loop)
        UI_DIRR__show_error(frame, "Vector On Curve", "Section cannot contain multiple loops. Respecify section.");
    // Other solutions exist only where the curve bends. On a straight stretch the tangent is the
    // only one.
    return of.curve && bends_at(of.curve, ask_share(frame, of.curve));
}

static tag_t make_point_on(const Frame* frame, tag_t curve, double parameter) {
    return UI_DIRR__make(frame, PointCollection.CreatePointOnCurve, curve, UI_DIRR__make_scalar(frame, parameter));
}

static void take_own_point(Frame* frame, tag_t point) {
    // The point was made here and not picked, so object and occurrence are the same tag.
    frame->constraint_tag[1] = frame->occ_constraint_tag[1] = point;
    frame->num_constraints = 2;
}

// Depends on the order of the enumerators: the forms that give a length come first and the share
// of length is the last of them.
static bool is_placed_by_length(const Frame* frame) { return frame->curve_location <= UI_DIRR_SHARE_OF_LENGTH; }

static void UI_DIRR__create_point_along_curve(Frame* frame, tag_t curve) {
    // The way is counted from a point at parameter 0. The flag passed further on says whether it
    // is a share or an actual length.
    const tag_t start = make_point_on(frame, curve, 0), way = UI_DIRR__make_scalar(frame, frame->curve_parameter);
    take_own_point(frame, UI_DIRR__make(frame, PointCollection.CreatePointAlongCurve, curve, start, way,
                                        frame->curve_location == UI_DIRR_SHARE_OF_LENGTH, false));
}

// ---- The direction ----
static const char* describe(const Frame* frame, bool opposite) {
    // The row is the chosen curve option itself, so the rows must stay in the order of the values
    // for tangent, normal and binormal.
    static const char* const texts[3][2] = {
        {"vector tangent to curve at specified point", "vector opposite tangent to curve at specified point"},
        {"vector normal to curve at specified point", "vector opposite normal to curve at specified point"},
        {"vector binormal to curve at specified point", "vector opposite binormal to curve at specified point"}};
    return texts[frame->curve_options[frame->curve_index]][opposite];
}

static tag_t make_axis(const Frame* frame, tag_t point, tag_t direction) {
    return UI_DIRR__make(frame, AxisCollection.CreateThroughPoint, point, direction);
}

static tag_t make_at_point(Frame* frame, tag_t curve) {
    const tag_t point = frame->constraint_tag[1];
    frame->num_constraints = 2;
    const tag_t direction = UI_DIRR__make(frame, DirectionCollection.CreateOnCurveAtPoint, curve, point,
                                          frame->curve_options[frame->curve_index], frame->reverse);
    if (UI_DIRR__makes_axis(frame)) return make_axis(frame, point, direction);
    // When the direction was made at the client's given point, the frame notes the curve it lies
    // on and clears the face, so that only one of the two is set. An axis has returned before
    // this.
    if (!frame->not_given_point && frame->occ_constraint_tag[1] == frame->given_point) {
        frame->face_point_curve = curve;
        frame->face_point_face = NULL_TAG;
    }
    return direction;
}

static void create_along_line(Frame* frame, tag_t line) {
    tag_t made = NULL_TAG;
    ERROR_raise_if(JAUTL_DIRECTION_COLLECTION_create_direction_linear_object(frame->options.part, line, frame->reverse,
                                                                             frame->options.update_option, &made));
    // An axis needs a point to pass through, and it gets the end that the vector heads for:
    // parameter 1 normally, 0 when reversed.
    if (UI_DIRR__makes_axis(frame)) made = make_axis(frame, make_point_on(frame, line, frame->reverse ? 0 : 1), made);
    UI_DIRR__finish(frame, made,
                    frame->reverse ? "vector from end point to start point" : "vector from start point to end point");
}

static void create_axis_of_conic(Frame* frame, tag_t conic) {
    tag_t made = NULL_TAG;
    ERROR_raise_if(JAUTL_DIRECTION_COLLECTION_create_direction_axis_of_conical_obj(
        frame->options.part, conic, frame->reverse, frame->options.update_option, &made));
    // The axis of an arc passes through its centre, so a centre point is made for it first.
    if (UI_DIRR__makes_axis(frame))
        made = make_axis(frame, UI_DIRR__make(frame, PointCollection.CreateCentrePoint, conic), made);
    UI_DIRR__finish(frame, made,
                    frame->reverse ? "vector opposite normal to plane of arc" : "vector normal to plane of arc");
}

void UI_DIRR__create_edge_curve(Frame* frame) {
    UI_DIRR__trace("UI_DIRR__create_edge_curve\n");
    // It is a reference for that reason: each later use reads the tag as it then stands.
    const tag_t& curve = frame->constraint_tag[0];  // a given point may put the occurrence in its place
    // Without a second point, a line gives its own direction and a conic the normal of its plane.
    // Other curves need a place on them, and the status says not created until that is settled.
    if (!frame->constraint_tag[1]) {
        if (is_line(curve) || IsLinearPolylineVDCurve(curve)) return create_along_line(frame, curve);
        if (is_conic(curve)) return create_axis_of_conic(frame, curve);
        frame->status_text = UI_DIRR__not_created;
    }
    if (UI_DIRR__uses_given_point(frame)) {
        UI_DIRR__take_second(frame, frame->given_point);
        // From here on the given point sets the place, and the test below no longer treats it as a
        // length.
        frame->curve_location = UI_DIRR_THROUGH_POINT;
    }
    if (is_placed_by_length(frame)) {
        UI_DIRR__create_point_along_curve(frame, curve);
    } else if (!frame->constraint_tag[1]) {
        // The function leaves without a vector and expects to be called again once the point has
        // been picked.
        if (frame->curve_location == UI_DIRR_THROUGH_POINT) return;  // which is yet to come
        // The remaining locations are turned into a curve parameter first, because make_point_on
        // takes nothing else.
        const double parameter =
            OnCurveSOUtilities::ConvertToCurveParam(curve, frame->curve_parameter, true, frame->curve_location);
        take_own_point(frame, make_point_on(frame, curve, parameter));
    }
    UI_DIRR__finish(frame, make_at_point(frame, curve), describe(frame, false));
}

static tag_t make_at_share(const Frame* frame, tag_t curve, double share) {
    // One scalar feeds both the direction and the axis point, so the two cannot lie at different
    // places on the curve.
    const tag_t scalar = UI_DIRR__make_scalar(frame, share);
    const tag_t direction = UI_DIRR__make(frame, DirectionCollection.CreateOnCurve, curve, scalar,
                                          frame->curve_options[frame->curve_index], frame->reverse);
    return UI_DIRR__makes_axis(frame)
               ? make_axis(frame, UI_DIRR__make(frame, PointCollection.CreatePointOnCurve, curve, scalar), direction)
               : direction;
}

void UI_DIRR__create_on_curve(Frame* frame) {
    if (!frame->constraint_tag[0]) return;
    // Taking the given point may replace the first tag, so the curve is read only after this.
    if (UI_DIRR__uses_given_point(frame)) UI_DIRR__take_second(frame, frame->given_point);
    tag_t curve = frame->constraint_tag[0];
    UI_DIRR__trace("UI_DIRR__create_on_curve\ncurve = %u\n", curve);
    if (SC_is_section(curve)) {
        // A section is turned into a real curve that the direction can refer to. If that yields
        // nothing, an invalid section error is raised.
        curve = OnCurveSOUtilities::ConvertSectionToSmartCompositeCurve(curve, frame->options.update_option);
        ERROR_raise_if(curve ? 0 : SC_invalid_section);
        // In block mode the new curve replaces the section in the frame. In other modes the
        // section stays there and only this call uses the curve.
        if (frame->toolkit_mode == UI_DIRR_TOOLKIT_BLOCK)
            frame->constraint_tag[0] = frame->occ_constraint_tag[0] = curve;
    }

    // Measured on the converted curve, since a section itself has a length of 0 for ask_share.
    const double share = ask_share(frame, curve);
    UI_DIRR__trace("parameter = %f, index = %d, option = %d\n", frame->curve_parameter, frame->curve_index,
                   frame->curve_location);
    UI_DIRR__trace(" real parameter = %f\n", share);
    // A normal or binormal cannot be had where the curve is straight. The choice then goes back to
    // the first option with the sense turned over, so an index of 1 with reverse unset becomes 0
    // with reverse set. This has to happen before the direction is made, which reads both.
    if (frame->curve_options[frame->curve_index] != DIRR_tangent && !bends_at(curve, share)) {
        frame->curve_index = 0;
        frame->reverse = !frame->reverse;
    }
    // This fills the second tag, and so sends the next line to make_at_point. Curves with a
    // handler skip it and are placed by their share, unless a second point is already there.
    if (is_placed_by_length(frame) && !ask_handler(curve) && !UI_DIRR__uses_given_point(frame))
        UI_DIRR__create_point_along_curve(frame, curve);
    const tag_t made = frame->constraint_tag[1] ? make_at_point(frame, curve) : make_at_share(frame, curve, share);
    UI_DIRR__finish(frame, made, describe(frame, frame->reverse));
}
