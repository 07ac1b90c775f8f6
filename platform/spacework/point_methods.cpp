#include "spacework/point_methods.h"

using QDS::Math::Point3;

static const SO_method<POINT_between_points_parms> between{"POINT_between_points_parms"};
Point3 POINT_between_points_parms::compute() const {
    const Point3 first = ES_ask_coordinates_of_point(point1);
    return first + SCALAR_ask_double(fraction) * (ES_ask_coordinates_of_point(point2) - first);
}
