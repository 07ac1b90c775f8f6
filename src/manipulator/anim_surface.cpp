// Drawing a surface animation: wires or a mesh by the view's display mode, then knot lines and poles.
#include "src/manipulator/anim_surface.h"

#include <algorithm>
#include <cmath>

#include "modelaid/looks.h"
#include "modelaid/px.h"
#include "viewkit/dss_polyline.h"
#include "viewkit/face_lines.h"
#include "viewkit/view.h"

using namespace QDS;
using Math::Point3;

namespace {

constexpr int studio_mode = 4;        // beyond VIEW_display_mode_e
// The values also index the knots and limits in draw_knot_lines, where 0 stands for u and 1 for v,
// so their order must stay.
enum Direction { along_v, along_u };  // of a line on the surface: the first has its u fixed
// A traced line has 33 points. draw_trimmed samples the face at the same steps and relies on the
// indices matching.
constexpr int pieces_of_a_line = 32;

double ask_length(const ANIM_polyline& line) {
    double length = 0;
    // A line with fewer than two points has length 0.
    for (std::size_t i = 1; i < line.size(); ++i) length += VEC3_mag(line[i] - line[i - 1]);
    return length;
}

// Made for one drawing of one animation in one view. What depends on the view, the face and the
// facets is worked out on construction, and the drawing methods only read it. The animation is
// held by reference and must outlive the painter.
class Painter {
public:
    Painter(const ANIM_OBJ_animation& animation, const DISP_OBJ_context_s& context)
        : m_animation(animation), m_view(context.view), m_style(context.style) {}

    bool draw() const {
        if (!m_surface.form && !m_facets) return false;
        const bool has_knots = has_knot_flag() || m_animation.ShowsKnotLines();
        const int kind = ask_mesh_kind();
        // In wire mode, knot lines take the place of the wires and then have to bring the boundary
        // with them. Facets without a grid are the exception: draw_wires already gives them the
        // boundary, so the knot lines come without it.
        const bool lacks_boundary = !kind && has_knots && (!m_facets || has_grid());
        if (kind)
            draw_mesh(kind);
        else if (!lacks_boundary)
            draw_wires();
        if (has_knots) draw_knot_lines(lacks_boundary);
        if (m_animation.ShowsPoles()) draw_poles();
        return true;
    }

private:
    bool has_knot_flag() const { return m_face && LOOK_ask(m_face, LOOK_knots) == 1; }
    // False for grid type 0 alone, since types outside the table fall back to 20 lines.
    bool has_grid() const { return ANIM_OBJ_grid_line_number(m_animation.GetGridType()); }
    static int ask_mode(tag_t view) { return TAG_ask<VIEW_view>(view)->display_mode; }
    // Null for a face without an entry. The pointer leads into the shared settings, so it should
    // not be kept.
    const ANIM_OBJ_material_s* ask_material() const {
        const auto found = ANIM_OBJ_settings().materials.find(m_face);
        return found == ANIM_OBJ_settings().materials.end() ? nullptr : &found->second;
    }

    int ask_mesh_kind() const {  // 0: wires
        // In a partly shaded view facets are always a mesh, while a surface is one only if it is
        // shaded in this very view.
        if (m_mode == VIEW_partly_shaded) return m_facets || m_animation.IsShaded(m_view) ? ANIM_OBJ_shaded : 0;
        if (m_mode == VIEW_face_analysis) return m_animation.IsInAnalysis() ? ANIM_OBJ_analysed : 0;
        // Texture needs a material that has one; without a material the plain studio kind is used.
        if (m_mode == studio_mode)
            return ask_material() && ask_material()->has_texture ? ANIM_OBJ_textured : ANIM_OBJ_studio;
        return m_mode == VIEW_shaded ? ANIM_OBJ_shaded : 0;
    }

