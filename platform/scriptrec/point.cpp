#include "scriptrec/point.h"

#include "scriptrec/smart_creator.h"
#include "scriptrec/xforms.h"
#include "spacework/point_methods.h"
#include "viewkit/view.h"

using QDS::Math::Point3, QDS::Math::Vector3;
using Option = SO_update_option_t;

tag_t POINT_extract_view(tag_t part, tag_t view, Option option, tag_t point) {
    if (!point || !VIEW_is_drafting_member(view) || POINT_GetView(point) == view) return point;
    tag_t xform, copy;
    if (const int error = OrvaneOpen::XformCollection.CreateViewTransform(part, view, option, &xform)) SO_fail(error);
    const int error = SO_create(part, POINT_extract_parms{point, xform, view}, option, &copy);
    SO_delete_if_unused(xform);
    if (error) SO_fail(error);
    return copy;
}

namespace OrvaneOpen {

static Vector3 direction_of(tag_t view) { return view ? DSS_VIEW_ask_3x3(view).z : Vector3(); }

static int create_at_port(tag_t part, Option option, tag_t port, tag_t distance, tag_t* made) {
    return SO_create(part, POINT_route_port_parms{port, distance}, option, made);
}
static int create_reversed(tag_t part, tag_t curve, tag_t parameter, Option option, bool reversed, tag_t* made) {
    return SO_create(part, POINT_on_curve_parms{curve, parameter, POINT_by_parameter, reversed}, option, made);
}
static int create_by_location(tag_t part, tag_t curve, tag_t scalar, int location, tag_t reference, Option option,
                              tag_t* made) {
    *made = NULL_TAG;
    if (location < POINT_by_parameter || location > POINT_by_percent_of_length) return SO_degenerate;
    const POINT_on_curve_parms method{curve, scalar, static_cast<POINT_location_e>(location), false, reference};
    return SO_create(part, method, option, made);
}
static int create_centre_in_view(tag_t part, tag_t curve, tag_t view, tag_t* made) {
    return SO_create(part, POINT_center_of_conic_parms{curve, direction_of(view)}, SO_after_modeling, made);
}

static int create_extended(tag_t part, tag_t first, tag_t second, tag_t help1, tag_t help2, Option option,
                           tag_t* made) {
    return SO_create(part, POINT_two_curves_parms{first, second, help1, help2, true}, option, made);
}
static int create_in_view(tag_t part, tag_t view, tag_t first, tag_t second, Point3 near, Option option, tag_t* made) {
    tag_t help;
    *made = NULL_TAG;
    if (const int error = SO_create_fixed(part, near, &help)) return error;
    const POINT_two_curves_parms method{first, second, NULL_TAG, help, false, direction_of(view)};
    const int error = SO_create(part, method, option, made);
    SO_delete_if_unused(help);
    return error;
}
static int create_at_help(tag_t part, tag_t first, tag_t second, Point3 near, tag_t view, Option option, tag_t* made) {
    return create_in_view(part, view, first, second, near, option, made);
}

static int delete_point(tag_t, tag_t point) {
    if (!RM_is_entity(point)) return SO_parent_missing;
    OM_delete_object(TAG_ask_pointer_of_tag(point));
    return 0;
}
static int remove_parameters(tag_t, tag_t point) { return SmartObject.RemoveParameters(point); }

#define OPERATION(name, ...) \
    { "OrvaneOpen.PointCollection." #name, __VA_ARGS__ }
const PointCollectionClass PointCollection{
    OPERATION(CreateFixedPoint, [](tag_t part, Point3 at, tag_t* made) { return SO_create_fixed(part, at, made); }),
    OPERATION(CreatePointFromScalars, JAM_by_method<POINT_three_scalars_parms>::from<tag_t, tag_t, tag_t>),
    OPERATION(CreatePointFromExpression, JAM_by_method<PointExpPointParms>::from<tag_t>),
    OPERATION(CreatePointFromObject, JAM_by_method<POINT_extract_parms>::from<tag_t, tag_t>),
    OPERATION(CreatePointFromPoint, JAM_by_method<POINT_extract_parms>::from<tag_t, tag_t>),
    OPERATION(CreatePointFromOffset, JAM_by_method<POINT_offset_parms>::from<tag_t, tag_t>),
    OPERATION(CreatePointBetween, JAM_by_method<POINT_between_points_parms>::from<tag_t, tag_t, tag_t>),
    OPERATION(CreatePortPoint, create_at_port),
    OPERATION(CreatePointOnCurve, JAM_by_method<POINT_on_curve_parms>::from<tag_t, tag_t>),
    OPERATION(CreatePointOnCurveReversed, create_reversed),
    OPERATION(CreatePointOnCurveByLocation, create_by_location),
    OPERATION(CreatePointAlongCurve, JAM_by_method<POINT_along_curve_parms>::from<tag_t, tag_t, tag_t, bool, bool>),
    OPERATION(CreatePointOnFace, JAM_by_method<POINT_on_surface_parms>::from<tag_t, tag_t, tag_t>),
    OPERATION(CreatePointAtAngle, JAM_by_method<POINT_on_arc_at_angle_parms>::from<tag_t, tag_t, tag_t>),
    OPERATION(CreateCentrePoint, JAM_by_method<POINT_center_of_conic_parms>::from<tag_t>),
    OPERATION(CreateFaceCentre, JAM_by_method<POINT_center_of_conic_parms>::from<tag_t>),
    OPERATION(CreateCentreInView, create_centre_in_view),
    OPERATION(CreateQuadrantPoint, JAM_by_method<POINT_quadrant_point_parms>::from<tag_t, int>),
    OPERATION(CreateSplinePolePoint, JAM_by_method<SplinePoleParms>::from<tag_t, int>),
    OPERATION(CreateSplineDefiningPoint, JAM_by_method<SplineDefiningPointParms>::from<tag_t, int>),
    OPERATION(CreateCurveIntersection, JAM_by_method<POINT_two_curves_parms>::from<tag_t, tag_t, tag_t, tag_t>),
    OPERATION(CreateCurveIntersectionExtended, create_extended),
    OPERATION(CreateFaceCurveIntersection, JAM_by_method<POINT_surface_curve_parms>::from<tag_t, tag_t, tag_t, tag_t>),
    OPERATION(CreatePlaneCurveIntersection, JAM_by_method<POINT_surface_curve_parms>::from<tag_t, tag_t, tag_t, tag_t>),
    OPERATION(CreateCollectorCurveIntersection,
              JAM_by_method<POINT_surface_curve_parms>::from<tag_t, tag_t, tag_t, tag_t>),
    OPERATION(CreateIntersectionInView, create_in_view),
    OPERATION(CreateIntersectionAtHelpCoordinates, create_at_help),
    OPERATION(DeletePoint, delete_point),
    OPERATION(RemoveParameters, remove_parameters),
};
#undef OPERATION

static int set_coordinates(tag_t tag, Point3 place) {
    auto* point = TAG_ask<QDS::RM_entity>(tag);
    if (!point) return SO_parent_missing;
    return point->GetParms() ? 0 : SO_try([&] { SO_put(*point, place); });
}
static int take_place_on_face(tag_t point, tag_t other, bool in_u, bool in_v) {
    auto method = SO_ask_parms<POINT_on_surface_parms>(point);
    const auto others = SO_ask_parms<POINT_on_surface_parms>(other);
    if (!method || !others || !method->take_over(*others, in_u, in_v)) return SO_wrong_parent;
    tag_t definition;
    const int error = SO_create(PART_ask_part_of_object(point), *method, SO_ask_update_option(point), &definition);
    return error ? error : SO_redefine(point, definition);
}
const PointClass Point{{"OrvaneOpen.Point.SetCoordinates", set_coordinates},
                       {"OrvaneOpen.Point.TakePlaceOnFace", take_place_on_face}};

}  // namespace OrvaneOpen
