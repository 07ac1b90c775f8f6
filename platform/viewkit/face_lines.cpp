/*
 * Turns faces and splines into polylines for display. Grid and knot lines are described as cuts,
 * each at a share between 0 and 1 of the face's range in u or v, and go through cut(), which
 * slices the face and may return several pieces for one cut. Pole lines need no slicing: they join
 * the poles of the spline or surface directly.
 */
#include "viewkit/face_lines.h"

#include <algorithm>

#include "numerix/to_zelt.h"
#include "zelt/bsurface.h"
#include "zelt/curve_tools.h"
#include "zelt/mesh.h"
#include "zelt/slices.h"

using namespace QDS;

// Meshes and slices are asked of this shape, and the face's own shape is then looked up within it.
static const RM_entity& ask_whole(const RM_entity& face) { return face.GetWhole() ? *face.GetWhole() : face; }

static DSS_polyline_t to_polyline(const std::vector<Zelt::Vec3>& points) {
    DSS_polyline_t line;
    std::ranges::transform(points, std::back_inserter(line), [](const Zelt::Vec3& at) { return Math::to_point(at); });
    return line;
}

static std::vector<std::vector<Zelt::Track>> cut(const RM_entity& face, const std::vector<Zelt::Cut>& cuts) {
    if (cuts.empty()) return {};
    return Zelt::slices({{face.GetShape(), ask_whole(face).GetShape()}}, cuts).value;
}

std::vector<DSS_polyline_t> DSS_ask_grid_lines(const RM_entity& face, int fixed_u, int fixed_v) {
    std::vector<Zelt::Cut> cuts;
    const auto spread = [&](Zelt::Cut::Kind kind, int wanted) {
        constexpr int most = 1000;  // more of them run together on any screen
        const int count = std::min(wanted, most);
        // Dividing by count + 1 keeps the lines off the borders: three lines lie at 0.25, 0.5 and
        // 0.75. A count of zero or less gives none.
        for (int i = 1; i <= count; ++i) cuts.push_back({.kind = kind, .value = i / (count + 1.)});
    };
    spread(Zelt::Cut::fixed_u, fixed_u);
    spread(Zelt::Cut::fixed_v, fixed_v);
    std::vector<DSS_polyline_t> lines;
    for (const auto& pieces : cut(face, cuts))
        for (const Zelt::Track& piece : pieces) lines.push_back(to_polyline(piece.points));
    return lines;
}

// ---- Splines ----
static bool is_spline_face(const RM_entity& object) {
    const auto form = Zelt::form(object.GetShape());
    return form && form->kind == Zelt::a_spline_face;
}

int DSS_ask_knot_font(int continuity) {
    constexpr int fonts[] = {RM_solid_font, RM_dashed_font, RM_dotted_font};
    // Continuity 0 or less is solid, 1 dashed, 2 or more dotted.
    return fonts[std::clamp<int>(continuity, 0, std::size(fonts) - 1)];
}

std::vector<DSS_knot_line_s> DSS_ask_knot_lines(const RM_entity& face) {
    const auto mesh = Zelt::mesh(ask_whole(face).GetShape());
    if (!mesh || !is_spline_face(face)) return {};
    const Zelt::BSurface surface = Zelt::bsurface(face.GetShape()).value;
    const auto& places = (*mesh)->of(face.GetShape()).places;
    std::vector<Zelt::Cut> cuts;
    std::vector<int> fonts;
    for (const int direction : {0, 1}) {
        if (places.empty()) break;
        // The range comes from the mesh points of this face, so knots of the surface that lie
        // beyond the face get shares outside 0 to 1 and drop out below.
        const auto [low, high] = std::ranges::minmax(places, {}, [=](const auto& place) { return place[direction]; });
        for (const auto& [parameter, continuity] : surface.knots[direction]) {
            // With a range from 2 to 6, a knot at 3 has the share 0.25.
            const double share = (parameter - low[direction]) / (high[direction] - low[direction]);
            constexpr double border = 1e-9;  // has an edge already
            // Written as a negation so that NaN is skipped too, which a range without width yields
            // for a knot right on it.
            if (!(share > border && share < 1 - border)) continue;
            cuts.push_back({.kind = direction ? Zelt::Cut::fixed_v : Zelt::Cut::fixed_u, .value = share});
            // Fonts grow in step with cuts: fonts[i] belongs to cuts[i], and the loop below relies
            // on the slices coming back in that order.
            fonts.push_back(DSS_ask_knot_font(continuity));
        }
    }
    std::vector<DSS_knot_line_s> lines;
    const auto found = cut(face, cuts);
    for (std::size_t i = 0; i < found.size(); ++i)
        for (const Zelt::Track& piece : found[i]) lines.push_back({to_polyline(piece.points), fonts[i]});
    return lines;
}

std::vector<DSS_polyline_t> DSS_ask_rows_and_columns(const std::vector<DSS_polyline_t>& grid) {
    std::vector<DSS_polyline_t> lines = grid;
    // The first row sets the number of columns, so no other row may be shorter. Two rows of three
    // points give five lines: the two rows, then three columns of two points.
    for (std::size_t column = 0; !grid.empty() && column < grid.front().size(); ++column) {
        DSS_polyline_t& line = lines.emplace_back();
        for (const DSS_polyline_t& row : grid) line.push_back(row[column]);
    }
    return lines;
}

std::vector<DSS_polyline_t> DSS_ask_pole_net(const std::vector<DSS_polyline_t>& poles, const bool (&closed)[2]) {
    std::vector<DSS_polyline_t> lines = DSS_ask_rows_and_columns(poles);
    // The rows come first in lines and run in v, so they ask closed[1]; the columns after them run
    // in u and ask closed[0]. Changing the order in DSS_ask_rows_and_columns would close the wrong
    // lines.
    for (std::size_t i = 0; i < lines.size(); ++i)
        if (const bool runs_in_v = i < poles.size(); closed[runs_in_v]) lines[i].push_back(lines[i].front());
    return lines;
}

std::vector<DSS_polyline_t> DSS_ask_pole_lines(const RM_entity& object) {
    if (object.GetType() == RM_spline) return {to_polyline(Zelt::poles(object.GetShape()).value)};
    if (!is_spline_face(object)) return {};
    const Zelt::BSurface surface = Zelt::bsurface(object.GetShape()).value;
    std::vector<DSS_polyline_t> poles;
    std::ranges::transform(surface.poles, std::back_inserter(poles), to_polyline);
    return DSS_ask_pole_net(poles, surface.closed);
}