    int ask_translucency() const {
        constexpr int of_materials[] = {0, 150, 200}, wholly = 255, percent = 100;
        // Wires and animations without a face are opaque.
        if (!m_face || !m_is_shaded) return 0;
        if (m_mode != studio_mode) return m_animation.GetTranslucency().value_or(0);
        // Material values run to 255 and are brought to percent by whole number division: 150
        // becomes 58 and 200 becomes 78. Without a material the face's own translucency counts.
        return ask_material() ? of_materials[ask_material()->transparency] * percent / wholly
                              : LOOK_ask(m_face, LOOK_translucency);
    }

    // ---- The grid ----
    ANIM_polyline trace(Direction direction, double fixed) const {
        ANIM_polyline line;
        for (int i = 0; i <= pieces_of_a_line; ++i) {
            const double running = double(i) / pieces_of_a_line;
            line.push_back(direction == along_v ? m_surface.at(fixed, running) : m_surface.at(running, fixed));
        }
        return line;
    }

    ANIM_lines make_grid() const {
        constexpr int least_shaded = 20, least_wires = 10, too_few_to_thin = 5;
        constexpr double slender = 5;
        int count = ANIM_OBJ_grid_line_number(m_animation.GetGridType());
        // Grid type 0 still needs a grid here: 20 lines when shaded, 10 as wires.
        if (!count) count = m_is_shaded ? least_shaded : least_wires;
        // The analysis grid replaces the count when the work view shows face analysis, whichever
        // view is being drawn. Type 1 gives 11 lines; type 0 would give 1 and is raised to 2, the
        // least ask_grid can divide by.
        if (m_animation.IsInAnalysis() && ask_mode(DSS_VIEW_ask_work_view()) == VIEW_face_analysis)
            count = std::max(2, ANIM_OBJ_grid_line_number(ANIM_OBJ_settings().analysis_grid_type) + 1);
        // Thinning is kept to splines with visible grid lines, more than five of them, and open in
        // both directions.
        const bool adapts = m_animation.ShowsGridLines() && m_surface.spline && count > too_few_to_thin &&
                            !std::ranges::count(m_surface.geometry.closed, 1);
        if (!adapts) return m_surface.ask_grid(count, count);

        const auto longer = [this](Direction way) {
            // Compares the two opposite edges and takes the longer, so an edge shrunk to a point
            // does not decide the length.
            return std::max(ask_length(trace(way, 0)), ask_length(trace(way, 1)));
        };
        const double in_u = longer(along_u), in_v = longer(along_v);
        const auto thinned = [&](double own, double other) {
            // With 20 lines and edges of 1 in u and 6 in v, u is thinned to 20 / 3 + 1 = 7 and v
            // keeps 20. A direction of almost no length is not thinned.
            return own > VEC3_length_tolerance && other > slender * own ? count / 3 + 1 : count;
        };
        return m_surface.ask_grid(thinned(in_u, in_v), thinned(in_v, in_u));
    }

    void draw_boundary(const DSS_style_s& style) const {
        // Share 0 and share 1 in both directions give the four edges. Facets without a surface
        // form have none to draw.
        for (const Direction direction : {along_v, along_u})
            for (const int side : {0, 1})
                if (m_surface.form) DSS_PRIM_draw_polyline(trace(direction, side), style);
    }

    void draw_wires() const {
        if (m_facets && !has_grid()) return draw_boundary(m_style);
        if (m_facets) {
            // The first corner is repeated to close the outline.
            for (const auto& [a, b, c] : ask_triangles()) DSS_PRIM_draw_polyline({a, b, c, a}, m_style);
            return;
        }
        const ANIM_lines grid = make_grid();
        ANIM_lines lines = DSS_ask_rows_and_columns(grid);
        // Rows come first in lines and columns after them, so lines[grid.size()] is the first
        // column. That leaves the four outer lines. The new list is complete before lines is
        // overwritten.
        if (!m_animation.ShowsGridLines()) lines = {grid.front(), grid.back(), lines[grid.size()], lines.back()};
        for (const ANIM_polyline& line : lines) DSS_PRIM_draw_polyline(line, m_style);
    }

