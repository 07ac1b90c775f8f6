// Reading back how a point was made.
#include <cmath>

#include "sheetwork/dwg.h"
#include "spacework/dirr.h"
#include "spacework/geom_functions.h"
#include "spacework/offset_methods.h"
#include "spacework/point_methods.h"
#include "spacework/scalar_methods.h"
#include "src/point/create.h"
#include "tracer/evc.h"
#include "viewkit/view.h"

using namespace QDS;
using Math::Point3;

// Finds out from a point's stored parameters which method made it, and puts its offset back into
// the frame's fields. Each method has its own parameter type, and is_by asks whether an object
// carries it. POINT_get_point_type and POINT_get_offset_type classify in this way, and
// POINT__load_offset_data then copies numbers, expressions and directions into the frame. It
// compares the kind of offset with frame->offset_method, so that has to be set beforehand.
// POINT_set_distance_along_curve goes the other way and measures a distance from two positions.
template <class Method> static bool is_by(tag_t object) { return SO_ask_parms<Method>(object).has_value(); }

int POINT_get_point_type(tag_t point) {
    POINT__trace("POINT_get_point_type\n");
    static constexpr std::pair<bool (*)(tag_t), POINT_type_e> types[] = {
        {is_by<POINT_on_curve_parms>, POINT_ON_CURVE},
        {is_by<POINT_extract_parms>, POINT_EXTRACTED},
        {is_by<POINT_offset_parms>, POINT_OFFSET},
        {is_by<POINT_center_of_conic_parms>, POINT_CENTER},
        {is_by<POINT_two_curves_parms>, POINT_TWO_CURVES},
        {is_by<POINT_surface_curve_parms>, POINT_SURFACE_CURVE},
        {is_by<POINT_three_scalars_parms>, POINT_THREE_SCALARS},
        {is_by<POINT_on_arc_at_angle_parms>, POINT_AT_ANGLE},
        {is_by<POINT_along_curve_parms>, POINT_ALONG_CURVE},
        {is_by<POINT_on_surface_parms>, POINT_ON_SURFACE},
        {is_by<POINT_between_points_parms>, POINT_BETWEEN},
        {is_by<POINT_csys_3_scalars_parms>, POINT_IN_CSYS},
        {is_by<PointExpPointParms>, POINT_BY_EXPRESSION},
        {is_by<POINT_quadrant_point_parms>, POINT_QUADRANT},
        {is_by<SplinePoleParms>, POINT_SPLINE_POLE},
        {is_by<SplineDefiningPointParms>, POINT_SPLINE_DEFINING_POINT}};
    // An object that is not smart is answered before handlers or parameters are asked. After that
    // a handler's answer takes precedence over the table, whose first match counts.
    if (!SO_is_so(point)) return POINT_OTHER;
    if (const auto* handler = Geometry::GeomFunctionsFactory::GetPointHandlerForTag(point))
        return handler->GetType(point);
    for (const auto& [fits, type] : types)
        if (fits(point)) return type;
    return POINT_OTHER;
}

// ---- Offsets ----
static tag_t offset_of(const POINT_offset_parms& point) {  // as it was typed, before any transform
    // A transformed offset wraps the original one. Taking the inner offset gives the numbers that
    // the fields showed, and without a wrapper the offset is its own source.
    const auto extract = SO_ask_parms<OFFSET_extract_parms>(point.offset);
    return extract ? extract->offset : point.offset;
}

UI_POINT_offset_method_t POINT_get_offset_type(tag_t point) {
    POINT__trace("POINT_get_point_type\n");
    ERROR_check(SO_is_so(point), POINT__source, "SO_is_so( point_tag )");
    // A distance along a curve is stored in the point itself and not in an offset object, so it
    // has to be recognized before the offset is looked up.
    if (is_by<POINT_along_curve_parms>(point)) return UI_POINT_CURVE_OFFSET;
    const auto parms = SO_ask_parms<POINT_offset_parms>(point);
    const tag_t offset = parms ? offset_of(*parms) : NULL_TAG;
    if (is_by<OFFSET_three_scalars_parms>(offset)) return UI_POINT_RECTANGULAR_OFFSET;
    if (is_by<OFFSET_cylindrical_parms>(offset)) return UI_POINT_CYLINDRICAL_OFFSET;
    if (is_by<OFFSET_spherical_parms>(offset)) return UI_POINT_SPHERICAL_OFFSET;
    return is_by<OFFSET_dir_dist_parms>(offset) ? UI_POINT_VECTOR_OFFSET : UI_POINT_NO_OFFSET;
}

