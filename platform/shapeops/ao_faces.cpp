// The kinds that colour faces, or draw lines on them: draft, curvature, face analysis and highlight lines.
#include <algorithm>
#include <cmath>

#include "modelstore/color.h"
#include "numerix/angles.h"
#include "numerix/to_zelt.h"
#include "shapeops/ao_fields.h"
#include "zelt/directions.h"

using namespace QDS;
using Math::degree, Math::to_zelt, Math::Vector3;
using Zelt::FaceBend, Zelt::Vec3;

static constexpr int black = 1, green = 25, red = 181, orange = 199, yellow = 211, white = 216;

// Passed as the second argument to unit() for the draft, section and analysis directions here; it
// is a unit vector itself, so angle_above can take it as it is.
static constexpr Vec3 up{0, 0, 1};
// The result is in degrees: 90 for a normal along the direction, 0 for one across it, -90 for one
// against it. Both vectors must have length 1. The clamp matters because rounding can make their
// dot product 1.0000000000000002, for which asin gives NAN, and such a place would drop out of the
// picture.
static double angle_above(Vec3 normal, Vec3 direction) {  // of the normal above the plane across the direction
    return std::asin(std::clamp(dot(normal, direction), -1., 1.)) / degree;
}
// Resolutions 0, 1 and 2 give 4, 5 and 6 rounds of halving, and other values go to the nearer end.
// One more round can make four times as many triangles.
static int ask_fineness(int resolution) { return 4 + std::clamp(resolution, 0, 2); }

// ---- Draft ----
static RM_figure_s draw_draft(const AO& analysis) {
    const auto parms = analysis.GetParms<DRAO_PARM_s>();
    const Vec3 opening = unit(to_zelt(parms.orientation.z), up);
    const AO_fields fields(
        analysis.GetTargets(), [=](const FaceBend& place) { return angle_above(place.normal, opening); },
        ask_fineness(parms.resolution));
    // The signs that were entered don't count: above is at least 0 and below at most 0, so that
    // the limits ascend, as the lookup in a scale requires. Coupled limits take the positive one
    // for both: 5 gives -5 and 5.
    const double above = std::abs(parms.positive_limit),
                 below = -std::abs(parms.are_limits_coupled ? parms.positive_limit : parms.negative_limit);

    struct Paint {
        Vector3 color;
        double opacity;
        // A translucency of 30 becomes an opacity of 0.7. A region whose color is 0 gets the usual
        // one.
        Paint(const DRAO_PARM_s::Region& region, int usual)
            : color(AO_ask_color(region.color, usual)), opacity(1 - std::clamp(region.translucency, 0, 100) / 100.) {}
    };
    const Paint paints[] = {{parms.negative_outside, red},
                            {parms.negative_inside, orange},
                            {parms.positive_inside, yellow},
                            {parms.positive_outside, green}};
    const double limits[] = {below, 0, above};
    std::vector<AO_fields::Stop> scale;
    // Here under is the paint that holds below the next stop. With limits -5, 0, 5 the stops part
    // paints 0|1, 1|2 and 2|3. With 0, 0, 5 the first is skipped, so the stop at 0 parts 0|2. If
    // the three are equal, a single stop parts 0|3. Without the skip, two stops would share one
    // value and enclose an empty interval.
    for (int i = 0, under = 0; i < 3; ++i) {
        if (i < 2 && limits[i] == limits[i + 1]) continue;  // a limit of 0 leaves nothing inside
        const Paint &here = paints[under], &next = paints[i + 1];
        scale.push_back({limits[i], here.color, next.color, here.opacity, next.opacity});
        under = i + 1;
    }
    RM_figure_s figure;
    fields.paint(scale, &figure);
    if (parms.shows_positive_isocline) fields.draw_contours({above}, black, RM_inherited, &figure);
    if (parms.shows_parting_line) fields.draw_contours({0}, black, RM_inherited, &figure);
    if (parms.shows_negative_isocline) fields.draw_contours({below}, black, RM_inherited, &figure);
    return figure;
}

