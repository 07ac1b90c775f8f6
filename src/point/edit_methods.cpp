// Loading a point for editing: each method's objects and numbers go back into the frame.
#include <cmath>

#include "corebase/raise_if.h"
#include "modelaid/px_forms.h"
#include "qdutilsint/point/on_curve.h"
#include "spacework/geom_functions.h"
#include "spacework/point_methods.h"
#include "spacework/scalar_methods.h"
#include "src/point/edit.h"
#include "widgetry/dialogs/message.h"

using namespace QDS;
using Geometry::GeomFunctionsFactory;

static void take_first(UI_POINT_frame_s* frame, tag_t parent) {
    POINT__check_parent(parent);
    frame->picked_object = parent;
    frame->picked_type = RM_ask_entity_type(parent);
}

// A point block has no fields for some methods.
static UI_POINT_base_method_t in_dialog_only(const UI_POINT_frame_s* frame, UI_POINT_base_method_t method) {
    return frame->in_point_block ? UI_POINT_CONSTRUCTED_PT : method;
}

// ---- Sections ----
static void check_section(tag_t object) {
    if (!SC_is_section(object)) return;
    if (SO_is_out_of_date(object)) ERROR_raise(UI_POINT__section_out_of_date, POINT__edit_source, __LINE__);
    if (!UI::Comp::OnCurveSOUtilities::IsSectionValid(object, false))
        ERROR_raise(SC_invalid_section, POINT__edit_source, __LINE__);
    if (std::ranges::count(SO_ask_parents(object), NULL_TAG))
        ERROR_raise(SO_parent_out_of_date, POINT__edit_source, __LINE__);
}

// ---- From numbers ----
static void take_coordinates(UI_POINT_frame_s* frame, const tag_t (&scalars)[3]) {
    const bool has_all = std::ranges::all_of(scalars, SCALAR_ask_exp);
    for (int axis = 0; axis < std::ssize(scalars); ++axis) {
        const std::string& text = frame->coord_texts[axis] =
            POINT__format(frame, SCALAR_ask_double(scalars[axis]), MEASURE_LENGTH);
        frame->coord_field_exp[axis] = frame->loaded_coord_exp[axis] =
            has_all ? SCALAR_ask_exp(scalars[axis])
                    : POINT__new_expression(frame, text, POINT__coordinate_suffixes[axis], MEASURE_LENGTH);
    }
    frame->method = UI_POINT_CURSOR_PT;
}

static void load(UI_POINT_frame_s* frame, const POINT_three_scalars_parms& parms) {
    take_coordinates(frame, parms.scalars);
    POINT_create_from_expressions(frame);
}

static void load(UI_POINT_frame_s* frame, const POINT_csys_3_scalars_parms& parms) {
    take_coordinates(frame, parms.scalars);
    frame->csys = parms.csys;
}

static void load(UI_POINT_frame_s* frame, const PointExpPointParms& parms) {
    POINT__check_parent(parms.expression);
    frame->point_exp = parms.expression;
    frame->method = in_dialog_only(frame, UI_POINT_EXPRESSION_PT);
    POINT_create_point_expression(frame);
}

static void load(UI_POINT_frame_s* frame, const POINT_between_points_parms& parms) {
    for (const tag_t end : {parms.point1, parms.point2}) POINT__check_parent(end);
    frame->between_points[0] = parms.point1;
    frame->between_points[1] = parms.point2;
    frame->parms[0] = SCALAR_ask_double(parms.fraction) / POINT__percent;
    frame->percent_exp = frame->loaded_percent_exp = SCALAR_ask_exp(parms.fraction);
    frame->method = in_dialog_only(frame, UI_POINT_BETWEEN_PT);
    POINT_create_between_pt(frame, parms.fraction);
}

// ---- On a curve ----
static UI_POINT_base_method_t ask_method_on_curve(double parameter) {
    const auto is_at = [parameter](double place) { return std::abs(parameter - place) <= POINT__tiny; };
    if (is_at(0) || is_at(1)) return UI_POINT_END_PT;
    return is_at(0.5) ? UI_POINT_CONTROL_PT : UI_POINT_ON_CURVE_PT;
}