void POINT_get_distance_along_curve(tag_t point, tag_t* base, tag_t* scalar, int* option, bool* reverse, tag_t* curve,
                                    double* value) {
    POINT__trace("POINT_get_distance_along_curve\n");
    const auto parms = SO_ask_parms<POINT_along_curve_parms>(point);
    // Either all the results are written or none. After a failed check the caller's variables keep
    // their values.
    if (!ERROR_check(SO_is_so(point), POINT__source, "SO_is_so( point_tag )") ||
        !ERROR_check(parms.has_value(), POINT__source, "OM_is_subclass(point_class_id, POINT_along_curve_parms_c)"))
        return;
    *base = parms->point;
    *scalar = parms->t;
    *option = parms->option;
    *reverse = parms->flip;
    *curve = parms->curve;
    *value = SCALAR_ask_double(parms->t);
}

// Answers whether an expression drives the number that was typed.
static bool load_expression(UI_POINT_offset_field_s& field, tag_t scalar) {
    // The expression is sought at the source of the scalar, since the scalar at hand may be
    // derived from it. Without an expression the field keeps what it had.
    const tag_t expression = SCALAR_ask_exp(SCALAR_ask_source(scalar));
    if (expression) field.exp = field.loaded_exp = expression;
    return expression;
}

static void load_fields(UI_POINT_frame_s* frame, UI_POINT_offset_field_t first, const std::array<tag_t, 3>& scalars) {
    for (int i = 0; i < 3; ++i) {
        UI_POINT_offset_field_s& field = frame->offset_fields[first + i];
        const bool keeps_text = first == UI_POINT_RECTANGULAR_FIELDS && !frame->creator_flag_e;
        // load_expression stands first in the condition so that it runs for all three fields. The
        // text is left alone only for a rectangular field that has an expression while
        // creator_flag_e is off; in the other cases it is formatted from the source number.
        if (!load_expression(field, scalars[i]) || !keeps_text)
            field.text = POINT__format(frame, SCALAR_ask_double(SCALAR_ask_source(scalars[i])), field.measure);
    }
}

template <class... Methods> static bool is_flipped_by_any(tag_t direction) {
    // A method that did not make this direction contributes the flip of its default parameters.
    // The result is true as soon as one of the listed methods reports a flip.
    return (SO_ask_parms<Methods>(direction).value_or(Methods{}).flip || ...);
}
static bool is_reversed(tag_t direction) {
    return is_flipped_by_any<DIRR_two_loc_parms, DIRR_line_parms, DIRR_axis_of_conic_parms, DIRR_on_curve_parms,
                             DIRR_on_curve_at_point_parms, DIRR_plane_parms, DIRR_axis_of_surface_parms,
                             DIRR_on_surf_parms, DIRR_nor_to_surf_pt_parms, DirrNorToSurfCollectorPtParms,
                             DIRR_one_dir_parms, DirrExpVectorParms>(direction);
}

static void load_along_curve(UI_POINT_frame_s* frame, const POINT_along_curve_parms& along) {
    frame->curve_offset_kind = along.option ? UI_POINT_OFFSET_BY_PERCENT : UI_POINT_OFFSET_BY_LENGTH;
    // The expression is taken over only while the stored number still counts. Otherwise the
    // present way is used as a plain value, which load_offset_along_curve turns into a constant.
    if (along.CountsAsNow())
        load_expression(frame->offset_fields[along.option ? UI_POINT_PERCENT_FIELD : UI_POINT_ARC_LENGTH_FIELD],
                        along.t);
    if (along.option)
        frame->curve_percent = 100 * along.ask_present_way();
    else
        frame->curve_distance = along.ask_present_way();
    frame->offset_guide = along.curve;
    frame->offset_reverse = along.flip;
}