    // ---- The mesh ----
    std::vector<std::array<Point3, 3>> ask_triangles() const {
        std::vector<std::array<Point3, 3>> triangles;
        if (m_facets) {
            const auto at = [this](int vertex) { return ANIM__clean(m_facets->points[vertex]); };
            for (const auto& [a, b, c] : m_facets->triangles) triangles.push_back({at(a), at(b), at(c)});
            return triangles;
        }
        const ANIM_lines grid = make_grid();
        for (std::size_t u = 1; u < grid.size(); ++u)
            for (std::size_t v = 1; v < grid[u].size(); ++v) {
                // Each cell is cut along the diagonal from its lower to its upper corner, and both
                // halves turn the same way, which draw_mesh relies on. A grid of 20 by 20 gives 19
                // * 19 * 2 = 722 triangles.
                triangles.push_back({grid[u - 1][v - 1], grid[u][v - 1], grid[u][v]});
                triangles.push_back({grid[u - 1][v - 1], grid[u][v], grid[u - 1][v]});
            }
        return triangles;
    }

    bool is_reversed() const {
        const auto form = Zelt::form(m_kernel_face);
        // Without a face to evaluate, the sense stored with the animation decides.
        if (!form) return m_animation.GetNormalSense() < 0;
        const auto middle = Zelt::evaluate(m_kernel_face, (form->u0 + form->u1) / 2, (form->v0 + form->v1) / 2);
        // The cross product is the normal by parameters. A negative dot product with the face's
        // normal at the middle means that the two point to opposite sides.
        return dot(cross(middle->along_u, middle->along_v), middle->normal) < 0;
    }

    void draw_mesh(int kind) const {
        DSS_style_s style = m_style;
        style.translucency = ask_translucency();
        const bool reversed = is_reversed();
        // Taken by value, because the corners may be swapped.
        for (auto corners : ask_triangles()) {
            // Exchanging two corners turns the triangle round, so its front agrees with the normal
            // of the face.
            if (reversed) std::swap(corners[1], corners[2]);
            DSS_PRIM_draw_facet(corners.data(), kind, style);
        }
    }

    // ---- Knot lines ----
    static DSS_style_s by_continuity(int continuity, DSS_style_s style) {
        constexpr int thin = 2;
        style.font = DSS_ask_knot_font(continuity);
        style.width = thin;
        return style;
    }

    // Only where the face is, at the same parameters.
    void draw_trimmed(Direction direction, double fixed, const DSS_style_s& style) const {
        constexpr double on_the_face = 1e-5;
        const Zelt::Form form = *Zelt::form(m_kernel_face);
        const ANIM_polyline whole = trace(direction, fixed);
        // Starts with one empty run, so that back() is valid at the first sample.
        ANIM_lines runs(1);
        for (int i = 0; i <= pieces_of_a_line; ++i) {
            double u = fixed, v = double(i) / pieces_of_a_line;
            // For a line along v, u is the fixed share; a line along u needs the two the other way
            // round.
            if (direction == along_u) std::swap(u, v);
            const auto spot =
                Zelt::evaluate(m_kernel_face, std::lerp(form.u0, form.u1, u), std::lerp(form.v0, form.v1, v));
            // Evaluation goes by parameters alone, so the spot may lie beyond the trimmed edge.
            // Projecting it to the face then moves it, and a shift above 1e-5 counts as off the
            // face. Runs therefore end at a sample, not exactly at the edge.
            if (length(Zelt::project(m_kernel_face, spot->point)->point - spot->point) <= on_the_face)
                runs.back().push_back(whole[i]);
            else
                runs.emplace_back();
        }
        // Samples on, on, off, off, on leave runs of 2, 0 and 1 points, and just the first is
        // drawn, as a line needs two.
        for (const ANIM_polyline& run : runs)
            if (run.size() > 1) DSS_PRIM_draw_polyline(run, style);
    }

