#include "spacework/dirr.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "modelstore/collector.h"
#include "modelstore/exp.h"
#include "numerix/to_zelt.h"
#include "spacework/point_calc.h"
#include "spacework/point_methods.h"
#include "zelt/snaps.h"

using namespace QDS;
using Math::Point3, Math::Vector3, Math::to_point, Math::to_vector, Math::to_zelt;

static const SO_method<DIRR_two_points_parms> two_points{"DIRR_two_points_parms"};
static const SO_method<DIRR_two_loc_parms> two_places{"DIRR_two_loc_parms"};
static const SO_method<DIRR_line_parms> along_line{"DIRR_line_parms"};
static const SO_method<DIRR_axis_of_conic_parms> axis_of_conic{"DIRR_axis_of_conic_parms"};
static const SO_method<DIRR_on_curve_parms> on_curve{"DIRR_on_curve_parms"};
static const SO_method<DIRR_on_curve_at_point_parms> on_curve_at_point{"DIRR_on_curve_at_point_parms"};
static const SO_method<DIRR_plane_parms> normal_of_plane{"DIRR_plane_parms"};
static const SO_method<DIRR_axis_of_surface_parms> axis_of_surface{"DIRR_axis_of_surface_parms"};
static const SO_method<DIRR_on_surf_parms> on_surface{"DIRR_on_surf_parms"};
static const SO_method<DIRR_nor_to_surf_pt_parms> on_surface_at_point{"DIRR_nor_to_surf_pt_parms"};
static const SO_method<DirrNorToSurfCollectorPtParms> on_faces_at_point{"DirrNorToSurfCollectorPtParms"};
static const SO_method<DIRR_one_dir_parms> of_foreign_object{"DIRR_one_dir_parms"};
static const SO_method<DirrExpVectorParms> by_expression{"DirrExpVectorParms"};
static const SO_method<DIRR_extract_parms> extracted{"DIRR_extract_parms"};
static const SO_method<AXIS_point_dirr_parms> axis_through_point{"AXIS_point_dirr_parms"};
static const SO_method<AXIS_extract_parms> extracted_axis{"AXIS_extract_parms"};

Vector3 DIRR_unitized(Vector3 vector) {
    if (!std::isfinite(VEC3_mag(vector)) || !VEC3_unitize(vector)) SO_fail(SO_degenerate);
    return vector;
}

static DIRR_value_s directed(const Zelt::Vec3& origin, const Zelt::Vec3& vector, bool flip) {
    return {to_point(origin), DIRR_unitized((flip ? -1 : 1) * to_vector(vector))};
}

static Zelt::Form ask_form(const Zelt::Shape& shape, std::initializer_list<Zelt::Kind> kinds) {
    const Zelt::Form form = SO_checked(Zelt::form(shape));
    if (!std::ranges::count(kinds, form.kind)) SO_fail(SO_wrong_parent);
    return form;
}

static Zelt::Shape checked(Zelt::Shape shape, bool (*fits)(Zelt::Kind)) {
    if (!fits(SO_checked(Zelt::form(shape)).kind)) SO_fail(SO_wrong_parent);
    return shape;
}
static Zelt::Shape ask_shape(tag_t object, bool (*fits)(Zelt::Kind)) { return checked(SO_ask_shape(object), fits); }

static Zelt::Spot nearest_spot(const Zelt::Shape& shape, tag_t point) {
    return SO_checked(Zelt::project(shape, to_zelt(ES_ask_coordinates_of_point(point))));
}

// ---- From points ----
DIRR_value_s DIRR_two_points_parms::compute() const {
    const Point3 start = ES_ask_coordinates_of_point(start_point);
    return {start, DIRR_unitized(ES_ask_coordinates_of_point(end_point) - start)};
}
DIRR_value_s DIRR_two_loc_parms::compute() const {
    return DIRR_two_points_parms{flip ? second : first, flip ? first : second}.compute();
}

