#include "spacework/xform_methods.h"

#include <cmath>
#include <string_view>

#include "numerix/angles.h"
#include "numerix/rotation.h"
#include "numerix/to_zelt.h"
#include "occtree/occ.h"
#include "spacework/csystem.h"
#include "zelt/curve_tools.h"
#include "zelt/snaps.h"

using namespace QDS;
using Math::Matrix3, Math::Point3, Math::Vector3, Math::Transform, Math::to_point, Math::to_vector;

static const SO_method<XFORM_three_points_parms> three_points{"XFORM_three_points_parms"};
static const SO_method<XformPQRParms> pqr{"XformPQRParms"};
static const SO_method<XFORM_two_dirs_parms> two_dirs{"XFORM_two_dirs_parms"};
static const SO_method<XFORM_point_xy_dirs_parms> point_xy{"XFORM_point_xy_dirs_parms"};
static const SO_method<XFORM_point_zx_dirs_parms> point_zx{"XFORM_point_zx_dirs_parms"};
static const SO_method<XFORM_point_zy_dirs_parms> point_zy{"XFORM_point_zy_dirs_parms"};
static const SO_method<XFORM_zaxis_xpoint_parms> zaxis_xpoint{"XFORM_zaxis_xpoint_parms"};
static const SO_method<XFORM_plane_axis_parms> plane_axis{"XFORM_plane_axis_parms"};
static const SO_method<XformPlaneAxisPointParms> plane_axis_point{"XformPlaneAxisPointParms"};
static const SO_method<XFORM_three_planes_parms> three_planes{"XFORM_three_planes_parms"};
static const SO_method<XFORM_pt_perp_curve_parms> perp_curve{"XFORM_pt_perp_curve_parms"};
static const SO_method<XFORM_from_object_parms> from_object{"XFORM_from_object_parms"};
static const SO_method<XFORM_from_absolute_parms> from_absolute{"XFORM_from_absolute_parms"};
static const SO_method<XFORM_dynamic_offset_parms> dynamic_offset{"XFORM_dynamic_offset_parms"};
static const SO_method<XFORM_offset_xform_parms> offset_xform{"XFORM_offset_xform_parms"};
static const SO_method<XformEulerTaitBryanAnglesParms> euler{"XformEulerTaitBryanAnglesParms"};
static const SO_method<XFORM_assy_ctxt_parms> assy_ctxt{"XFORM_assy_ctxt_parms"};
static const SO_method<XFORM_extract_parms> extract{"XFORM_extract_parms"};
static const SO_method<XFORM_placed_copy_parms> placed_copy{"XFORM_placed_copy_parms"};
static const SO_method<XFORM_generic_parms> generic{"XFORM_generic_parms"};

enum { x_axis, y_axis, z_axis, axis_count };
static constexpr double flat = 1e-7;  // what the kernel's points may lie off a line or a plane

Matrix3 XFORM_make_axes(int first_axis, const Vector3& first, int second_axis, const Vector3& second) {
    Matrix3 found;
    if (!MTX3_init(found, first, second)) SO_fail(SO_degenerate);
    Vector3 axes[axis_count];
    axes[first_axis] = found.x;
    axes[second_axis] = found.y;
    axes[axis_count - first_axis - second_axis] = second_axis == (first_axis + 1) % axis_count ? found.z : -found.z;
    return {axes[x_axis], axes[y_axis], axes[z_axis]};
}

DIRR_value_s XFORM_ask_line_of(tag_t direction) {
    if (RM_ask_entity_type(direction) == RM_direction) return DIRR_ask_value(direction);
    const Zelt::Form form = SO_checked(Zelt::form(SO_ask_shape(direction)));
    if (form.kind != Zelt::a_line) SO_fail(SO_wrong_parent);
    return {to_point(form.at.origin), to_vector(form.at.z)};
}

static Point3 foot_on(const DIRR_value_s& line, const Point3& point) {
    return line.origin + VEC3_dot(point - line.origin, line.vector) * line.vector;
}
static Point3 pierce(const PLANE_value_s& plane, const DIRR_value_s& line) {
    const double slope = VEC3_dot(line.vector, plane.normal);
    if (std::abs(slope) <= VEC3_length_tolerance) SO_fail(SO_no_intersection);
    return line.origin + VEC3_dot(plane.origin - line.origin, plane.normal) / slope * line.vector;
}
// Where nothing tells where X is, it follows the absolute X, or else Y.
static Matrix3 axes_about(const Vector3& z) {
    constexpr double nearly_along = 0.9;
    return XFORM_make_axes(z_axis, z, x_axis,
                           std::abs(z.x) < nearly_along * VEC3_mag(z) ? Vector3{1, 0, 0} : Vector3{0, 1, 0});
}