    void draw_knot_lines(bool with_boundary) const {
        DSS_style_s style = m_style;
        // Colour and font come from the whole that the face belongs to. by_continuity replaces the
        // font for knot lines, so that font is seen on the boundary only.
        if (const auto* face = PART_ask_shown<RM_entity>(m_face); m_kernel_face && face && face->GetWhole()) {
            style.colour = face->GetWhole()->GetColor();
            style.font = face->GetWhole()->GetFont();
        }
        // When there is a face, its own flag must ask for knot lines. If only the animation asks
        // for them, this method draws at most the boundary.
        const bool has_lines = !m_kernel_face || has_knot_flag();
        const bool trimmed = m_kernel_face && has_lines && ANIM_OBJ_settings().trimmed;
        const double limits[2][2] = {{m_surface.form->u0, m_surface.form->u1},
                                     {m_surface.form->v0, m_surface.form->v1}};
        for (const Direction direction : {along_v, along_u})
            for (const auto& [parameter, continuity] : m_surface.spline->knots[direction]) {
                // Turns the knot's parameter into a share for trace: a knot at 3 between 1 and 5
                // gives 0.5.
                const double fixed = (parameter - limits[direction][0]) / (limits[direction][1] - limits[direction][0]);
                // Knots outside the surface's range and those with a negative continuity are left
                // out.
                if (!has_lines || fixed < 0 || fixed > 1 || continuity < 0) continue;
                if (trimmed)
                    draw_trimmed(direction, fixed, by_continuity(continuity, style));
                else
                    DSS_PRIM_draw_polyline(trace(direction, fixed), by_continuity(continuity, style));
            }
        if (!with_boundary) return;
        // Without trimming the boundary is the four edges of the surface. With it, the animation's
        // parameter lines are used, whose pairs are shares like those of trace.
        if (!trimmed) return draw_boundary(style);
        for (const ANIM_OBJ_animation::Parameters& row : m_animation.GetParameterLines()) {
            ANIM_polyline line;
            for (const auto& [u, v] : row) line.push_back(m_surface.at(u, v));
            DSS_PRIM_draw_polyline(line, style);
        }
    }

    // ---- Poles ----
    void draw_poles() const {
        const ANIM_OBJ_settings_s& settings = ANIM_OBJ_settings();
        ANIM_lines poles;
        for (const auto& row : m_surface.spline->poles)
            std::ranges::transform(row, std::back_inserter(poles.emplace_back()), ANIM__clean);
        for (const ANIM_polyline& line : DSS_ask_pole_net(poles, m_surface.spline->closed))
            DSS_PRIM_draw_polyline(
                line, {settings.polyline_colour.value_or(m_animation.GetColour()), settings.polyline_font});
        // Marker 0 means that the net is drawn without marks at the poles.
        if (!settings.pole_marker) return;
        for (const ANIM_polyline& row : poles)
            for (const Point3& pole : row)
                DSS_PRIM_draw_offset_marker(pole, settings.pole_marker,
                                            {settings.pole_colour.value_or(m_animation.GetColour())});
    }

    // The initialisers below run in the order of declaration and use members above them: m_mode
    // needs m_view, m_is_shaded needs m_mode, and m_kernel_face needs m_face. Changing the order
    // would read members not yet set.
    const ANIM_OBJ_animation& m_animation;
    const tag_t m_view;
    const DSS_style_s m_style;
    const int m_mode = ask_mode(m_view);
    // In a partly shaded view the animation decides for itself. Otherwise the modes from
    // VIEW_shaded up to studio_mode count as shaded, so this depends on the numeric order of the
    // modes.
    const bool m_is_shaded =
        m_mode == VIEW_partly_shaded ? m_animation.IsShaded(m_view) : m_mode >= VIEW_shaded && m_mode <= studio_mode;
    const ANIM_surface m_surface{m_animation};
    const Zelt::Facets* const m_facets = ANIM__ask_facets(m_animation);
    const tag_t m_face = m_animation.GetFace();
    // Null without a face, which the knot line code takes as a surface standing on its own.
    const Zelt::Shape m_kernel_face = m_face ? PX_ask_seen_shape(m_face) : nullptr;
};

}  // namespace

bool ANIM__draw_surface(const ANIM_OBJ_animation& animation, const DISP_OBJ_context_s& context) {
    // The result is false when there was neither a surface form nor facets to draw.
    return Painter(animation, context).draw();
}