// ---- Curvature ----
static double measure_curvature(const FCAO_PARM_s& parms, const FaceBend& place) {
    // The normal counts as turned where it points away from the given point, that is, where its
    // dot product with the way to that point is negative.
    const bool is_turned = parms.normal_option == FCAO_PARM_s::towards_point &&
                           dot(place.normal, to_zelt(parms.normal_origin) - place.point) < 0;
    const int side = is_turned ? -1 : 1;
    switch (parms.curvature) {
        case FCAO_PARM_s::gaussian:
            // Turning the normal changes the sign of both curvatures, which cancels in the
            // product, so side isn't needed here.
            return place.greatest * place.least;
        case FCAO_PARM_s::mean:
            return side * (place.greatest + place.least) / 2;
        case FCAO_PARM_s::greatest:
            // Turning the normal also swaps the order of the two: 3 and 1 become -3 and -1, of
            // which the greatest is -1, the old least one negated.
            return is_turned ? -place.least : place.greatest;
        case FCAO_PARM_s::least:
            return is_turned ? -place.greatest : place.least;
        case FCAO_PARM_s::along_u:
            return side * place.along_u;
        case FCAO_PARM_s::along_v:
            return side * place.along_v;
        default: {
            // The cross product of the section plane's normal and the face's normal lies in both
            // the section plane and the tangent plane, so it is the direction in which the section
            // runs over the face. Where the two normals are parallel there is no such direction,
            // and NAN leaves the place out.
            const Vec3 along = cross(unit(to_zelt(parms.section_orientation.z), up), place.normal);
            return length(along) < 1e-6 ? NAN : side * bend_along(place, along);
        }
    }
}

static RM_figure_s draw_curvature(const AO& analysis) {
    const auto parms = analysis.GetParms<FCAO_PARM_s>();
    // The lambda keeps a reference to parms, so parms must be declared before fields and live as
    // long.
    const AO_fields fields(
        analysis.GetTargets(), [&](const FaceBend& place) { return measure_curvature(parms, place); },
        ask_fineness(parms.resolution));
    RM_figure_s figure;
    // Without a measured face the range is still INFINITY to -INFINITY, which is of no use for a
    // scale.
    if (fields.is_empty()) return figure;
    // Gaussian curvature is one over a length squared, the other kinds are one over a length. The
    // tidying and the labels need this power.
    const int power = parms.curvature == FCAO_PARM_s::gaussian ? -2 : -1;
    // A given range wins over the measured one: centre 0.5 and range 1 give 0 to 1.
    const auto [low, high] = parms.range > 0
                                 ? AO_fields::Range{parms.centre - parms.range / 2, parms.centre + parms.range / 2}
                                 : fields.ask_range(power);
    // One count serves both the colour bands and the contours; 0 or less means 10.
    const int count = parms.contours > 0 ? std::min(parms.contours, 200) : 10;
    if (parms.display != FCAO_PARM_s::no_colors)
        fields.paint(AO_make_scale(low, high, parms.display == FCAO_PARM_s::bands ? count : 0), &figure);
    // A face with the same curvature everywhere has low equal to high, and the levels would then
    // fall on one another.
    if (parms.shows_contours && high > low) {
        std::vector<double> levels;
        // The levels lie in the middles of even steps: ten over 0 to 1 give 0.05, 0.15 and so on
        // to 0.95. A shift of 0.5 moves them to the upper ends of the steps, 0.1 to 1, and -0.5 to
        // the lower ends, 0 to 0.9.
        for (int i = 0; i < count; ++i)
            levels.push_back(std::lerp(low, high, (i + 0.5 + std::clamp(parms.contour_shift, -0.5, 0.5)) / count));
        fields.draw_contours(levels, black, RM_inherited, &figure);
    }
    if (parms.shows_zero_contour) fields.draw_contours({0}, white, RM_inherited, &figure);
    // The labels show the extremes found on the faces, even if parms.range sets narrower colours.
    fields.label_extremes(power, &figure);
    return figure;
}

// ---- Face analysis ----
static double measure_radius(int type, const FaceBend& place) {
    // The sharper bend has the smaller radius: curvatures 0.5 and 0.1 give a least radius of 2, a
    // greatest of 10, and 1 / 0.3 from their mean. The mean is taken before the sign goes, so 0.2
    // and -0.2 cancel to an endless radius.
    const double a = std::abs(place.greatest), b = std::abs(place.least);
    const double bend = type == FAAO_PARM_s::least_radius      ? std::max(a, b)
                        : type == FAAO_PARM_s::greatest_radius ? std::min(a, b)
                                                               : std::abs(place.greatest + place.least) / 2;
    constexpr double flat = 1e-9;
    // INFINITY, not NAN: a flat place is still painted, with the colour beyond the upper end,
    // while AO_fields::include keeps it out of the range.
    return bend < flat ? INFINITY : 1 / bend;
}

// Mirrors the direction at the normal. Both point away from the face, and if both have length 1,
// so has the result, which angle_above needs.
static Vec3 reflect(Vec3 to_eye, Vec3 normal) { return 2 * dot(to_eye, normal) * normal - to_eye; }