static UI_POINT_base_method_t ask_method(const UI_POINT_frame_s* frame, const POINT_on_curve_parms& parms) {
    const tag_t curve = frame->picked_object;
    // A formula that happens to give an end or the middle was still typed as a place on the curve.
    const bool was_typed = parms.location != POINT_by_parameter && SCALAR_ask_exp(parms.scalar);
    if (SC_is_section(curve) || was_typed || SO_is_out_of_date(frame->point_tag)) return UI_POINT_ON_CURVE_PT;
    const UI_POINT_base_method_t method = ask_method_on_curve(frame->parms[0]);
    const bool is_round_edge = Geometry::Factory::IsEdge(curve) && PX_curve_ask_type(curve) == Zelt::a_circle;
    return method == UI_POINT_CONTROL_PT && is_round_edge ? UI_POINT_ON_CURVE_PT : method;
}

// The field knows no plain parameters. Answers an expression for the percentage, which follows the former one.
static tag_t convert_expression(const UI_POINT_frame_s* frame, tag_t former, double percentage) {
    const std::string name = OM_ask_user_name(former);
    const double value = SCALAR_ask_value_of_exp(former),
                 factor = std::abs(value) <= POINT__tiny ? 0 : percentage / value;
    const tag_t made = POINT__new_expression(frame, UString::format("%s * %.15g", name.c_str(), factor).to_locale());
    mtMessage(
        "",
        {UI_POINT__localize("PtOnCurveConversionMsg",
                            "This point was created in an earlier release of Orvane, or in an application that does "
                            "not support % parameter."),
         nat110("If you edit the point, then the point on curve location will be changed from curve parameter to % "
                "parameter."),
         UString::format(nat110("A new expression %s will be created that references the original expression %s."),
                         OM_ask_user_name(made).c_str(), name.c_str())
             .to_locale(),
         UString::format(nat110("If you do not edit the point you can still change the original point location by "
                                "editing expression %s."),
                         name.c_str())
             .to_locale(),
         "",
         nat110("If you do not want to edit the point and convert the location to % parameter then cancel the point "
                "dialog.")});
    return made;
}

static tag_t convert_scalar(UI_POINT_frame_s* frame, double percentage) {
    if (!frame->parm_exp) return POINT__constant(frame, percentage);
    frame->parm_exp = convert_expression(frame, frame->parm_exp, percentage);
    if (!frame->in_point_block && !frame->in_dialog) frame->loaded_parm_exp = frame->parm_exp;
    return POINT__scalar_of(frame, frame->parm_exp);
}

static void load(UI_POINT_frame_s* frame, const POINT_on_curve_parms& parms) {
    take_first(frame, SC_ask_as_picked(parms.curve));
    frame->parms[0] = parms.GetAlternateScalarValue(POINT_by_parameter);
    frame->parm_reversed = parms.reverse;
    frame->curve_ref_point = parms.reference;
    frame->parm_mode = parms.location == POINT_by_arc_length          ? UI_POINT_ARC_LENGTH
                       : parms.location == POINT_by_percent_of_length ? UI_POINT_PERCENT_OF_LENGTH
                                                                      : UI_POINT_PERCENT_OF_PARM;
    frame->method = ask_method(frame, parms);
    if (frame->method == UI_POINT_ON_CURVE_PT) frame->parm_exp = frame->loaded_parm_exp = SCALAR_ask_exp(parms.scalar);
    check_section(frame->picked_object);
    if (parms.reverse || !parms.CountsAsNow()) {  // what is made anew counts from the start
        frame->parm_reversed = false;
        frame->curve_ref_point = frame->parm_exp = frame->loaded_parm_exp = NULL_TAG;
        return POINT_on_curve(frame);
    }
    POINT_create_on_curve(frame,
                          parms.location == POINT_by_parameter
                              ? convert_scalar(frame, parms.GetAlternateScalarValue(POINT_by_percent_of_parameter))
                              : parms.scalar);
}

