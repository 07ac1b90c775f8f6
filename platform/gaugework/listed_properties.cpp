// What mass and area listings show: moments of the first and the second order.
#include <algorithm>
#include <cmath>

#include "gaugework/enclosing_circle.h"
#include "gaugework/properties.h"
#include "modelaid/px.h"
#include "modelstore/context.h"
#include "modelstore/unit.h"
#include "numerix/to_zelt.h"
#include "numerix/wcs.h"
#include "occtree/as_shown.h"

using namespace QDS;
using namespace QDS::Part::Unit;
using Math::Point3;
using Math::Vector3;

namespace {
// In work coordinates: the integrals of x, y and z squared, and of yz, xz and xy.
struct SecondMoments {
    Vector3 squares, products;
};
}  // namespace

constexpr double nil = 1e-7;  // what is so much smaller than the whole comes from the kernel's integration

static Vector3 tidied(const Vector3& a, double least) {
    const auto tidy = [least](double part) { return std::abs(part) < least ? 0 : part; };
    return {tidy(a.x), tidy(a.y), tidy(a.z)};
}

// In work coordinates, as exactly as the object's size, its radius of gyration, allows.
static Point3 ask_centre(const Zelt::Mass& mass) {
    const auto [x, y, z] = mass.moments;
    const double size = std::sqrt((x + y + z) / (2 * mass.amount));
    return Point3() + tidied(map13(Math::to_point(mass.axes.origin)) - Point3(), nil * size);
}

static SecondMoments ask_about_centre(const Zelt::Mass& mass) {
    const Vector3 about = Math::to_vector(mass.moments);
    const double half = (about.x + about.y + about.z) / 2;
    SecondMoments sum;
    for (const auto& [axis, square] : {std::pair(mass.axes.x, half - about.x), std::pair(mass.axes.y, half - about.y),
                                       std::pair(mass.axes.z, half - about.z)}) {
        const Vector3 a = mapvaw(Math::to_vector(axis));
        sum.squares = sum.squares + square * Vector3{a.x * a.x, a.y * a.y, a.z * a.z};
        sum.products = sum.products + square * Vector3{a.y * a.z, a.x * a.z, a.x * a.y};
    }
    return {sum.squares, tidied(sum.products, nil * half)};
}

static SecondMoments moved(const SecondMoments& about_centre, double amount, const Point3& centre) {
    const auto [x, y, z] = centre;
    return {about_centre.squares + amount * Vector3{x * x, y * y, z * z},
            about_centre.products + amount * Vector3{y * z, x * z, x * y}};
}

static void put(double* values, std::initializer_list<double> some) { std::ranges::copy(some, values); }
static void put(double* values, const Vector3& a) { put(values, {a.x, a.y, a.z}); }

// ---- Bodies ----
static Vector3 ask_axis(const Zelt::Vec3& principal) {
    constexpr double accuracy = 1e-6;  // of what the kernel finds for two moments that are nearly alike
    return tidied(mapvaw(Math::to_vector(principal)), accuracy);
}

int MEASURE_calculate_mass_listing(const std::vector<tag_t>& objects, double values[MASS_value_count]) {
    OM::Set bodies;
    for (const tag_t object : objects)  // a body of the work part may be picked beside the component that shows it
        for (const tag_t body : MEASURE_ask_solid_bodies(object)) bodies.insert(OCC_ask_own_of_work_part(body));
    if (bodies.empty()) return MEASURE_explain(objects, MEASURE_no_bodies);
    const auto weight = MEASURE_weigh(bodies);
    if (!weight) return weight.error.code;
    const auto& [volume, surface, matter] = *weight;

    const double mass = matter.amount;
    const Point3 centre = ask_centre(matter);
    const SecondMoments own = ask_about_centre(matter), in_wcs = moved(own, mass, centre);
    const auto about_axes = [](const SecondMoments& a) {
        const auto [x, y, z] = a.squares;
        return Vector3{y + z, x + z, x + y};
    };
    const auto gyration = [mass](const Vector3& moments) {
        return Vector3{std::sqrt(moments.x / mass), std::sqrt(moments.y / mass), std::sqrt(moments.z / mass)};
    };
    const Vector3 moments = about_axes(own), work_moments = about_axes(in_wcs);
    const double spherical = (moments.x + moments.y + moments.z) / 2;

    std::fill_n(values, MASS_value_count, 0);
    values[MASS_density] = mass / volume.amount;
    values[MASS_surface_area] = surface.amount;
    values[MASS_volume] = volume.amount;
    values[MASS_mass] = mass;
    put(values + MASS_centre, centre - Point3());
    put(values + MASS_first_moments, mass * (centre - Point3()));
    put(values + MASS_work_moments, work_moments);
    put(values + MASS_centroidal_moments, moments);
    values[MASS_spherical_moment] = spherical;
    put(values + MASS_work_products, in_wcs.products);
    put(values + MASS_centroidal_products, own.products);
    put(values + MASS_principal_axes, ask_axis(matter.axes.x));
    put(values + MASS_principal_axes + 3, ask_axis(matter.axes.y));
    put(values + MASS_principal_axes + 6, ask_axis(matter.axes.z));
    put(values + MASS_principal_moments, Math::to_vector(matter.moments));
    put(values + MASS_work_gyration, gyration(work_moments));
    put(values + MASS_centroidal_gyration, gyration(moments));
    values[MASS_spherical_gyration] = std::sqrt(spherical / mass);
    return 0;
}