// ---- From points ----
Transform XFORM_three_points_parms::compute() const {
    return XformPQRParms{point0, point1, point2, 0, scale}.compute();
}

Transform XformPQRParms::compute() const {
    if (axis_order < 0 || axis_order >= 2 * axis_count) SO_fail(SO_degenerate);
    const int q_axis = axis_order / 2, among_others = axis_order % 2, r_axis = among_others + (among_others >= q_axis);
    const Point3 origin = ES_ask_coordinates_of_point(p);
    return {origin,
            XFORM_make_axes(q_axis, ES_ask_coordinates_of_point(q) - origin, r_axis,
                            ES_ask_coordinates_of_point(r) - origin),
            scale};
}

// ---- From directions ----
Transform XFORM_two_dirs_parms::compute() const {
    const DIRR_value_s x = XFORM_ask_line_of(direction0), y = XFORM_ask_line_of(direction1);
    const Matrix3 axes = XFORM_make_axes(x_axis, x.vector, y_axis, y.vector);
    return {pierce({y.origin, VEC3_cross(y.vector, axes.z)}, x), axes, scale};
}

Transform XFORM_zaxis_xpoint_parms::compute() const {
    const DIRR_value_s z = XFORM_ask_line_of(z_axis);
    const Point3 point = ES_ask_coordinates_of_point(x_point), origin = foot_on(z, point);
    return {origin, XFORM_make_axes(::z_axis, z.vector, x_axis, point - origin)};
}

// ---- From planes ----
Transform XFORM_plane_axis_parms::compute() const {
    const PLANE_value_s plane = DatumGetPlanarObjectData(plane0);
    const DIRR_value_s line = XFORM_ask_line_of(direction0);
    return {pierce(plane, line), XFORM_make_axes(x_axis, plane.normal, y_axis, line.vector), scale};
}

Transform XformPlaneAxisPointParms::compute() const {
    const PLANE_value_s on = PLANE_coincident_parms{plane, flip}.compute();
    return {pierce(on, {ES_ask_coordinates_of_point(point), on.normal}),
            XFORM_make_axes(z_axis, on.normal, axis_is_y ? y_axis : x_axis, XFORM_ask_line_of(axis).vector), scale};
}

Transform XFORM_three_planes_parms::compute() const {
    const PLANE_value_s x = DatumGetPlanarObjectData(plane0), y = DatumGetPlanarObjectData(plane1);
    const auto origin = PLANE_intersect(x, y, DatumGetPlanarObjectData(plane2));
    if (!origin) SO_fail(SO_no_intersection);
    return {*origin, XFORM_make_axes(x_axis, x.normal, y_axis, y.normal), scale};
}

// ---- From one object ----
// Where the way from the help point to the place leads on the curve. An arc is followed all round: else the way would
// end at a gap before the foot.
static Zelt::Vec3 find_near(const Zelt::Shape& curve, const Zelt::Vec3& place, const Zelt::Vec3& help) {
    const Zelt::Ruler way{help, place};
    const Zelt::Shape to = SO_checked(Zelt::point(place));
    if (const auto whole = Zelt::extended(curve)) {
        const Zelt::Vec3 near = SO_checked(Zelt::distance(*whole, to, Zelt::nearest_here, &way)).a;
        if (length(SO_checked(Zelt::project(curve, near)).point - near) <= flat) return near;
    }
    return SO_checked(Zelt::distance(curve, to, Zelt::nearest_here, &way)).a;
}

// A line goes on beyond its ends.
static DIRR_value_s find_foot(const Zelt::Shape& curve, const Point3& point, const Point3& help) {
    const Zelt::Form form = SO_checked(Zelt::form(curve));
    if (!Zelt::is_curve(form.kind)) SO_fail(SO_wrong_parent);
    Zelt::Vec3 near = to_zelt(point);
    if (form.kind != Zelt::a_line) near = find_near(curve, near, to_zelt(help));
    const Zelt::Spot spot = SO_checked(Zelt::project(curve, near));
    DIRR_value_s tangent{to_point(spot.point), to_vector(spot.along_u)};
    if (!VEC3_unitize(tangent.vector)) SO_fail(SO_degenerate);
    if (form.kind == Zelt::a_line) tangent.origin = foot_on(tangent, point);
    return tangent;
}

