// Points on a curve or a face, and between two points.
#include <cmath>

#include "modelstore/object_facts.h"
#include "qdutilsint/point/on_curve.h"
#include "sheetwork/drafting_facts.h"
#include "spacework/foreign_geometry.h"
#include "spacework/geom_functions.h"
#include "spacework/point_calc.h"
#include "spacework/point_methods.h"
#include "spacework/scalar_methods.h"
#include "src/point/create.h"
#include "toolshelf/rtenv.h"
#include "tracer/em.h"

using namespace QDS;
using Math::Point3;
using OrvaneOpen::PointCollection;
using UI::Comp::OnCurveSOUtilities;

// Places points on curves, faces, conics and splines, and between two points. The functions that
// answer a pick delete the old result, record the pick and its place in the frame, and hand a
// small creator to a shared helper, which calls it with the mapped object. The shorter `create`
// functions take ready scalars or indices and build directly from the picks stored in the frame,
// setting only `pt_tag`. Parameters that lie within `POINT__tiny` of 0 or 1 are first made exactly
// 0 or 1, so that rounding does not leave a point just beside an end.
double POINT__snapped_to_ends(double parameter) {
    if (std::abs(parameter) <= POINT__tiny) return 0;
    return std::abs(parameter - 1) <= POINT__tiny ? 1 : parameter;
}

// An expression wins over the number. `otherwise` counts only when the expression is null, and
// then becomes a constant.
static tag_t scalar_of(const UI_POINT_frame_s* frame, tag_t expression, double otherwise) {
    return expression ? POINT__scalar_of(frame, expression) : POINT__constant(frame, otherwise);
}

// ---- On a curve ----
static tag_t create_on_curve_with_scalar(const UI_POINT_frame_s* frame, tag_t scalar, tag_t object) {
    const tag_t curve = POINT__curve_of_selection(object, frame->update_option);
    // A null result ends up in `pt_tag` of the caller, so a selection without a curve leaves no
    // point.
    if (!curve) return NULL_TAG;
    // Relies on the order of the modes: arc length and all that come after it are located along
    // the curve, those before it by parameter. In this branch `curve_ref_point` is passed on and
    // `parm_reversed` is not looked at.
    if (frame->parm_mode >= UI_POINT_ARC_LENGTH) {
        const POINT_location_e location = frame->parm_mode == UI_POINT_PERCENT_OF_LENGTH ? POINT_by_percent_of_length
                                          : frame->parm_mode == UI_POINT_PERCENT_OF_PARM ? POINT_by_percent_of_parameter
                                                                                         : POINT_by_arc_length;
        return POINT__make(frame, PointCollection.CreatePointOnCurveByLocation, curve, scalar, location,
                           frame->curve_ref_point);
    }
    // The reversed form is a separate operation with a flag of its own, so it is called directly
    // with the frame's part and update option, and its status is checked here.
    if (!frame->parm_reversed) return POINT__make(frame, PointCollection.CreatePointOnCurve, curve, scalar);
    tag_t point = NULL_TAG;
    POINT__check_ja_status(PointCollection.CreatePointOnCurveReversed.journalled(frame->part, curve, scalar,
                                                                                 frame->update_option, true, &point));
    return point;
}

// Finds `point` from the expression or else the parameter, and answers the place in the terms of `parm_mode`.
static double locate_on_curve(UI_POINT_frame_s* frame, tag_t curve) {
    const UI_POINT_parm_mode_t mode = frame->parm_mode;
    // The conversions count in shares, but the length of an edge that has a handler in percent already.
    const bool is_share =
        mode == UI_POINT_PERCENT_OF_PARM ||
        (mode == UI_POINT_PERCENT_OF_LENGTH && !Geometry::GeomFunctionsFactory::GetEdgeHandlerForTag(curve));
    // Multiplying by the unit leads into the conversions and dividing leads out. Where the share
    // is 0.25, the value answered is 25, and an expression of 25 goes in as 0.25. With a unit of 1
    // the value passes unchanged.
    const double unit = is_share ? POINT__percent : 1;
    const bool is_plain = mode == UI_POINT_PLAIN_PARM;
    double parameter, value;
    // An expression decides the place and leaves `parms[0]` alone. Without one, `parms[0]` is
    // snapped and written back, so the frame holds the parameter really used.
    if (frame->parm_exp) {
        value = SCALAR_ask_value_of_exp(frame->parm_exp);
        parameter = is_plain ? value : OnCurveSOUtilities::ConvertToCurveParam(curve, value * unit, true, mode);
    } else {
        parameter = frame->parms[0] = POINT__snapped_to_ends(frame->parms[0]);
        value = is_plain ? parameter : OnCurveSOUtilities::ConvertCurveParamTo(curve, parameter, true, mode) / unit;
    }
    // The point always comes from the curve parameter, while the caller gets the value in the
    // terms of the mode, ready for a scalar or an expression.
    frame->point = POINT_calc_curve_point(curve, parameter);
    return value;
}

