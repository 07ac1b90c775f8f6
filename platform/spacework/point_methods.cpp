// The methods that need no curve or face; point_methods_on_geometry.cpp has the others.
#include "spacework/point_methods.h"

#include "modelstore/exp.h"
#include "numerix/to_zelt.h"
#include "spacework/csystem.h"
#include "spacework/scalar_methods.h"

using namespace QDS;
using Math::Point3;

static const SO_method<POINT_three_scalars_parms> by_scalars{"POINT_three_scalars_parms"};
static const SO_method<POINT_csys_3_scalars_parms> in_csys{"POINT_csys_3_scalars_parms"};
static const SO_method<PointExpPointParms> by_expression{"PointExpPointParms"};
static const SO_method<POINT_extract_parms> extracted{"POINT_extract_parms"};
static const SO_method<POINT_offset_parms> by_offset{"POINT_offset_parms"};
static const SO_method<POINT_between_points_parms> between{"POINT_between_points_parms"};
static const SO_method<POINT_route_port_parms> at_port{"POINT_route_port_parms"};

static Point3 point_of(const tag_t (&scalars)[3]) {
    return {SCALAR_ask_double(scalars[0]), SCALAR_ask_double(scalars[1]), SCALAR_ask_double(scalars[2])};
}
static Zelt::Frame frame_of(tag_t object) { return SO_checked(Zelt::form(SO_ask_shape(object))).at; }

Point3 POINT_three_scalars_parms::compute() const { return point_of(scalars); }

Point3 POINT_csys_3_scalars_parms::compute() const { return v6062(csys)(point_of(scalars)); }

Point3 PointExpPointParms::compute() const {
    const auto* found = TAG_ask<EXP_generic>(expression);
    const auto* point = found ? std::get_if<Formula::Point>(&found->GetValue()) : nullptr;
    if (!point) SO_fail(found && found->GetType() == EXP_generic::Point ? SO_parent_out_of_date : SO_wrong_parent);
    const auto length = [&](int axis) { return SCALAR_in_units_of(found->GetPart()->tag(), point->xyz[axis]); };
    return {length(0), length(1), length(2)};
}

Point3 POINT_extract_parms::compute() const {
    const Point3 place = PART_ask_shown<CSYSTEM>(point) ? v6062(point).origin : ES_ask_coordinates_of_point(point);
    return xform ? XFORM_ask_value(xform)(place) : place;
}

Point3 POINT_offset_parms::compute() const { return ES_ask_coordinates_of_point(point) + OFFSET_ask_vector(offset); }

Point3 POINT_between_points_parms::compute() const {
    const Point3 first = ES_ask_coordinates_of_point(point1);
    return first + SCALAR_ask_double(fraction) * (ES_ask_coordinates_of_point(point2) - first);
}

Point3 POINT_route_port_parms::compute() const {
    const Zelt::Frame at = frame_of(port);
    return Math::to_point(at.origin + SCALAR_ask_double(distance) * at.z);
}