// ---- On a face, an arc or a spline ----
static void take_face_parameters(UI_POINT_frame_s* frame, tag_t u, tag_t v) {
    frame->u_exp = frame->loaded_u_exp = SCALAR_ask_exp(u);
    frame->v_exp = frame->loaded_v_exp = SCALAR_ask_exp(v);
    frame->parms[0] = SCALAR_ask_double(u);
    frame->parms[1] = SCALAR_ask_double(v);
    frame->method = UI_POINT_ON_SURFACE_PT;
}

static void load(UI_POINT_frame_s* frame, const POINT_on_surface_parms& parms) {
    take_first(frame, parms.face);
    take_face_parameters(frame, parms.u, parms.v);
    const auto [u, v] = parms.ask_present_shares();
    if (u == frame->parms[0] && v == frame->parms[1]) return POINT_create_on_surface(frame, parms.u, parms.v);
    frame->parms[0] = u;  // as they are shown: the face has been cut since, or has grown
    frame->parms[1] = v;
    POINT_create_on_surface(frame, POINT__constant(frame, u), POINT__constant(frame, v));
}

// The scalar is in radians; the expression, in degrees, stands behind its conversion.
static void take_angle(UI_POINT_frame_s* frame, tag_t scalar) {
    constexpr int no_angle = 690017;
    if (!scalar) ERROR_raise(no_angle, POINT__edit_source, __LINE__, "Error loading angle data for edit");
    const tag_t degrees = SCALAR_ask_source(scalar),
                expression = degrees == scalar ? NULL_TAG : SCALAR_ask_exp(degrees);
    frame->angle = SCALAR_ask_double(scalar) / POINT__degree;
    frame->parm_text = POINT__format(frame->angle);
    frame->angle_exp = frame->loaded_angle_exp =
        expression ? expression : POINT__new_expression(frame, frame->parm_text);
    frame->method = in_dialog_only(frame, UI_POINT_ANGLE_PT);
}

static void load(UI_POINT_frame_s* frame, const POINT_on_arc_at_angle_parms& parms) {
    take_first(frame, parms.arc);
    frame->picked_object2 = parms.xform;
    take_angle(frame, parms.angle);
    POINT_create_at_angle(frame);
}

static void load(UI_POINT_frame_s* frame, const POINT_center_of_conic_parms& parms) {
    take_first(frame, parms.conic);
    frame->method = UI_POINT_CENTER_PT;
    POINT_create_center_pt(frame);
}

static void load(UI_POINT_frame_s* frame, const POINT_quadrant_point_parms& parms) {
    take_first(frame, parms.curve);
    frame->method = UI_POINT_QUADRANT_PT;
    POINT_create_quad_pt(frame, parms.ask_present_index());
}

static void load(UI_POINT_frame_s* frame, const SplinePoleParms& parms) {
    take_first(frame, parms.spline);
    frame->method = UI_POINT_SPLINE_POLE_PT;
    POINT_CreateSplinePole(frame, parms.index);
}

static void load(UI_POINT_frame_s* frame, const SplineDefiningPointParms& parms) {
    take_first(frame, parms.spline);
    frame->method = UI_POINT_SPLINE_DEFPT_PT;
    POINT_CreateSplineDefiningPoint(frame, parms.index);
}

// ---- Intersections ----
static void take_both(UI_POINT_frame_s* frame, tag_t first, tag_t curve) {
    POINT__check_parent(curve);
    take_first(frame, SC_ask_as_picked(first));
    frame->second_object = frame->picked_object2 = SC_ask_as_picked(curve);
    const bool has_rules = SC_count_rules(frame->picked_object) > 1 || SC_count_rules(frame->picked_object2) > 1;
    frame->method = has_rules ? in_dialog_only(frame, UI_POINT_INTERSECT_PT) : UI_POINT_INTERSECT_PT;
    check_section(frame->picked_object);
    check_section(frame->picked_object2);
}

// The point keeps to its place where two meet, while its help point may have been left behind at the other one.
template <class Method> static tag_t ask_help_point(const UI_POINT_frame_s* frame, const Method& parms) {
    Method anew = parms;
    anew.side.reset();
    const Math::Point3 place = parms.compute();
    const bool leads_there = VEC3_mag(anew.compute() - place) <= POINT__tiny;
    if (!leads_there) return POINT__make_fixed(frame, place);
    return parms.help_point1 ? parms.help_point1 : parms.help_point2;
}