// ---- Flat regions ----
static bool is_in_work_plane(const Zelt::Shape& face) {
    const auto form = Zelt::form(face);
    return form->kind == Zelt::a_plane && !form->endless &&
           VEC3_is_parallel(Math::to_vector(form->at.z), wcs.axes.z, 1e-6);
}

namespace {
struct Region {
    double perimeter, area;
    Point3 centre;
    SecondMoments moments;
    MEASURE_circle_s around;
};
}  // namespace

static Zelt::Result<Region> ask_region(const std::vector<Zelt::Shape>& faces) {
    if (faces.empty()) return {{}, {MEASURE_input_lost, ""}};
    if (!std::ranges::all_of(faces, is_in_work_plane)) return {{}, {MEASURE_not_in_work_plane, ""}};
    const auto surface = Zelt::mass(*Zelt::group(faces), Zelt::its_faces);
    const auto around = MEASURE_find_enclosing_circle(faces);
    if (!surface || !around) return {{}, surface ? around.error : surface.error};
    double perimeter = 0;
    for (const Zelt::Shape& face : faces) perimeter += Zelt::mass(face, Zelt::its_edges)->amount;
    return {{perimeter, surface->amount, ask_centre(*surface), ask_about_centre(*surface), *around}};
}

// In a unit of which there are so many in the present one.
static void convert(Region& region, double factor) {
    region.perimeter *= factor;
    region.area *= factor * factor;
    region.centre = Point3() + factor * (region.centre - Point3());
    region.moments = {std::pow(factor, 4) * region.moments.squares, std::pow(factor, 4) * region.moments.products};
    region.around = {factor * region.around.x, factor * region.around.y, factor * region.around.radius};
}

int MEASURE_calculate_area_listing(const std::vector<tag_t>& faces, double values[AREA_value_count]) {
    std::vector<Zelt::Shape> shapes;
    for (const tag_t face : faces) shapes.push_back(PX_ask_seen_shape(face));
    auto region = ask_region(shapes);
    if (!region) return region.error.code;
    convert(region.value, Convert(GetBaseType(CONTEXT_ask_root_part(), MEASURE_LENGTH),
                                  GetBaseType(CONTEXT_ask_work_part(), MEASURE_LENGTH), 1));
    const auto& [perimeter, area, centre, moments, around] = *region;
    const double about_x = moments.squares.y, about_y = moments.squares.x, product = moments.products.z;
    const double work_x = about_x + area * centre.y * centre.y, work_y = about_y + area * centre.x * centre.x;
    const auto gyration = [area = area](double moment) { return std::sqrt(moment / area); };

    // The first principal axis is the one along which the region is longest; X where all are alike.
    const double polar = about_x + about_y, spread = std::hypot((about_y - about_x) / 2, product);
    const double angle = spread < nil * polar ? 0 : std::atan2(2 * product, about_y - about_x) / 2;

    std::fill_n(values, AREA_value_count, 0);
    values[AREA_perimeter] = perimeter;
    values[AREA_area] = area;
    put(values + AREA_centre, {centre.x, centre.y});
    put(values + AREA_first_moments, {area * centre.x, area * centre.y});
    put(values + AREA_work_moments, {work_x, work_y});
    put(values + AREA_centroidal_moments, {about_x, about_y});
    values[AREA_polar_moment] = polar;
    values[AREA_work_product] = product + area * centre.x * centre.y;
    values[AREA_centroidal_product] = product;
    put(values + AREA_principal_x, {std::cos(angle), std::sin(angle)});
    put(values + AREA_principal_y, {-std::sin(angle), std::cos(angle)});
    put(values + AREA_principal_moments, {polar / 2 - spread, polar / 2 + spread});
    put(values + AREA_work_gyration, {gyration(work_x), gyration(work_y)});
    put(values + AREA_centroidal_gyration, {gyration(about_x), gyration(about_y)});
    values[AREA_polar_gyration] = gyration(polar);
    values[AREA_circle_diameter] = 2 * around.radius;
    put(values + AREA_circle_centre, {around.x, around.y});
    return 0;
}