// ---- From curves ----
DIRR_value_s DIRR_line_parms::compute() const {
    const Zelt::Shape shape = SO_ask_shape(line);
    const Zelt::Form form = ask_form(shape, {Zelt::a_line, Zelt::a_spline});
    if (form.endless) return directed(form.at.origin, form.at.z, flip);

    constexpr double straight_enough = 1e-6;  // longer than its chord by this share
    const Zelt::Vec3 start = SO_checked(Zelt::along(shape, 0)), end = SO_checked(Zelt::along(shape, 1));
    if (form.kind == Zelt::a_spline &&
        SO_checked(Zelt::mass(shape)).amount > (1 + straight_enough) * Zelt::length(end - start))
        SO_fail(SO_wrong_parent);
    return directed(flip ? end : start, end - start, flip);
}

DIRR_value_s DIRR_axis_of_conic_parms::compute() const {
    const Zelt::Form form = ask_form(POINT_ask_path(conic, into_wall),
                                     {Zelt::a_circle, Zelt::an_ellipse, Zelt::a_parabola, Zelt::a_hyperbola});
    return directed(form.at.origin, form.at.z, flip);
}

static DIRR_value_s on_curve_at(const Zelt::Spot& spot, DIRR_curve_option_e option, bool flip) {
    const Zelt::Vec3 vectors[] = {spot.along_u, spot.normal, cross(spot.along_u, spot.normal)};
    return directed(spot.point, vectors[option], flip);
}

DIRR_value_s DIRR_on_curve_parms::compute() const {
    const Zelt::Shape shape = ask_shape(curve, Zelt::is_curve);
    const Zelt::Form form = *Zelt::form(shape);
    const double share = SCALAR_ask_double(t);
    // The two ends of a closed curve are one place, and need not have one tangent.
    const auto spot = share <= 0 || share >= 1 ? Zelt::evaluate(shape, share <= 0 ? form.u0 : form.u1)
                                               : Zelt::project(shape, SO_checked(Zelt::along(shape, share)));
    return on_curve_at(SO_checked(spot), option, flip);
}
// A point that only says how far along the curve the direction stands may have come to lie beyond its end.
static bool is_beyond(const Zelt::Spot& nearest, tag_t curve, tag_t point) {
    constexpr double same_place = 1e-7;
    const auto along = SO_IsSoInternal(point) ? SO_ask_parms<POINT_along_curve_parms>(point) : std::nullopt;
    return along && along->curve == curve &&
           VEC3_mag(ES_ask_coordinates_of_point(point) - to_point(nearest.point)) > same_place;
}

DIRR_value_s DIRR_on_curve_at_point_parms::compute() const {
    const Zelt::Spot spot = nearest_spot(checked(POINT_ask_path(curve, into_wall), Zelt::is_curve), point);
    if (is_beyond(spot, curve, point)) SO_fail(SO_off_the_geometry);
    return on_curve_at(spot, option, flip);
}

// ---- From faces ----
DIRR_value_s DIRR_plane_parms::compute() const {
    const Zelt::Shape shape = SO_ask_shape(plane);
    const Zelt::Form form = ask_form(shape, {Zelt::a_plane});
    if (form.endless) return directed(form.at.origin, form.at.z, flip);
    const Zelt::Vec3 normal = SO_checked(Zelt::evaluate(shape, form.u0, form.v0)).normal;
    return directed(SO_checked(Zelt::mass(shape)).axes.origin, normal, flip);
}

bool DIRR_axis_of_surface_parms::ask_present_flip() const {
    return flip != (POINT_ask_bore(face).is_turned() != against_first);
}
DIRR_value_s DIRR_axis_of_surface_parms::compute() const {
    const Zelt::Shape shape = SO_ask_shape(face);
    const Zelt::Frame at = ask_form(shape, {Zelt::a_cylinder, Zelt::a_cone, Zelt::a_torus}).at;
    const Zelt::Vec3 middle = SO_checked(Zelt::mass(shape)).axes.origin;
    return directed(at.origin + dot(middle - at.origin, at.z) * at.z, at.z, ask_present_flip());
}

