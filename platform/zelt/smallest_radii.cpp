// The tightest places of a face: samples all over it and along its border, and a walk uphill from the best of them.
#include <BRepAdaptor_Surface.hxx>
#include <BRepTools.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <Geom2d_Curve.hxx>
#include <TopExp_Explorer.hxx>
#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

#include "zelt/face_facts.h"
#include "zelt/kernel.h"

namespace QDS::Zelt {

namespace {

constexpr double flat = 1e-9;  // what bends less is taken for rounding

template <std::size_t size> using Place = std::array<double, size>;

// From a place to the nearest peak, in ever smaller steps.
template <std::size_t size> Place<size> climb(Place<size> at, Place<size> step, auto height) {
    constexpr int halvings = 28, most_moves = 1000;
    double top = height(at);
    for (int halving = 0, moves = 0; halving < halvings && moves < most_moves;) {
        Place<size> best = at;
        for (int way = 1; way < std::pow(3, size); ++way) {  // to all sides, corners too
            Place<size> next = at;
            for (std::size_t i = 0, rest = way; i < size; ++i, rest /= 3)
                next[i] += (int(rest % 3 + 1) % 3 - 1) * step[i];
            if (const double here = height(next); here > top) top = here, best = next;
        }
        if (best == at) {
            for (double& one : step) one /= 2;
            ++halving;
        }
        at = best, ++moves;
    }
    return at;
}

class BendSearch {
public:
    explicit BendSearch(const TopoDS_Face& face);
    std::optional<Bend> find(int side);  // 1: towards the normal, -1: away from it

private:
    double bend_at(double u, double v) const;
    void offer(double u, double v);
    void search_inside();
    void search_border();

