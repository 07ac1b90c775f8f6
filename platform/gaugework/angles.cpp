#include "gaugework/angles.h"

#include <cmath>
#include <numbers>

#include "modelaid/px.h"
#include "modelstore/unit.h"
#include "numerix/to_zelt.h"
#include "numerix/wcs.h"
#include "zelt/snaps.h"

using namespace QDS;
using Math::Point3;
using Math::to_point;
using Math::to_vector;
using Math::Vector3;

// ---- One object ----
static Zelt::Kind kind_of(tag_t object) {
    const auto* entity = PART_ask_shown<RM_entity>(object);
    return entity ? Zelt::form(entity->GetShape())->kind : Zelt::no_kind;
}
bool MEASURE_UTILS_is_linear(tag_t object, bool) { return kind_of(object) == Zelt::a_line; }
bool MEASURE_UTILS_is_planar(tag_t object, bool) { return kind_of(object) == Zelt::a_plane; }

static Zelt::Result<Zelt::Spot> ask_end(const Zelt::Shape& curve, bool last) {
    const auto form = Zelt::form(curve);
    if (form->endless || !Zelt::is_curve(form->kind)) return {{}, {Zelt::unsuitable, ""}};
    return Zelt::evaluate(curve, last ? form->u1 : form->u0);
}

bool JAUTL_SINGLE_MEASURE_ask_coordinates_of_line(tag_t curve, bool, Point3 ends[2]) {
    const Zelt::Shape shape = PX_ask_seen_shape(curve);
    const auto start = ask_end(shape, false), end = ask_end(shape, true);
    if (!start || !end) return false;
    ends[0] = to_point(start->point);
    ends[1] = to_point(end->point);
    return true;
}

void JAUTL_MEASURE_MANAGER_get_seed_point(tag_t curve, int qualifier, bool exact, Point3* point) {
    Point3 ends[2];
    if (qualifier != JA_NEAR_START && qualifier != JA_NEAR_END) return;
    if (JAUTL_SINGLE_MEASURE_ask_coordinates_of_line(curve, exact, ends)) *point = ends[qualifier == JA_NEAR_END];
}

int MEASURE_ask_axis(tag_t object, Point3* point, Vector3* direction) {
    if (!JAUTL_MEASURE_MANAGER_tag_ok(object)) return MEASURE_input_lost;
    if (JAUTL_ask_direction(object, direction)) return MEASURE_no_direction;
    const Zelt::Shape shape = PX_ask_seen_shape(object);
    const auto form = Zelt::form(shape);
    *point = to_point(form->at.origin);
    if (form->kind == Zelt::a_plane && !form->endless)
        *direction = to_vector(Zelt::evaluate(shape, form->u0, form->v0)->normal);
    return 0;
}

// ---- Arms ----
namespace {
struct Arm {
    Point3 point;
    Vector3 direction;  // of length 1
};
}  // namespace

static Vector3 across(const Vector3& vector, const Vector3& normal) {
    return vector - VEC3_dot(vector, normal) * normal;
}

bool JAUTL_SINGLE_MEASURE_calculate_point_and_vector(tag_t object, const Point3& pick, int qualifier, bool exact,
                                                     Point3* point, Vector3* vector, int* point_type) {
    if (!JAUTL_MEASURE_MANAGER_tag_ok(object)) return false;
    Arm arm;
    if (JAUTL_MEASURE_MANAGER_is_a_curve(object)) {
        const bool backwards = qualifier == JA_NEAR_END;
        const auto end = ask_end(PX_ask_seen_shape(object), backwards);
        arm = {to_point(end->point), (backwards ? -1 : 1) * to_vector(end->along_u)};
        if (!VEC3_unitize(arm.direction)) return false;
    } else {
        if (MEASURE_ask_axis(object, &arm.point, &arm.direction)) return false;
        const Vector3 aside = across(pick - arm.point, arm.direction);
        arm.point = MEASURE_UTILS_is_planar(object, exact) ? arm.point + aside : pick - aside;
    }
    *point = arm.point;
    *vector = arm.direction;
    *point_type = RM_ask_entity_type(object) == RM_direction ? JA_DIRECTION_INPUT : JA_OBJECT_INPUT;
    return true;
}

// ---- True angles ----
static void span(const Point3& vertex, const Vector3& first, const Vector3& second, Point3 angle[3]) {
    angle[0] = vertex + first;
    angle[1] = vertex;
    angle[2] = vertex + second;
}

// Some direction in the plane where the vector shows none.
static Vector3 laid_into(const Vector3& vector, const Vector3& normal) {
    for (const Vector3& candidate : {vector, Vector3{1, 0, 0}, Vector3{0, 1, 0}})
        if (Vector3 laid = across(candidate, normal); VEC3_unitize(laid)) return laid;
    return {};
}