static double measure_face(const FAAO_PARM_s& parms, const FaceBend& place) {
    const Vec3 direction = unit(to_zelt(parms.direction), up);
    switch (parms.measure) {
        case FAAO_PARM_s::distance:
            return dot(place.point - to_zelt(parms.origin), direction);
        case FAAO_PARM_s::radius:
            return measure_radius(parms.radius_type, place);
        case FAAO_PARM_s::reflection:
            // Subtracting from 90 turns the angle above the plane into the angle from the
            // direction itself, 0 to 180 degrees, the span that make_stripes divides.
            return 90 - angle_above(reflect(unit(to_zelt(parms.view_direction), up), place.normal), direction);
        default:
            return 90 - angle_above(place.normal, direction);
    }
}

// Two stripes give stops at 45, 90 and 135 degrees and so the zones dark, bright, dark, bright.
// Both ends of a zone have the same colour, which makes its edges sharp. The count must be at
// least 1, or there are no stops and nothing is painted.
static std::vector<AO_fields::Stop> make_stripes(int count) {
    constexpr Vector3 dark{0.1, 0.1, 0.12}, bright{0.95, 0.95, 0.97};
    std::vector<AO_fields::Stop> stripes;
    for (int i = 1; i < 2 * count; ++i)
        stripes.push_back({180. * i / (2 * count), i % 2 ? dark : bright, i % 2 ? bright : dark});
    return stripes;
}

static RM_figure_s draw_face(const AO& analysis) {
    const auto parms = analysis.GetParms<FAAO_PARM_s>();
    const bool is_reflection = parms.measure == FAAO_PARM_s::reflection;
    const int stripes = std::clamp(parms.stripes, 1, 100);
    // A zone is 90 / stripes degrees wide, so this tolerance is an eighteenth of it: 0.5 of 9
    // degrees with ten stripes. The 0 for the other measures lets AO_fields derive a tolerance
    // from the values.
    const AO_fields fields(
        analysis.GetTargets(), [&](const FaceBend& place) { return measure_face(parms, place); }, is_reflection ? 6 : 4,
        is_reflection ? 5. / stripes : 0);
    RM_figure_s figure;
    if (fields.is_empty()) return figure;
    if (is_reflection) {
        fields.paint(make_stripes(stripes), &figure);
        return figure;
    }
    // A slope is an angle and has no length in it; a distance and a radius are lengths.
    const int power = parms.measure == FAAO_PARM_s::slope ? 0 : 1;
    // Limits that are equal or reversed count as not given, and the measured range is used.
    const auto [low, high] = parms.low < parms.high ? AO_fields::Range{parms.low, parms.high} : fields.ask_range(power);
    fields.paint(AO_make_scale(low, high, std::min(parms.bands, 200)), &figure);
    fields.label_extremes(power, &figure);
    return figure;
}

// ---- Highlight lines ----
// Where the light that comes to a place crosses the lights' plane, across the lights; or its angle to that plane.
static double measure_light(const HPAO_PARM_s& parms, const FaceBend& place) {
    // The plane's y serves only to find the normal, so it needn't be perpendicular to x, just not
    // parallel to it.
    const Vec3 x = unit(to_zelt(parms.light_plane.x), {1, 0, 0}),
               normal = unit(cross(x, to_zelt(parms.light_plane.y)), up);
    if (parms.reflection_type == HPAO_PARM_s::by_angle) return 90 - angle_above(place.normal, normal);
    // Both choices have length 1, so the result is a true distance from the plane's origin, in the
    // same measure as light_positions.
    const Vec3 across = parms.light_orientation == 0 ? cross(normal, x) : x;
    const Vec3 ray = parms.reflection_type == HPAO_PARM_s::from_view
                         ? reflect(unit(to_zelt(parms.view_direction), normal), place.normal)
                         : place.normal;
    constexpr double grazing = 0.05;
    const double towards = dot(ray, normal);
    // A ray within about 3 degrees of the lights' plane meets it very far away, or nowhere if
    // towards is 0, and neighbouring places would give wildly different numbers.
    if (std::abs(towards) < grazing) return NAN;
    const Vec3 from = place.point - to_zelt(parms.light_plane.origin);
    // Solves for the point of the ray that lies in the plane: from a place 10 below it, with
    // towards 0.5, the way is 20.
    const double way = -dot(from, normal) / towards;  // to either side: the lights may well stand in the face
    return dot(from + way * ray, across);
}