    const TopoDS_Face& m_face;
    const BRepAdaptor_Surface m_surface;
    const BRepTopAdaptor_FClass2d m_border;
    const int m_outwards;  // -1: the surface's own normal leads into the body
    double m_u0, m_u1, m_v0, m_v1;
    int m_side = 1;
    double m_most = 0, m_u = 0, m_v = 0;  // the best so far
};

BendSearch::BendSearch(const TopoDS_Face& face)
    : m_face(face), m_surface(face), m_border(face, 1e-9), m_outwards(face.Orientation() == TopAbs_REVERSED ? -1 : 1) {
    BRepTools::UVBounds(face, m_u0, m_u1, m_v0, m_v1);
}

// The greater curvature of the two, or 0 where there is none, as in the tip of a cone.
double BendSearch::bend_at(double u, double v) const {
    gp_Pnt point;
    gp_Vec along_u, along_v, uu, vv, uv;
    m_surface.D2(u, v, point, along_u, along_v, uu, vv, uv);
    gp_Vec normal = along_u.Crossed(along_v);
    const double length = along_u.Magnitude(), area = normal.Magnitude();
    constexpr double nothing = 1e-12;
    if (length < nothing || area < nothing) return 0;
    normal *= m_side * m_outwards / area;

    // In axes of length 1: x along u, y at right angles to it.
    const double skew = along_u.Dot(along_v) / (length * length), width = area / length;
    const double bend_u = uu.Dot(normal), twist = uv.Dot(normal) - skew * bend_u;
    const double xx = bend_u / (length * length), xy = twist / (length * width);
    const double yy = (vv.Dot(normal) - skew * (uv.Dot(normal) + twist)) / (width * width);
    return (xx + yy) / 2 + std::hypot((xx - yy) / 2, xy);
}

void BendSearch::offer(double u, double v) {
    constexpr double rounding = 1e-12;
    if (const double bend = bend_at(u, v); bend > m_most * (1 + rounding)) m_most = bend, m_u = u, m_v = v;
}

void BendSearch::search_inside() {
    constexpr int peaks_tried = 12;
    const bool is_plain = m_surface.GetType() <= GeomAbs_Torus;  // it bends evenly
    const auto count = [is_plain](int spans) { return std::clamp(4 * spans, is_plain ? 6 : 32, 200); };
    const int columns = count(m_surface.NbUIntervals(GeomAbs_C2)), rows = count(m_surface.NbVIntervals(GeomAbs_C2));
    const Place<2> step{(m_u1 - m_u0) / columns, (m_v1 - m_v0) / rows};
    const auto height = [this](const Place<2>& at) {
        const auto [u, v] = at;
        if (u < m_u0 || u > m_u1 || v < m_v0 || v > m_v1) return 0.0;
        const double bend = bend_at(u, v);  // most places bend too little, and needn't be looked for inside the border
        return bend > flat && m_border.Perform({u, v}) != TopAbs_OUT ? bend : 0.0;
    };

    std::vector<std::vector<double>> heights(columns + 1, std::vector<double>(rows + 1));
    const auto place = [&](int i, int j) { return Place<2>{m_u0 + i * step[0], m_v0 + j * step[1]}; };
    for (int i = 0; i <= columns; ++i)
        for (int j = 0; j <= rows; ++j) heights[i][j] = height(place(i, j));
    // Of places that bend alike, as all of a cylinder do, only the first counts.
    const auto is_peak = [&](int i, int j) {
        constexpr double alike = 1e-9;
        const double here = heights[i][j];
        for (int x = std::max(i - 1, 0); x <= std::min(i + 1, columns); ++x)
            for (int y = std::max(j - 1, 0); y <= std::min(j + 1, rows); ++y) {
                const bool is_earlier = std::pair(x, y) < std::pair(i, j);
                if (heights[x][y] > here * (is_earlier ? 1 - alike : 1 + alike)) return false;
            }
        return here > 0;
    };
    std::vector<std::array<int, 2>> peaks;
    for (int i = 0; i <= columns; ++i)
        for (int j = 0; j <= rows; ++j)
            if (is_peak(i, j)) peaks.push_back({i, j});
    std::ranges::stable_sort(peaks, std::greater(), [&](const auto& at) { return heights[at[0]][at[1]]; });
    if (peaks.size() > peaks_tried) peaks.resize(peaks_tried);

    const Place<2> middle{(m_u0 + m_u1) / 2, (m_v0 + m_v1) / 2};
    if (height(middle) > 0) offer(middle[0], middle[1]);
    for (const auto& [i, j] : peaks) {
        const auto [u, v] = climb<2>(place(i, j), step, height);
        offer(u, v);
    }
}

void BendSearch::search_border() {
    constexpr int pieces = 64;
    for (TopExp_Explorer edge(m_face, TopAbs_EDGE); edge.More(); edge.Next()) {
        double first, last;
        const auto curve = BRep_Tool::CurveOnSurface(TopoDS::Edge(edge.Current()), m_face, first, last);
        if (curve.IsNull()) continue;
        const auto height = [&](const Place<1>& at) {
            if (at[0] < first || at[0] > last) return 0.0;
            const gp_Pnt2d place = curve->Value(at[0]);
            return bend_at(place.X(), place.Y());
        };
        const double step = (last - first) / pieces;
        Place<1> best{first};
        for (int i = 1; i <= pieces; ++i)
            if (const Place<1> next{i == pieces ? last : first + i * step}; height(next) > height(best)) best = next;
        const gp_Pnt2d peak = curve->Value(climb<1>(best, {step}, height)[0]);
        offer(peak.X(), peak.Y());
    }
}

std::optional<Bend> BendSearch::find(int side) {
    m_side = side, m_most = flat;
    search_inside();
    search_border();
    if (m_most <= flat) return std::nullopt;
    gp_Pnt point;
    gp_Vec along_u, along_v;
    m_surface.D1(m_u, m_v, point, along_u, along_v);
    return Bend{side / m_most, vec(point), vec(m_outwards * along_u.Crossed(along_v).Normalized())};
}

}  // namespace

Result<std::vector<Bend>> smallest_radii(const Shape& shape) {
    return guarded([&] {
        finite_in(shape);
        std::vector<Bend> bends;
        if (BRepAdaptor_Surface(face_in(shape)).GetType() == GeomAbs_Plane) return bends;
        BendSearch search(face_in(shape));
        for (const int side : {1, -1})
            if (const auto bend = search.find(side)) bends.push_back(*bend);
        return bends;
    });
}

}  // namespace QDS::Zelt