// Where a line passes through a plane; its own point when it runs beside it.
static Point3 pierce(const Arm& line, const Arm& plane) {
    const double slope = VEC3_dot(line.direction, plane.direction);
    if (std::abs(slope) < VEC3_length_tolerance) return line.point;
    return line.point + VEC3_dot(plane.point - line.point, plane.direction) / slope * line.direction;
}

static void between_planes(const Arm& a, const Arm& b, Point3 angle[3]) {
    const Vector3 first = laid_into(-b.direction, a.direction);
    const Vector3 edge = VEC3_cross(first, a.direction), second = VEC3_cross(edge, b.direction);
    const Point3 vertex = pierce({a.point, first}, b);
    const double side = VEC3_dot(a.point - vertex, first) < 0 ? -1 : 1;  // in a hollow corner the faces lie opposite
    span(vertex, side * first, side * second, angle);
}

static void between_lines(const Arm& a, const Arm& b, Point3 angle[3]) {
    const Vector3 towards_b = VEC3_cross(b.direction, VEC3_cross(a.direction, b.direction));
    span(pierce(a, {b.point, towards_b}), a.direction, b.direction, angle);
}

static bool between_curves(const DLOG__ja_data_t* data, const int qualifiers[2], Point3 angle[3]) {
    const Zelt::Shape shapes[] = {PX_ask_seen_shape(data->inputs[0]), PX_ask_seen_shape(data->inputs[1])};
    const auto nearest = Zelt::distance(shapes[0], shapes[1]);
    if (!nearest) return false;
    Vector3 tangents[2];
    for (int i = 0; i < 2; ++i) {
        const Zelt::Vec3 along = Zelt::project(shapes[i], i ? nearest->b : nearest->a)->along_u;
        tangents[i] = (qualifiers[i] == JA_NEAR_END ? -1 : 1) * to_vector(along);
        if (!Zelt::is_curve(kind_of(data->inputs[i])) || !VEC3_unitize(tangents[i])) return false;
    }
    span(to_point(nearest->a), tangents[0], tangents[1], angle);
    return true;
}

static int ask_nearer_end(tag_t object, const Point3& pick) {
    Point3 ends[2];
    JAUTL_SINGLE_MEASURE_ask_coordinates_of_line(object, true, ends);
    return VEC3_mag(pick - ends[1]) < VEC3_mag(pick - ends[0]) - JA_exact_enough ? JA_NEAR_END : JA_NEAR_START;
}

bool JAUTL_SINGLE_MEASURE_calculate_true_angle(const DLOG__ja_data_t* data, Point3 angle[3]) {
    Arm arms[2];
    int qualifiers[2], point_type;
    bool planar[2], bent = false;
    for (int i = 0; i < 2; ++i) {
        const tag_t object = data->inputs[i];
        qualifiers[i] = ask_nearer_end(object, data->input_points[i]);
        if (!JAUTL_SINGLE_MEASURE_calculate_point_and_vector(object, data->input_points[i], qualifiers[i], data->exact,
                                                             &arms[i].point, &arms[i].direction, &point_type))
            return false;
        planar[i] = MEASURE_UTILS_is_planar(object, data->exact);
        bent |= JAUTL_MEASURE_MANAGER_is_a_curve(object) && !MEASURE_UTILS_is_linear(object, data->exact);
    }
    if (bent) return between_curves(data, qualifiers, angle);
    if (planar[0] == planar[1]) {
        (planar[0] ? between_planes : between_lines)(arms[0], arms[1], angle);
        return true;
    }
    const Arm &line = arms[planar[0]], &plane = arms[planar[1]];
    const Vector3 laid = laid_into(line.direction, plane.direction);
    span(pierce(line, plane), planar[0] ? laid : line.direction, planar[0] ? line.direction : laid, angle);
    return true;
}

// ---- The value ----
int JAUTL_SINGLE_MEASURE_update_ruler_line(const DLOG__ja_data_t* data, const Point3 angle[3], Point3 protractor[3]) {
    const Vector3 ignored = data->result_kind == JA_ANGLE_IN_WCS_PLANE ? wcs.axes.z : Vector3();
    const Vector3 first = across(angle[0] - angle[1], ignored), second = across(angle[2] - angle[1], ignored);
    span(angle[1], first, second, protractor);
    return std::min(VEC3_mag(first), VEC3_mag(second)) > VEC3_length_tolerance ? 0 : MEASURE_items_too_close;
}

double JAUTL_SINGLE_MEASURE_calculate_angle(const DLOG__ja_data_t* data, tag_t base_unit, tag_t info_unit,
                                            const Point3 protractor[3]) {
    const Vector3 first = protractor[0] - protractor[1], second = protractor[2] - protractor[1];
    const double inner = std::atan2(VEC3_mag(VEC3_cross(first, second)), VEC3_dot(first, second));
    return UNIT_convert_value(base_unit, info_unit, data->create_option ? 2 * std::numbers::pi - inner : inner);
}