void POINT_on_curve(UI_POINT_frame_s* frame) {
    POINT__trace("POINT_on_curve\n");
    // The exchange empties `pt_tag` before the deletion starts, so the frame does not hold a dying
    // tag, even on the early return below.
    POINT_delete_point(frame, std::exchange(frame->pt_tag, NULL_TAG));
    const tag_t picked = frame->picked_object;
    const bool associative = POINT__can_follow(frame, picked);
    // This changes the mode in the frame for good. It must come before `locate_on_curve`, whose
    // answer depends on the mode: a plain parameter of 0.5 is from here on stated as a percentage
    // of the length.
    if (!frame->parm_exp && frame->parm_mode == UI_POINT_PLAIN_PARM && associative &&
        (frame->in_dialog || frame->in_point_block))
        frame->parm_mode = UI_POINT_PERCENT_OF_LENGTH;

    tag_t curve = picked;
    // A section is not a curve itself, so the place is found on the curve taken from it. If none
    // is found, the function ends with no point.
    if (SC_is_section(picked)) OnCurveSOUtilities::GetCurveFromSection(picked, &curve);
    if (!curve) return;
    const POINT_auxiliary auxiliary(frame, curve);
    const double value = locate_on_curve(frame, curve);

    // For these picks a dumb point is enough, and no scalar or expression is made.
    // `locate_on_curve` has set `frame->point` already.
    if (POINT__is_loose_line(picked) || FACET_is_subbody(picked)) {
        POINT_create_dumb_point(frame, true, nullptr);
    } else {
        // The text is formatted with the same measure as the expression gets, and both use the
        // value in the terms of the mode. On the next call the expression exists, so it is read by
        // `locate_on_curve` and not made again.
        if (!frame->parm_exp && POINT__wants_expressions(frame)) {
            const auto measure = frame->parm_mode == UI_POINT_ARC_LENGTH ? MEASURE_LENGTH : MEASURE_UNITLESS;
            frame->parm_text = POINT__format(frame, value, measure);
            frame->parm_exp = POINT__new_expression(frame, frame->parm_text, "", measure);
        }
        // The pick is passed on, not `curve`: a section has to be mapped as a whole, and the
        // creator then finds its curve from the mapped object.
        POINT__create_on(frame, picked, [&](tag_t mapped) {
            return create_on_curve_with_scalar(frame, scalar_of(frame, frame->parm_exp, value), mapped);
        });
    }
    POINT__finish(frame, associative);
}

// The scalar must already suit `parm_mode`, since it is passed on without conversion.
void POINT_create_on_curve(UI_POINT_frame_s* frame, tag_t scalar) {
    frame->pt_tag = create_on_curve_with_scalar(frame, scalar, frame->picked_object);
}

// ---- On a face ----
static tag_t scalar_of_parameter(UI_POINT_frame_s* frame, double value, std::string& text, tag_t& expression) {
    // `text` and `expression` refer to fields of the frame, so both stay updated for the next
    // call. An existing expression is edited in place and keeps its tag; a new one is made only if
    // expressions are wanted, and otherwise the value becomes a constant.
    text = POINT__format(value);
    if (expression)
        POINT__edit_expression(expression, text);
    else if (POINT__wants_expressions(frame))
        expression = POINT__new_expression(frame, text);
    return scalar_of(frame, expression, value);
}

void POINT_on_surface(UI_POINT_frame_s* frame) {
    POINT__trace("POINT_create_point_on_surface\n");
    POINT_delete_old_point(frame);
    frame->parms[0] = POINT__snapped_to_ends(frame->parms[0]);
    POINT__create_on(frame, frame->picked_object, [&](tag_t face) {
        // Two statements fix the order, u before v. As arguments of one call they could run in
        // either order, and each may create an expression.
        const tag_t u = scalar_of_parameter(frame, frame->parms[0], frame->parm_text, frame->u_exp);
        const tag_t v = scalar_of_parameter(frame, frame->parms[1], frame->v_text, frame->v_exp);
        return POINT__make(frame, PointCollection.CreatePointOnFace, face, u, v);
    });
    POINT__finish(frame, POINT__can_follow(frame, frame->picked_object));
}

