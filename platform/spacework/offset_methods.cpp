#include "spacework/offset_methods.h"

#include <cmath>

using QDS::Math::Vector3;

static const SO_method<OFFSET_three_scalars_parms> rectangular{"OFFSET_three_scalars_parms"};
static const SO_method<OFFSET_cylindrical_parms> cylindrical{"OFFSET_cylindrical_parms"};
static const SO_method<OFFSET_spherical_parms> spherical{"OFFSET_spherical_parms"};
static const SO_method<OFFSET_dir_dist_parms> along_direction{"OFFSET_dir_dist_parms"};
static const SO_method<OFFSET_extract_parms> transformed{"OFFSET_extract_parms"};

static Vector3 polar(double radius, double angle, double z) {
    return {radius * std::cos(angle), radius * std::sin(angle), z};
}

Vector3 OFFSET_three_scalars_parms::compute() const {
    return {SCALAR_ask_double(scalars[0]), SCALAR_ask_double(scalars[1]), SCALAR_ask_double(scalars[2])};
}
Vector3 OFFSET_cylindrical_parms::compute() const {
    return polar(SCALAR_ask_double(radius), SCALAR_ask_double(angle), SCALAR_ask_double(zdelta));
}
Vector3 OFFSET_spherical_parms::compute() const {
    const double elevation = SCALAR_ask_double(angle2);
    return SCALAR_ask_double(radius) * polar(std::cos(elevation), SCALAR_ask_double(angle1), std::sin(elevation));
}
Vector3 OFFSET_dir_dist_parms::compute() const {
    return SCALAR_ask_double(distance) * DIRR_ask_value(direction).vector;
}
Vector3 OFFSET_extract_parms::compute() const {
    const QDS::Math::Transform transform = XFORM_ask_value(xform);
    return transform.scale * transform(OFFSET_ask_vector(offset));
}