static std::vector<AO_fields::Stop> make_lights(const HPAO_PARM_s& parms, std::vector<double> lights) {
    // The scale is searched by bisection and needs ascending stops, while the lights may come in
    // any order. The vector is a copy, so the caller's order stays.
    std::ranges::sort(lights);
    const bool has_colors = parms.dark_color != parms.bright_color;
    const Vector3 dark = has_colors ? parms.dark_color : Vector3{0.1, 0.1, 0.12},
                  bright = has_colors ? parms.bright_color : Vector3{0.95, 0.95, 0.97};
    double width = parms.light_width;
    // With lights at 0, 10 and 30, a width of 15 exceeds the gap of 10 and becomes 5, which then
    // also fits the gap of 20. A width that isn't given starts at half the first gap.
    for (std::size_t i = 1; i < lights.size(); ++i) {  // so that they don't run into each other
        const double gap = lights[i] - lights[i - 1];
        if (width <= 0 || width > gap) width = gap / 2;
    }
    if (width <= 0) width = 1;
    // With width 4 and diffuseness 0.5, soft is 1: dark up to -2, bright from -1 to 1, dark again
    // from 2. The limit of 0.99 keeps the two bright stops apart and in order.
    const double soft = std::clamp(parms.light_diffuseness, 0., 0.99) * width / 2;
    std::vector<AO_fields::Stop> scale;
    for (const double light : lights) {
        if (soft > 0) {
            scale.push_back({light - width / 2, dark, dark});
            scale.push_back({light - width / 2 + soft, bright, bright});
            scale.push_back({light + width / 2 - soft, bright, bright});
            scale.push_back({light + width / 2, dark, dark});
        } else {
            scale.push_back({light - width / 2, dark, bright});
            scale.push_back({light + width / 2, bright, dark});
        }
    }
    return scale;
}

static RM_figure_s draw_highlights(const AO& analysis) {
    const auto parms = analysis.GetParms<HPAO_PARM_s>();
    RM_figure_s figure;
    const std::vector<double>& lights =
        parms.reflection_type == HPAO_PARM_s::by_angle ? parms.iso_angles : parms.light_positions;
    // Must come before minmax, which isn't defined for an empty list.
    if (lights.empty()) return figure;
    const auto [low, high] = std::ranges::minmax(lights);
    const double gap = lights.size() > 1 ? (high - low) / (lights.size() - 1) : 0;
    // With lights at 0, 10 and 20 and width 2, the margin is 10: numbers are held within -10 to
    // 30, and the tolerance is 0.5. The margin reaches past the edges of the outer stripes, so the
    // clamping doesn't move them. The floor of 1e-3 keeps the tolerance above 0, which would ask
    // for the derived one.
    const double margin = std::max({gap, parms.light_width, 1e-3});
    const AO_fields fields(
        analysis.GetTargets(),
        [&](const FaceBend& place) {  // what lies far beside the lights needs no finer mesh
            const double at = measure_light(parms, place);
            return std::isnan(at) ? at : std::clamp(at, low - margin, high + margin);
        },
        ask_fineness(parms.resolution) + 1, 0.05 * margin);
    if (parms.light_type == HPAO_PARM_s::stripes) {
        fields.paint(make_lights(parms, lights), &figure);
        return figure;
    }
    const OBJ_PREFS_ao_data_s looks = OBJ_MOD_ask_ao_data_of(analysis.tag());
    // The first entry of looks is used as the colour of the lines, the one after it as their font.
    fields.draw_contours(lights, looks[OBJ_hpao], looks[OBJ_hpao + 1], &figure);
    return figure;
}

// Places them evenly about the middle: four with step 2 about 0 are -3, -1, 1, 3, and three are
// -2, 0, 2. A count of 0 or less gives an empty list.
std::vector<double> AO_spread(int count, double middle, double step) {
    std::vector<double> places;
    for (int i = 0; i < count; ++i) places.push_back(middle + (i - (count - 1) / 2.) * step);
    return places;
}

// Moves the lights' plane along its own normal, away from the middle of the targets by the longest
// side of their box. The plane's x and y must be set before the call, since they give that normal
// and aren't changed here.
void AO_put_lights_above(const std::vector<tag_t>& targets, HPAO_PARM_s* parms) {
    MSAO_PARM_s::Plane middle;
    const MSAO_size_s size = MSAO_calc_plane_n_size(true, targets, &middle);
    double reach = 0;
    for (int i = 0; i < 3; ++i) reach = std::max(reach, size.upper[i] - size.lower[i]);
    MSAO_PARM_s::Plane& lights = parms->light_plane;
    lights.origin = middle.origin + reach * VEC3_cross(lights.x, lights.y);
    // A reach of 100 and four lights give a spacing of 25 and positions -37.5, -12.5, 12.5, 37.5,
    // which measure_light counts from the plane's origin. The max avoids dividing by 0 lights.
    parms->light_spacing = reach / std::max(parms->lights, 1);
    parms->light_positions = AO_spread(parms->lights, 0, parms->light_spacing);
}

// The draw functions are static, so these objects, which pair them with their kinds, are the only
// way to them from outside.
static const AO_drawing draft{AO_draft, draw_draft}, curvature{AO_face_curvature, draw_curvature},
    face{AO_face, draw_face}, highlights{AO_highlight_lines, draw_highlights};