static void load(UI_POINT_frame_s* frame, const POINT_two_curves_parms& parms) {
    take_both(frame, parms.curve1, parms.curve2);
    const auto create = parms.extension ? POINT_create_curve_intersect_extension : POINT_create_curve_intersect;
    const POINT_auxiliary help(frame, ask_help_point(frame, parms));
    create(frame, help.tag);
}

static void load(UI_POINT_frame_s* frame, const POINT_surface_curve_parms& parms) {
    take_both(frame, parms.face, parms.curve);
    if (!UI_POINT__IsFirstSIIntersectSelectionValid(parms.face))
        ERROR_raise(UI_POINT__invalid_collector, POINT__edit_source, __LINE__);
    const POINT_auxiliary help(frame, ask_help_point(frame, parms));
    POINT_create_surface_intersect(frame, help.tag);
}

// ---- Any of them ----
template <class... Methods> static void load_any_of(UI_POINT_frame_s* frame, tag_t point) {
    const auto load_if = [frame](const auto& parms) {
        if (parms) load(frame, *parms);
    };
    (load_if(SO_ask_parms<Methods>(point)), ...);
}

void POINT__load_method(UI_POINT_frame_s* frame, tag_t point, int type) {
    if (type == POINT_OTHER && !frame->in_point_block) frame->method = UI_POINT_INFERRED_PT;
    if (type == POINT_OTHER && frame->in_point_block && !SO_is_so(point)) frame->method = UI_POINT_FIXED_PT;
    load_any_of<POINT_three_scalars_parms, POINT_csys_3_scalars_parms, PointExpPointParms, POINT_between_points_parms,
                POINT_on_curve_parms, POINT_on_surface_parms, POINT_on_arc_at_angle_parms, POINT_center_of_conic_parms,
                POINT_quadrant_point_parms, SplinePoleParms, SplineDefiningPointParms, POINT_two_curves_parms,
                POINT_surface_curve_parms>(frame, point);
}

void POINT__load_by_handler(UI_POINT_frame_s* frame, tag_t point) {
    Geometry::IPointHandler& handler = *GeomFunctionsFactory::GetPointHandlerForTag(point);
    std::vector<tag_t> parents = handler.GetParents(point), scalars = handler.GetScalars(point);
    parents.resize(2);
    scalars.resize(2);
    const int type = handler.GetType(point);
    if (type == POINT_SURFACE_CURVE && GeomFunctionsFactory::GetFaceHandlerForTag(parents[1]))
        std::swap(parents[0], parents[1]);
    frame->picked_object = parents[0];
    frame->picked_type = RM_ask_entity_type(parents[0]);
    frame->picked_object2 = parents[1];
    switch (type) {
        case POINT_ON_SURFACE:
            take_face_parameters(frame, scalars[0], scalars[1]);
            break;
        case POINT_AT_ANGLE:
            take_angle(frame, scalars[0]);
            break;
        case POINT_CENTER:
            frame->method = UI_POINT_CENTER_PT;
            break;
        case POINT_TWO_CURVES:
        case POINT_SURFACE_CURVE:
            frame->method = UI_POINT_INTERSECT_PT;
            break;
        case POINT_ON_CURVE:
            frame->parm_exp = frame->loaded_parm_exp = SCALAR_ask_exp(scalars[0]);
            frame->method = ask_method_on_curve(frame->parms[0] = SCALAR_ask_double(scalars[0]));
            break;
        case POINT_OTHER:
            if (!parents[1]) return;
            frame->method = UI_POINT_PROJECT_PT;
            break;
        case POINT_OFFSET:
            frame->offset_method = UI_POINT_CURVE_OFFSET;
            if (auto* of_edge = GeomFunctionsFactory::GetEdgeHandlerForTag(parents[0]))
                return of_edge->LoadOffset(frame, parents[0]);
            return POINT__load_offset_data(frame);
        default:
            return;
    }
    int status = 0;
    handler.MakePoint(type == POINT_AT_ANGLE ? UI_POINT_ANGLE_PT : frame->method, frame, parents[0], parents[1],
                      &status);
}
