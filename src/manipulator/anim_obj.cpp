// The methods of curve and surface animations. Both are polylines to bound and to hit.
#include <algorithm>
#include <cmath>

#include "src/manipulator/anim_surface.h"
#include "viewkit/disp_obj_pipes.h"
#include "viewkit/dss_polyline.h"
#include "viewkit/face_lines.h"

using namespace QDS;
using Animation = ANIM_OBJ_animation;
using Math::Point3;

int ANIM_OBJ_grid_line_number(int grid_type) {
    static constexpr int lines[] = {0, 10, 20, 40, 80, 100, 140}, usual = 2;
    // Types outside 0 to 6 take the entry at index 2, so -1 and 7 both give 20 lines. Type 0 gives
    // 0, which callers read as having no grid of its own.
    return lines[grid_type >= 0 && grid_type < std::ssize(lines) ? grid_type : usual];
}

// ---- Geometry ----
Point3 ANIM__clean(const Zelt::Vec3& point) {
    // Coordinates within the tolerance of zero become exactly 0, each one by itself.
    const auto clean = [](double x) { return std::abs(x) <= VEC3_length_tolerance ? 0 : x; };
    return {clean(point.x), clean(point.y), clean(point.z)};
}

const Zelt::Facets* ANIM__ask_facets(const Animation& animation) {
    // A representation set on the animation wins, and 0 leaves the choice to the facet flag. A
    // null result tells callers to work from the surface.
    const int representation = animation.GetRepresentation();
    return (representation ? representation : animation.GetFacetFlag()) == Animation::facets ? animation.GetFacets()
                                                                                             : nullptr;
}

ANIM_surface::ANIM_surface(const Animation& animation)
    : geometry(animation.GetGeometry()), form(Zelt::form(geometry.face)), spline(Zelt::bsurface(geometry.face)) {}

// Takes shares from 0 to 1, not parameters: with u0 = 2 and u1 = 6, a u of 0.25 is evaluated at 3.
Point3 ANIM_surface::at(double u, double v) const {
    return ANIM__clean(
        Zelt::evaluate(geometry.face, std::lerp(form->u0, form->u1, u), std::lerp(form->v0, form->v1, v))->point);
}

ANIM_lines ANIM_surface::ask_grid(int in_u, int in_v) const {
    // Without a form the grid is empty and nothing is evaluated. Otherwise both counts must be at
    // least 2, as the steps divide by the count less one; 11 lines lie at 0, 0.1 and so on up to
    // 1.
    ANIM_lines grid(form ? in_u : 0);
    for (int u = 0; u < std::ssize(grid); ++u)
        for (int v = 0; v < in_v; ++v) grid[u].push_back(at(u / (in_u - 1.0), v / (in_v - 1.0)));
    return grid;
}

static ANIM_polyline trace_curve(const Animation& animation, int pieces) {
    const Zelt::Shape curve = animation.GetCurve();
    const auto form = Zelt::form(curve);
    ANIM_polyline points;
    // Gives one point more than there are pieces, so both ends are included. A curve without a
    // form gives no points.
    for (int i = 0; form && i <= pieces; ++i)
        points.push_back(ANIM__clean(Zelt::evaluate(curve, std::lerp(form->u0, form->u1, double(i) / pieces))->point));
    return points;
}

// Null when the object carries no data; the methods below test this before they ask for lines.
static const Animation* ask_animation(tag_t object) { return static_cast<Animation*>(DISP_OBJ_ask_appl_data(object)); }