void POINT__load_offset_data(UI_POINT_frame_s* frame) {
    if (const auto along = SO_ask_parms<POINT_along_curve_parms>(frame->point_tag))
        return load_along_curve(frame, *along);
    const auto point = SO_ask_parms<POINT_offset_parms>(frame->point_tag);
    if (!point) return;
    // Base and current point are set before the kinds are compared, so they are known even if the
    // frame is set to another kind of offset and no field is loaded.
    frame->offset_base = point->point;
    frame->pt_tag = frame->point_tag;
    if (frame->offset_method != POINT_get_offset_type(frame->point_tag)) return;

    const tag_t offset = offset_of(*point);
    if (const auto by = SO_ask_parms<OFFSET_three_scalars_parms>(offset))
        load_fields(frame, UI_POINT_RECTANGULAR_FIELDS, std::to_array(by->scalars));
    if (const auto by = SO_ask_parms<OFFSET_cylindrical_parms>(offset))
        load_fields(frame, UI_POINT_CYLINDRICAL_FIELDS, {by->radius, by->angle, by->zdelta});
    if (const auto by = SO_ask_parms<OFFSET_spherical_parms>(offset))
        load_fields(frame, UI_POINT_SPHERICAL_FIELDS, {by->radius, by->angle1, by->angle2});
    if (const auto by = SO_ask_parms<OFFSET_dir_dist_parms>(offset)) {
        // Only the expression is taken here; load_offset reads the number itself into
        // vector_distance.
        load_expression(frame->offset_fields[UI_POINT_DISTANCE_FIELD], by->distance);
        frame->offset_guide = by->direction;
        frame->offset_reverse = is_reversed(by->direction);
    }
}

// ---- How far along a curve ----
// A member view gives no depth: there the place counts that looks nearest.
static double parameter_near(const UI_POINT_frame_s* frame, tag_t curve, const Point3& in_work_part) {
    // The coordinates come in the space of the work part while the curve is searched in that of
    // the displayed part, so they are transformed before either search.
    const Point3 place = CONTEXT_ask_transform(CONTEXT_work_space, CONTEXT_displayed_space)(in_work_part);
    double parameter = em17a(curve, place).value_or(0);
    if (DWG_ask_current_drawing() && VIEW_is_drafting_member(frame->map_view)) {
        POINT__trace("POINT__ask_z_adjusted_pt_closest_to_curve\n");
        EVC_ask_parm_of_closest_point_in_view(curve, DSS_VIEW_ask_3x3(frame->map_view), place, &parameter);
    }
    return parameter;
}

void POINT_set_distance_along_curve(UI_POINT_frame_s* frame, tag_t curve) {
    POINT__trace("POINT_set_distance_along_curve called, curve= %u\n", curve);
    ERROR_check(frame->pt_tag || frame->editing, POINT__source, "pF->pt_tag != NULL_TAG");
    if (!ERROR_check(frame->point_tag, POINT__source, "pF->options.point_tag != NULL_TAG") ||
        !ERROR_check(curve, POINT__source, "curve_tag != NULL_TAG"))
        return;
    const double from = parameter_near(frame, curve, ES_ask_coordinates_of_point(frame->point_tag));
    // The sign is dropped because the two parameters may lie in either order along the curve. With
    // 50 between them on a curve of length 200, curve_percent becomes 25; a curve without length
    // gives 0 instead of a division by zero.
    const double way = std::abs(ev_crv_length(curve, from, parameter_near(frame, curve, frame->point)));
    const double whole = ev_crv_length(curve);
    // The way was measured in the displayed space, and curve_distance receives it converted to the
    // work space. The percentage is a ratio of two displayed lengths and needs no conversion.
    CONTEXT_adjust_length(CONTEXT_displayed_space, way, CONTEXT_work_space, frame->curve_distance);
    frame->curve_percent = whole > 0 ? 100 * way / whole : 0;
}