void POINT_create_on_surface(UI_POINT_frame_s* frame, tag_t u_scalar, tag_t v_scalar) {
    frame->pt_tag = POINT__make(frame, PointCollection.CreatePointOnFace, frame->picked_object, u_scalar, v_scalar);
}

// ---- Ends ----
tag_t POINT__curve_of_segment(tag_t object) {
    // Anything but a section segment, and a segment without a curve, comes back unchanged, so
    // callers need no null check of their own.
    const tag_t curve = RM_ask_entity_type(object) == RM_section_segment ? SX_ask_curve_of_sxseg(object) : NULL_TAG;
    return curve ? curve : object;
}

void POINT_end_pt_selection(UI_POINT_frame_s* frame, tag_t curve, int*) {
    POINT__trace("POINT_end_pt_selection\n");
    POINT_delete_old_point(frame);
    const int end = em21(curve, frame->pick_point);
    frame->picked_object = frame->selected_object = curve;
    // Ends are counted from `EM_start`: that one gives parameter 0, and the next number gives 1.
    frame->parms[0] = end - EM_start;
    frame->point = em23(curve, end).point;
    // A facet subbody is never followed here, whatever `POINT__can_follow` says.
    const bool associative = POINT__can_follow(frame, curve) && !FACET_is_subbody(curve);
    // The segment's curve is what gets mapped, while `picked_object` keeps the object that was
    // picked.
    POINT__create_at_pick(frame, POINT__curve_of_segment(curve), associative, [&](tag_t mapped) {
        return POINT__make(frame, PointCollection.CreatePointOnCurve, mapped, POINT__constant(frame, frame->parms[0]));
    });
}

// ---- On circles and ellipses ----
static Point3 point_at_angle(tag_t conic, double degrees) {
    const auto point = em0230(conic, degrees);
    // The dereference below depends on this check not returning when there is no point at the
    // angle.
    if (!point) POINT__check_ja_status(SO_wrong_parent);
    return *point;
}

void POINT_quad_point(UI_POINT_frame_s* frame, tag_t curve, int*) {
    POINT__trace("POINT_quad_pt\n");
    POINT_delete_old_point(frame);
    constexpr double quarter_turn = 90;
    const double angle = em0240(curve, frame->pick_point).value_or(0);
    frame->point = point_at_angle(curve, angle);
    frame->picked_object = curve;
    POINT__create_at_pick(frame, curve, POINT__can_follow(frame, curve), [&](tag_t mapped) {
        // Rounds to the nearest quadrant because the angle is computed: 269.9999 / 90 is just
        // under 3, and a bare cast would make it 2. With no angle found, 0 is used and gives
        // quadrant 0.
        return POINT__make(frame, PointCollection.CreateQuadrantPoint, mapped,
                           static_cast<int>(std::lround(angle / quarter_turn)));
    });
}

void POINT_create_quad_pt(UI_POINT_frame_s* frame, int index) {
    frame->pt_tag = POINT__make(frame, PointCollection.CreateQuadrantPoint, frame->picked_object, index);
}

static tag_t create_at_angle(const UI_POINT_frame_s* frame, tag_t arc) {
    // The angle is held in degrees, as a number or as an expression, and is converted only on the
    // way into the operation.
    const tag_t radians = POINT__converted(frame, scalar_of(frame, frame->angle_exp, frame->angle), POINT__degree);
    return POINT__make(frame, PointCollection.CreatePointAtAngle, arc, radians, frame->picked_object2);
}

void POINT_angle_data(UI_POINT_frame_s* frame, int*) {
    POINT__trace("POINT_angle_data\n");
    POINT_delete_old_point(frame);
    const tag_t arc = frame->picked_object;
    // The place is computed from the number in `angle`, even where `angle_exp` drives the point,
    // so the two must agree on entry.
    frame->point = point_at_angle(arc, frame->angle);
    frame->data_input_cb = nullptr;
    frame->reject_cb = nullptr;
    POINT__create_at_pick(frame, arc, POINT__can_follow(frame, arc),
                          [&](tag_t mapped) { return create_at_angle(frame, mapped); });
    // A result that is not a smart object does not need the expression as a parent, so it is
    // deleted if nothing else uses it.
    if (!SO_is_so(frame->pt_tag)) POINT__delete_unused_expression(&frame->angle_exp);
}

void POINT_create_at_angle(UI_POINT_frame_s* frame) { frame->pt_tag = create_at_angle(frame, frame->picked_object); }

