/*
 * Finds extremes of the record's first set of objects, with one function for each kind: along
 * directions, as a radius or an angle about an axis, and as the smallest circle around something
 * flat. The functions gather the axes and one shape for all objects, leave the search to the
 * geometry kernel in displayed space, and turn points and directions into the work part's space
 * only when they answer. Values pass through in_unit on the way out. Results are written after the
 * last check that can fail, so an error leaves them untouched.
 */
#include "gaugework/extremes.h"

#include <algorithm>
#include <cmath>

#include "gaugework/angles.h"
#include "modelstore/context.h"
#include "modelstore/unit.h"
#include "numerix/to_zelt.h"

using namespace QDS;
using namespace QDS::Part::Unit;
using Math::Point3;
using Math::to_point;
using Math::to_vector;
using Math::Vector3;
using Zelt::Vec3;

static Math::Transform to_work_part() { return CONTEXT_ask_transform(CONTEXT_displayed_space, CONTEXT_work_space); }

// A wanted unit counts only if it measures the same quantity as the value: a length unit in the
// record is passed over for an angle, which then comes out in the work part's base unit.
static double in_unit(const DLOG__ja_data_t* data, TypeRef from, double value) {
    const auto* wanted = TAG_ask<Type>(data->unit_type);
    const bool suits = wanted && GetMeasure(wanted->GetRef()) == GetMeasure(from);
    return Convert(from, suits ? wanted->GetRef() : GetBaseType(CONTEXT_ask_work_part(), GetMeasure(from)), value);
}

// ---- Along directions ----
int JAUTL_SINGLE_MEASURE_ask_extreme_point(const DLOG__ja_data_t* data, Point3* point, std::vector<Point3>* all) {
    std::vector<Vec3> directions;
    for (const tag_t input : data->inputs) {
        // Empty inputs are skipped, and the others keep their order, which ranks the directions: a
        // later one only decides between points that tie on the earlier ones.
        if (!input) continue;
        Point3 origin;
        Vector3 direction;
        if (const int error = MEASURE_ask_axis(input, &origin, &direction)) return error;
        directions.push_back(to_zelt(direction));
    }
    const auto objects = JAUTL_ask_shape(JAUTL_ask_objects(data));
    if (!objects || directions.empty()) return objects ? MEASURE_no_direction : objects.error.code;
    const auto found = Zelt::extremes(*objects, directions);
    // Covers both a failed search, which passes on its own code, and one that succeeded without
    // finding a point.
    if (found->empty()) return found ? Zelt::unsuitable : found.error.code;
    all->clear();
    for (const Vec3 one : *found) all->push_back(to_work_part()(to_point(one)));
    *point = all->front();
    return 0;
}

// ---- About an axis ----
static void answer_radius(const DLOG__ja_data_t* data, const Zelt::Ruler& radius, const Vector3& direction,
                          double* value, Point3* on_axis, Point3* extreme, Vector3* axis) {
    *value = in_unit(data, GetBaseType(CONTEXT_ask_root_part(), MEASURE_LENGTH), length(radius.a - radius.b));
    *extreme = to_work_part()(to_point(radius.a));
    *on_axis = to_work_part()(to_point(radius.b));
    *axis = to_work_part()(direction);
}

int JAUTL_SINGLE_MEASURE_ask_extreme_radius(const DLOG__ja_data_t* data, double* value, Point3* on_axis,
                                            Point3* extreme, Vector3* axis) {
    Point3 origin;
    Vector3 direction;
    if (const int error = MEASURE_ask_axis(data->inputs[0], &origin, &direction)) return error;
    const auto objects = JAUTL_ask_shape(JAUTL_ask_objects(data));
    if (!objects) return objects.error.code;
    // The objects go first, so that the ruler's end a lies on them and b on the axis, as
    // answer_radius expects. Any result kind but JA_LEAST gives the farthest.
    const auto radius = Zelt::distance(*objects, *Zelt::datum_axis(to_zelt(origin), to_zelt(direction)),
                                       data->result_kind == JA_LEAST ? Zelt::nearest : Zelt::farthest);
    if (radius) answer_radius(data, *radius, direction, value, on_axis, extreme, axis);
    return radius.error.code;
}