// A vertex of facets is a line without length.
static ANIM_lines ask_lines_to_pick(tag_t object) {
    // Ten pieces are enough for bounding and picking, while draw traces a curve with 64.
    constexpr int usual = 10;
    // Limits the work on large splines: 80 by 6 poles are picked through a grid of 50 by 6.
    constexpr std::size_t most = 50;
    const Animation& animation = *ask_animation(object);
    if (DISP_OBJ_ask_type(object) == ANIM_OBJ_CURVE_TYPE) return {trace_curve(animation, usual)};
    if (const Zelt::Facets* facets = ANIM__ask_facets(animation)) {
        ANIM_lines vertices;
        for (const Zelt::Vec3& point : facets->points) vertices.emplace_back(2, ANIM__clean(point));
        return vertices;
    }
    const ANIM_surface surface(animation);
    const auto& poles = surface.spline->poles;
    return DSS_ask_rows_and_columns(
        surface.spline ? surface.ask_grid(std::min(poles.size(), most), std::min(poles.front().size(), most))
                       : surface.ask_grid(usual, usual));
}

// ---- Methods ----
static bool ask_bounding_box(tag_t object, void*, tag_t, DISP_OBJ_box_s* box) {
    if (!ask_animation(object)) return false;
    bool is_first = true;
    for (const ANIM_polyline& line : ask_lines_to_pick(object))
        for (const Point3& point : line) {
            *box = is_first ? DISP_OBJ_box_s{point, point} : DISP_OBJ_unite_boxes(*box, {point, point});
            is_first = false;
        }
    return true;
}

static bool ask_distance_squared(tag_t object, void*, DISP_OBJ_pick_s* pick) {
    if (!ask_animation(object)) return false;
    bool is_hit = false;
    // The operator does not short-circuit, so later lines are still measured after a hit and can
    // update the pick.
    for (const ANIM_polyline& line : ask_lines_to_pick(object))
        is_hit |= DISP_OBJ_ask_distance_squared_for_polyline(line, pick);
    return is_hit;
}

static bool test_selection_region(tag_t object, void*, const DISP_OBJ_region_s& region) {
    if (!ask_animation(object)) return false;
    const auto passes = [&](const ANIM_polyline& line) {
        return DISP_OBJ_test_selection_region_for_polyline(line, region);
    };
    const ANIM_lines lines = ask_lines_to_pick(object);
    // An object is inside or outside only if all its lines are; for other criteria one line is
    // enough. With no lines at all the first kind passes and the second does not.
    const bool wholly = region.criterion == DISP_OBJ_outside || region.criterion == DISP_OBJ_inside;
    return wholly ? std::ranges::all_of(lines, passes) : std::ranges::any_of(lines, passes);
}

static bool draw(tag_t object, void*, const DISP_OBJ_context_s& context) {
    constexpr int smooth = 64;
    const Animation* animation = ask_animation(object);
    // Returns false in other passes, so the object is drawn once and not again for each pass.
    if (!animation || context.pass != DISP_OBJ_normal_pass) return false;
    if (DISP_OBJ_ask_type(object) == ANIM_OBJ_SURFACE_TYPE) return ANIM__draw_surface(*animation, context);
    const ANIM_polyline points = trace_curve(*animation, smooth);
    if (!points.empty()) DSS_PRIM_draw_polyline(points, context.style);
    return !points.empty();
}

void ANIM_OBJ_ask_default_disp_obj_methods(int type, int, DISP_OBJ_object_methods_s* methods) {
    // For other types the table is left untouched.
    if (type != ANIM_OBJ_CURVE_TYPE && type != ANIM_OBJ_SURFACE_TYPE) return;
    methods->ask_bounding_box = ask_bounding_box;
    methods->ask_default_attributes = nullptr;
    methods->ask_type_name = [](tag_t object) {
        return DISP_OBJ_ask_type(object) == ANIM_OBJ_CURVE_TYPE ? "Curve Animation" : "Surface Animation";
    };
    methods->ask_distance_squared = ask_distance_squared;
    methods->draw = draw;
    methods->test_selection_region = test_selection_region;
}

// The initialiser is there for its effect: it registers both types while static objects are set
// up, so no call from elsewhere is needed.
[[maybe_unused]] static const bool registered = [] {
    for (const int type : {ANIM_OBJ_CURVE_TYPE, ANIM_OBJ_SURFACE_TYPE})
        DISP_OBJ_register_default_methods(type, ANIM_OBJ_ask_default_disp_obj_methods);
    return true;
}();