namespace {
struct Course {  // of a curve, as seen from its middle
    Point3 centre;
    std::vector<Vector3> spokes;
    Vector3 normal;  // from which it is seen to turn left; zero for a straight one
};
}  // namespace
static Course ask_course(const Zelt::Shape& curve, const Zelt::Form& form) {
    constexpr int pieces = 32;
    Course course{to_point(SO_checked(Zelt::mass(curve)).axes.origin), {}, {}};
    for (int i = 0; i <= pieces; ++i)
        course.spokes.push_back(
            to_point(SO_checked(Zelt::evaluate(curve, std::lerp(form.u0, form.u1, 1.0 * i / pieces))).point) -
            course.centre);
    for (int i = 0; i < pieces; ++i)
        if (const Vector3 swept = VEC3_cross(course.spokes[i], course.spokes[i + 1]);
            VEC3_mag(swept) > VEC3_mag(course.normal))
            course.normal = swept;
    if (!VEC3_unitize(course.normal, flat)) course.normal = {};
    return course;
}

// X turns with the curve, or it would change sides on the way round a circle.
static Matrix3 axes_along(const Zelt::Shape& curve, const Vector3& z, double turn) {
    const Zelt::Form form = SO_checked(Zelt::form(curve));
    const bool is_straight = form.kind == Zelt::a_line || form.endless;
    const Vector3 aside = is_straight ? Vector3() : VEC3_cross(ask_course(curve, form).normal, z);
    const Matrix3 axes = VEC3_mag(aside) > flat ? XFORM_make_axes(z_axis, z, x_axis, aside) : axes_about(z);
    return XFORM_make_axes(z_axis, axes.z, x_axis, MTX3_rot_about_axis(axes.z, turn) * axes.x);
}

Transform XFORM_pt_perp_curve_parms::compute() const {
    const Point3 at = ES_ask_coordinates_of_point(point);
    const Zelt::Shape shape = POINT_ask_path(curve, into_wall);
    const DIRR_value_s z = find_foot(shape, at, help_point ? ES_ask_coordinates_of_point(help_point) : at);
    const Vector3 x = at - foot_on(z, at);
    if (VEC3_mag(x) > flat) return {z.origin, XFORM_make_axes(z_axis, z.vector, x_axis, x)};
    return {z.origin, turn ? axes_along(shape, z.vector, *turn) : axes_about(z.vector)};
}

XFORM_pt_perp_curve_parms XFORM_across_curve(tag_t point, tag_t help_point, tag_t curve) {
    XFORM_pt_perp_curve_parms parms{point, help_point, curve, {}, POINT_leads_into_wall(curve)};
    (void)SO_try([&] {  // whoever makes it hears of what is wrong
        const Matrix3 axes = parms.compute().axes, along = axes_along(SO_ask_shape(curve), axes.z, 0);
        parms.turn = std::atan2(VEC3_dot(axes.x, along.y), VEC3_dot(axes.x, along.x));
    });
    return parms;
}

// Z is the side from which it is seen to turn left.
static Transform ask_place_of_flat_curve(const Zelt::Shape& curve, const Zelt::Form& form) {
    const Course course = ask_course(curve, form);
    if (course.normal == Vector3()) SO_fail(SO_degenerate);
    for (const Vector3& spoke : course.spokes)
        if (std::abs(VEC3_dot(spoke, course.normal)) > flat * (1 + VEC3_mag(spoke))) SO_fail(SO_degenerate);
    return {course.centre, axes_about(course.normal)};
}

Transform XFORM_from_object_parms::compute() const {
    if (PART_ask_shown<CSYSTEM>(object)) return v6062(object);
    const Zelt::Shape shape = POINT_ask_path(object, into_wall, count);
    const Zelt::Form form = SO_checked(Zelt::form(shape));
    switch (form.kind) {
        case Zelt::a_plane: {
            const PLANE_value_s plane = DatumGetPlanarObjectData(object);
            if (!turn) return {plane.origin, axes_about(plane.normal)};
            const Vector3 x = MTX3_rot_about_axis(plane.normal, *turn) * to_vector(form.at.x);
            return {plane.origin, XFORM_make_axes(z_axis, plane.normal, x_axis, x)};
        }
        case Zelt::a_circle:
        case Zelt::an_ellipse:
        case Zelt::a_parabola:
        case Zelt::a_hyperbola:
            return {to_point(form.at.origin),
                    XFORM_make_axes(z_axis, to_vector(form.at.z), x_axis, to_vector(form.at.x))};
        default:
            if (!Zelt::is_curve(form.kind) || form.endless) SO_fail(SO_wrong_parent);
            return ask_place_of_flat_curve(shape, form);
    }
}