// A tool's own face looks out of that, and once the tool is cut out, into the body.
static bool looks_into_body(tag_t face) {
    const Zelt::Shape now = SO_ask_shape(face), made = POINT_ask_made_face(face);
    if (!made) return false;
    const Zelt::Form form = SO_checked(Zelt::form(now));
    const Zelt::Spot middle = SO_checked(Zelt::evaluate(now, (form.u0 + form.u1) / 2, (form.v0 + form.v1) / 2));
    return dot(middle.normal, SO_checked(Zelt::project(made, middle.point)).normal) < 0;
}

DIRR_value_s DIRR_on_surf_parms::compute() const {
    const Zelt::Spot spot = POINT_spot_on_face(face, SCALAR_ask_double(u), SCALAR_ask_double(v), span);
    return directed(spot.point, spot.normal, flip != (span && looks_into_body(face)));
}

DIRR_value_s DIRR_nor_to_surf_pt_parms::compute() const {
    const Zelt::Spot spot = nearest_spot(ask_shape(face, Zelt::is_face), point);
    return directed(spot.point, spot.normal, flip);
}

tag_t DirrGetClosestFaceFromFacesAtGivenPoint(tag_t collector, const Point3& point) {
    tag_t closest = NULL_TAG;
    double least = std::numeric_limits<double>::infinity();
    for (const tag_t face : SC_ask_members(collector))
        SO_try([&] {  // what is no face, or sleeps, is passed over
            const Zelt::Spot spot = SO_checked(Zelt::project(ask_shape(face, Zelt::is_face), to_zelt(point)));
            const double distance = VEC3_mag(to_point(spot.point) - point);
            if (distance >= least) return;
            least = distance;
            closest = face;
        });
    return closest;
}

DIRR_value_s DirrNorToSurfCollectorPtParms::compute() const {
    const tag_t face = DirrGetClosestFaceFromFacesAtGivenPoint(collector, ES_ask_coordinates_of_point(point));
    if (!face) SO_fail(SO_parent_missing);
    return DIRR_nor_to_surf_pt_parms{face, point, flip}.compute();
}

// ---- From other things ----
DIRR_value_s DIRR_one_dir_parms::compute() const {
    const Zelt::Frame at = ask_form(SO_ask_shape(object), {Zelt::a_line, Zelt::a_circle, Zelt::a_plane}).at;
    return directed(at.origin, at.z, flip);
}

DIRR_value_s DirrExpVectorParms::compute() const {
    const auto* source = TAG_ask<EXP_generic>(expression);
    if (!source || source->GetType() != EXP_generic::Vector) SO_fail(SO_wrong_parent);
    const auto* vector = std::get_if<Formula::Vector>(&source->GetValue());
    if (!vector) SO_fail(SO_parent_out_of_date);
    const auto& [x, y, z] = vector->xyz;
    return directed({}, {x.value, y.value, z.value}, flip);
}

DIRR_value_s DIRR_extract_parms::compute() const {
    const Math::Transform into = XFORM_ask_value(xform);
    const auto [origin, vector] = DIRR_ask_value(dir);
    return {into(origin), into(vector)};
}

void DIRR__set_point(tag_t direction, const Point3& point) {
    if (auto* object = TAG_ask<SO_direction>(direction)) object->SetValue({point, object->GetValue().vector});
}

// ---- Axes ----
AXIS_value_s AXIS_point_dirr_parms::compute() const {
    return {ES_ask_coordinates_of_point(point), DIRR_ask_direction(direction)};
}
AXIS_value_s AXIS_extract_parms::compute() const {
    const Math::Transform into = XFORM_ask_value(xform);
    const auto [point, direction] = AXIS_ask_value(axis);
    return {into(point), into(direction)};
}