// ---- On splines ----
static void create_on_spline(UI_POINT_frame_s* frame, const OrvaneOpen::SmartCreator<tag_t, int>& operation,
                             tag_t spline, int index) {
    POINT_delete_old_point(frame);
    frame->picked_object = spline;
    // A null spline is tested first, so `POINT__can_follow` is not asked about it, and the point
    // counts as not associative. `frame->point` is not set here.
    POINT__create_at_pick(frame, spline, spline && POINT__can_follow(frame, spline),
                          [&](tag_t mapped) { return POINT__make(frame, operation, mapped, index); });
}

void POINT_SplinePolePoint(UI_POINT_frame_s* frame, tag_t spline, int index, int*) {
    POINT__trace("POINT_SplinePolePoint\n");
    create_on_spline(frame, PointCollection.CreateSplinePolePoint, spline, index);
}
void POINT_SplineDefiningPoint(UI_POINT_frame_s* frame, tag_t spline, int index, int*) {
    POINT__trace("POINT_SplineDefiningPoint\n");
    create_on_spline(frame, PointCollection.CreateSplineDefiningPoint, spline, index);
}

void POINT_CreateSplinePole(UI_POINT_frame_s* frame, int index) {
    frame->pt_tag = POINT__make(frame, PointCollection.CreateSplinePolePoint, frame->picked_object, index);
}
void POINT_CreateSplineDefiningPoint(UI_POINT_frame_s* frame, int index) {
    frame->pt_tag = POINT__make(frame, PointCollection.CreateSplineDefiningPoint, frame->picked_object, index);
}

// ---- Between two points ----
// The expression is given as a percentage, and holds the fraction from then on.
static tag_t create_fraction(UI_POINT_frame_s* frame) {
    if (!frame->percent_exp) {
        frame->parms[0] = POINT__snapped_to_ends(frame->parms[0]);
        // The stored number is a percentage, so 50 gives the fraction 0.5.
        return POINT__constant(frame, frame->parms[0] / 100);
    }
    // The expression itself is rewritten: 40 becomes 0.4. A second pass would make it 0.004, so
    // call this once for each percentage entered.
    POINT__edit_expression(frame->percent_exp, POINT__format(SCALAR_ask_value_of_exp(frame->percent_exp) / 100));
    return POINT__scalar_of(frame, frame->percent_exp);
}

void POINT_between_two_points(UI_POINT_frame_s* frame, tag_t first, tag_t second) {
    POINT__trace("POINT_between_two_points\n");
    // Both inputs are held before the old result is deleted, since that deletion could otherwise
    // reach them.
    const POINT_inputs_held first_held(frame, first), second_held(frame, second);
    // The old result may be one of the inputs. It is then kept, and only `pt_tag` is overwritten
    // later.
    if (frame->pt_tag != first && frame->pt_tag != second)
        POINT_delete_point(frame, std::exchange(frame->pt_tag, NULL_TAG));

    // Two points of one member view give a point of the model, which is then shown in that view.
    const tag_t view = POINT_GetView(first);
    // The test for a view is needed because two points without one would compare as equal.
    const bool in_one_view = frame->suppress_temp_display && view && view == POINT_GetView(second);
    const auto parent_for = [&](tag_t point) {
        return in_one_view ? SO_ask_parms<POINT_extract_parms>(point)->point : POINT__bring_in(frame, point);
    };
    frame->pt_tag = POINT__make(frame, PointCollection.CreatePointBetween, parent_for(first), parent_for(second),
                                create_fraction(frame));
    // The view has to be stored first, as the placing reads it from the frame. The coordinates are
    // read only after this, because placing may change the point.
    if (in_one_view) {
        frame->selection_view = view;
        POINT__place_in_selection_view(frame);
    }
    frame->point = ES_ask_coordinates_of_point(frame->pt_tag);
    // If any associative types are allowed the point stays as built. Only otherwise is it fixed.
    if (frame->types_allowed) return;

    POINT__fix(frame);
    // The point is flattened onto z = 0 and written back. This follows the fixing, so that the
    // coordinates belong to a point no longer driven by its parents.
    if (RTENV_ask_env() == RTENV_drafting && DSS_VIEW_is_unexpanded_member_view(frame->selection_view)) {
        frame->point.z = 0;
        POINT__check_ja_status(OrvaneOpen::Point.SetCoordinates.journalled(frame->pt_tag, frame->point));
    }
}

// The scalar is a fraction, not a percentage, as `create_fraction` would give it.
void POINT_create_between_pt(UI_POINT_frame_s* frame, tag_t scalar) {
    frame->pt_tag = POINT__make(frame, PointCollection.CreatePointBetween, frame->between_points[0],
                                frame->between_points[1], scalar);
}