XFORM_from_object_parms XFORM_at_object(tag_t object) {
    XFORM_from_object_parms parms{object, {}, POINT_leads_into_wall(object)};
    if (parms.into_wall) parms.count = POINT_ask_own_count(object);
    (void)SO_try([&] {  // whoever makes it hears of what is wrong
        const Zelt::Form form = SO_checked(Zelt::form(SO_ask_shape(object)));
        if (form.kind != Zelt::a_plane || form.endless) return;  // a datum plane has no x axis of its own
        const Matrix3 axes = parms.compute().axes;
        const Vector3 x = to_vector(form.at.x);
        parms.turn = std::atan2(VEC3_dot(VEC3_cross(x, axes.x), axes.z), VEC3_dot(x, axes.x));
    });
    return parms;
}

// ---- From a coordinate system ----
static Matrix3 turn(Matrix3 axes, std::string_view sequence, const std::array<tag_t, 3>& angles) {
    for (std::size_t step = 0; step < angles.size(); ++step) {
        if (!angles[step]) continue;
        const Vector3 about = sequence[step] == 'X' ? axes.x : sequence[step] == 'Y' ? axes.y : axes.z;
        const Matrix3 rotation = MTX3_rot_about_axis(about, SCALAR_ask_double(angles[step]) * Math::degree);
        axes = {rotation * axes.x, rotation * axes.y, rotation * axes.z};
    }
    return axes;
}

Transform XFORM_dynamic_offset_parms::compute() const { return v6062(m_csys)(relative); }

Transform XFORM_offset_xform_parms::compute() const {
    const Transform from = v6062(csys);
    Transform to{from.origin, turn(from.axes, "XYZ", rotational_offsets), scale};
    if (RM_ask_entity_type(point1) == RM_offset)
        to.origin = from.origin + OFFSET_ask_vector(point1) * (rotation_option == XFORM_rotate_first ? to : from).axes;
    else if (point1)
        to.origin = ES_ask_coordinates_of_point(point1);
    return to;
}

Transform XformEulerTaitBryanAnglesParms::compute() const {
    if (sequence < 0 || sequence >= std::ssize(XFORM_euler_sequences)) SO_fail(SO_degenerate);
    return {ES_ask_coordinates_of_point(origin), turn(v6062(csys).axes, XFORM_euler_sequences[sequence], angles),
            scale};
}

// ---- Between parts ----
Transform XFORM_assy_ctxt_parms::compute() const {
    return OCC_ask_transform_of_occurrence(to).inverse()(OCC_ask_transform_of_occurrence(from));
}

// What lies below the part is taken from the part's own components, and so needs no assembly above it.
XFORM_assy_ctxt_parms XFORM_ask_assy_ctxt(tag_t part, tag_t object) {
    const tag_t from = OCC_ask_part_occurrence(object), to = CONTEXT_ask_work_occ();
    if (!to || part != CONTEXT_ask_work_part() || PART_ask_part_of_object(object) == part) return {from, NULL_TAG};
    if (from == to) return {};
    if (!OCC_is_descendant_of_part_occ(from, to)) return {from, to};
    return {OCC_remap_occurrence(to, OCC_ask_root_of_occ_part(part), from), NULL_TAG};
}

Transform XFORM_extract_parms::compute() const { return XFORM_ask_value(context)(XFORM_ask_value(xform)); }

tag_t XFORM_ask_occ_in_assembly(tag_t xform) {
    const auto extracted = SO_ask_parms<XFORM_extract_parms>(xform);
    if (!extracted) return NULL_TAG;
    const auto original = SO_ask_parms<XFORM_from_object_parms>(extracted->xform);
    const auto context = SO_ask_parms<XFORM_assy_ctxt_parms>(extracted->context);
    if (!original || !context || !original->object) return NULL_TAG;
    return context->from ? OCC_find_occurrence(context->from, original->object) : original->object;
}

Zelt::Shape XFORM_placed_copy_parms::compute() const {
    const Transform place = XFORM_ask_value(context);
    const Zelt::Shape shape = SO_ask_shape(original);
    if (Zelt::is_curve(SO_checked(Zelt::form(shape)).kind)) return SO_checked(Zelt::moved(shape, to_zelt(place)));
    const PLANE_value_s plane = DatumGetPlanarObjectData(original);
    return SO_checked(Zelt::datum_plane(to_zelt(place(plane.origin)), to_zelt(place(plane.normal))));
}