int JAUTL_SINGLE_MEASURE_ask_extreme_angle(const DLOG__ja_data_t* data, double* value, Point3* on_axis,
                                           Point3* reference, Point3* extreme, Vector3* axis) {
    Point3 origin, other_origin;
    Vector3 z, x;
    if (const int error = MEASURE_ask_axis(data->inputs[0], &origin, &z)) return error;
    if (const int error = MEASURE_ask_axis(data->inputs[1], &other_origin, &x)) return error;
    // Takes away the part of x along the axis, leaving the zero direction square to it: with z
    // (0,0,1), (3,0,4) becomes (3,0,0) and then (1,0,0). If the second input runs along the axis,
    // next to nothing is left and no zero direction exists.
    x = x - VEC3_dot(x, z) * z;
    if (!VEC3_unitize(x, JA_exact_enough)) return MEASURE_along_axis;
    const auto objects = JAUTL_ask_shape(JAUTL_ask_objects(data));
    if (!objects) return objects.error.code;
    const auto touched = Zelt::polar_extremes(*objects, to_zelt(origin, {x, VEC3_cross(z, x), z}));
    // Here an unsuitable shape gets a code of its own; other errors pass unchanged.
    if (!touched) return touched.error.code == Zelt::unsuitable ? MEASURE_around_axis : touched.error.code;

    // Drops the point square onto the axis, so that each arm lies at the height of its own point
    // and angles between arms ignore that height.
    const auto vertex_of = [&](const Point3& point) { return origin + VEC3_dot(point - origin, z) * z; };
    const auto arm_of = [&](const Point3& point) { return point - vertex_of(point); };
    const Point3 first = to_point(touched->a), last = to_point(touched->b);
    const bool wants_first = data->result_kind == JA_LEAST;
    const Point3 point = wants_first ? first : last, vertex = vertex_of(point);
    // With the first point at 170 degrees and the last 20 further on, the last is answered as 170
    // + 20 = 190; measured straight from x it would come out as -170.
    double angle = VEC3_angle_between(x, arm_of(first), z);
    // On from the first point, since what lies opposite to zero reaches beyond 180 degrees.
    if (!wants_first) angle += std::abs(VEC3_angle_between(arm_of(first), arm_of(last), z));
    *value = in_unit(data, GetTypeWithName(MEASURE_ANGLE, "Radian"), angle);
    *on_axis = to_work_part()(vertex);
    *reference = to_work_part()(vertex + VEC3_mag(point - vertex) * x);
    *extreme = to_work_part()(point);
    *axis = to_work_part()(z);
    return 0;
}

// ---- The smallest circle ----
static Vec3 centre_through(Vec3 a, Vec3 b, Vec3 c) {
    // For (0,0,0), (2,0,0) and (0,2,0), the normal is (0,0,4) and the cross product (32,32,0);
    // divided by 2 * 16 that gives the centre (1,1,0). Points on one line would make the normal
    // zero.
    const Vec3 u = b - a, v = c - a, normal = cross(u, v);
    return a + 1 / (2 * dot(normal, normal)) * cross(dot(u, u) * v - dot(v, v) * u, normal);
}

// Of the smallest circle around all points, of which the last lies outside that around the others, and so on the rim.
static Vec3 centre_around(const std::vector<Vec3>& points) {
    const Vec3 last = points.back();
    Vec3 centre = last;
    // No radius is kept, since the last point is on the rim throughout and its distance from the
    // centre is the radius. The small margin keeps other rim points from counting as outside.
    const auto is_outside = [&](Vec3 point) { return length(point - centre) > length(last - centre) + 1e-10; };
    for (std::size_t i = 0; i + 1 < points.size(); ++i) {
        if (!is_outside(points[i])) continue;
        // The smallest circle through two points has them as its diameter; earlier points that
        // still lie outside replace it by a circle through three.
        centre = 0.5 * (last + points[i]);
        for (std::size_t j = 0; j < i; ++j)
            if (is_outside(points[j])) centre = centre_through(last, points[i], points[j]);
    }
    return centre;
}

// What is flat has its largest moment about its normal.
static Zelt::Result<Zelt::Frame> find_plane(const Zelt::Shape& objects) {
    const auto whole = Zelt::mass(objects);
    if (!whole) return {{}, whole.error};
    const auto& [origin, x, y, z] = whole->axes;
    const auto [about_x, about_y, about_z] = whole->moments;
    // A flat plate of 2 by 4 with mass 1 has moments 0.33 and 1.33 about its in-plane axes and
    // 1.67 about its normal.
    const Vec3 normal = about_x >= std::max(about_y, about_z) ? x : about_y >= about_z ? y : z;
    // There is a largest moment for solid shapes too, so the farthest distance from the plane
    // decides whether the objects are really flat.
    const auto off = Zelt::distance(objects, *Zelt::datum_plane(origin, normal), Zelt::farthest);
    if (!off) return {{}, off.error};
    constexpr double flat_enough = 1e-5;
    if (length(off->a - off->b) > flat_enough) return {{}, {MEASURE_not_flat, ""}};
    return {{.origin = origin, .z = normal}};
}

// The circle grows by the point that lies farthest outside it, until there is none.
int JAUTL_SINGLE_MEASURE_ask_extreme_area(const DLOG__ja_data_t* data, double* value, Point3* centre, Point3* extreme,
                                          Vector3* axis) {
    const auto objects = JAUTL_ask_shape(JAUTL_ask_objects(data));
    if (!objects) return objects.error.code;
    const auto plane = find_plane(*objects);
    if (!plane) return plane.error.code;
    constexpr std::size_t most_points = 200;
    constexpr double near_enough = 1e-8;
    std::vector<Vec3> points;
    // The first centre is the centroid. With one point collected, centre_around answers that point
    // itself, and the search goes on from there.
    for (Vec3 middle = plane->origin; points.size() < most_points; middle = centre_around(points)) {
        const auto radius = Zelt::distance(*objects, *Zelt::point(middle), Zelt::farthest);
        if (!radius) return radius.error.code;
        // The newest point lies on the rim, so its distance from the centre is the circle's
        // radius. In the first round there is no point to compare with, and the farthest one is
        // always taken.
        if (!points.empty() && length(radius->a - middle) <= length(points.back() - middle) + near_enough) {
            answer_radius(data, *radius, to_vector(plane->z), value, centre, extreme, axis);
            return 0;
        }
        points.push_back(radius->a);
    }
    // Reached when 200 points have not settled the circle; no result has been written by then.
    return Zelt::kernel_failed;
}
