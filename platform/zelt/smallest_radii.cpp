// The tightest places of a face: samples all over it and along its border, and a walk uphill from the best of them.
#include <BRepTools.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <ranges>

#include "zelt/bend.h"
#include "zelt/face_facts.h"
#include "zelt/relief.h"

namespace QDS::Zelt {

namespace {

constexpr double flat = 1e-9;  // what bends less is taken for rounding

struct Place {
    double u, v = 0;
    bool operator==(const Place&) const = default;
};

// From a place to the nearest peak, in ever smaller steps.
Place climb(Place at, Place step, auto height) {
    constexpr int halvings = 28, most_moves = 1000;
    double top = height(at);
    for (int halving = 0, moves = 0; halving < halvings && moves < most_moves; ++moves) {
        Place best = at;
        for (const int i : {-1, 0, 1})
            for (const int j : {-1, 0, 1}) {
                const Place next{at.u + i * step.u, at.v + j * step.v};
                if (const double here = height(next); here > top) top = here, best = next;
            }
        if (best == at) {
            step = {step.u / 2, step.v / 2};
            ++halving;
        }
        at = best;
    }
    return at;
}

class BendSearch {
public:
    explicit BendSearch(const TopoDS_Face& face);
    std::optional<Bend> find(int side);  // 1: towards the normal, -1: away from it

private:
    double bend_at(const Place& place) const;
    void offer(const Place& place);
    double bend_inside(const Place& place) const;  // 0 beside the face
    std::vector<Place> find_peaks(const Place& step, int columns, int rows) const;
    // A cylinder and a sphere bend alike everywhere: one place will do, if they bend to this side at all.
    bool has_enough() const {
        const GeomAbs_SurfaceType type = m_surface.GetType();
        const bool is_even = type == GeomAbs_Cylinder || type == GeomAbs_Sphere;
        return is_even && (m_most > flat || bend_at({m_u0, (m_v0 + m_v1) / 2}) <= flat);
    }
    void search_inside();
    void search_border();

    const TopoDS_Face m_face;
    const BRepAdaptor_Surface m_surface;
    const BRepTopAdaptor_FClass2d m_border;
    const int m_outwards;  // -1: the surface's own normal leads into the body
    double m_u0, m_u1, m_v0, m_v1;
    int m_side = 1;
    double m_most = 0;  // the best so far, and where
    Place m_best{};
};

BendSearch::BendSearch(const TopoDS_Face& face)
    : m_face(face), m_surface(smooth_surface(face)), m_border(face, 1e-9), m_outwards(outwards(face)) {
    BRepTools::UVBounds(face, m_u0, m_u1, m_v0, m_v1);
}

// The greater curvature of the two. Towards a tip it grows without end, or it doesn't count there: a horn is sharp only
// to one side.
double BendSearch::bend_at(const Place& place) const {
    const auto bend_of = [this](const Relief& relief) { return m_side * relief.mean() + relief.spread(); };
    if (const auto relief = settled_relief(m_surface, m_outwards, place.u, place.v)) return bend_of(*relief);
    const auto beside = [&](double share) {
        const double u = std::lerp(place.u, (m_u0 + m_u1) / 2, share), v = std::lerp(place.v, (m_v0 + m_v1) / 2, share);
        return bend_of(Relief(m_surface, m_outwards, u, v));
    };
    constexpr double aside = 0.05;
    const double near = beside(aside), far = beside(2 * aside);
    return near > flat && near > 1.5 * far ? INFINITY : 0;
}

void BendSearch::offer(const Place& place) {
    constexpr double rounding = 1e-12;
    if (const double bend = bend_at(place); bend > m_most * (1 + rounding)) m_most = bend, m_best = place;
}

double BendSearch::bend_inside(const Place& place) const {
    if (place.u < m_u0 || place.u > m_u1 || place.v < m_v0 || place.v > m_v1) return 0;
    const double bend = bend_at(place);
    return bend > flat && m_border.Perform({place.u, place.v}) != TopAbs_OUT ? bend : 0;
}

// On a grid, the highest first. Of places that bend alike, as all of a cylinder do, only the first counts.
std::vector<Place> BendSearch::find_peaks(const Place& step, int columns, int rows) const {
    const auto place = [&](int i, int j) { return Place{m_u0 + i * step.u, m_v0 + j * step.v}; };
    std::vector<std::vector<double>> heights(columns + 1, std::vector<double>(rows + 1));
    for (int i = 0; i <= columns; ++i)
        for (int j = 0; j <= rows; ++j) heights[i][j] = bend_inside(place(i, j));
    const auto is_peak = [&](int i, int j) {
        constexpr double alike = 1e-9;
        for (int x = std::max(i - 1, 0); x <= std::min(i + 1, columns); ++x)
            for (int y = std::max(j - 1, 0); y <= std::min(j + 1, rows); ++y) {
                const bool is_earlier = std::pair(x, y) < std::pair(i, j);
                if (heights[x][y] > heights[i][j] * (is_earlier ? 1 - alike : 1 + alike)) return false;
            }
        return heights[i][j] > 0;
    };
    std::multimap<double, Place, std::greater<>> peaks;
    for (int i = 0; i <= columns; ++i)
        for (int j = 0; j <= rows; ++j)
            if (is_peak(i, j)) peaks.emplace(heights[i][j], place(i, j));
    const auto places = std::views::values(peaks);
    return {places.begin(), places.end()};
}

void BendSearch::search_inside() {
    constexpr std::size_t peaks_tried = 12;
    const bool is_plain = m_surface.GetType() <= GeomAbs_Torus;  // it bends evenly
    const auto count = [is_plain](int spans) { return std::clamp(4 * spans, is_plain ? 6 : 32, 200); };
    const int columns = count(m_surface.NbUIntervals(GeomAbs_C2)), rows = count(m_surface.NbVIntervals(GeomAbs_C2));
    const Place step{(m_u1 - m_u0) / columns, (m_v1 - m_v0) / rows}, middle{(m_u0 + m_u1) / 2, (m_v0 + m_v1) / 2};
    const auto height = [this](const Place& place) { return bend_inside(place); };
    if (height(middle) > 0) offer(middle);
    if (has_enough()) return;
    for (const Place& peak : find_peaks(step, columns, rows) | std::views::take(peaks_tried))
        offer(climb(peak, step, height));
}

void BendSearch::search_border() {
    constexpr int pieces = 64;
    for (const Rim& rim : *rims(wrap(m_face))) {
        const auto place_at = [&](double share) {
            const auto [u, v] = rim(share);
            return Place{u, v};
        };
        const auto height = [&](const Place& along) { return bend_at(place_at(along.u)); };
        Place best{0};
        for (int i = 1; i <= pieces; ++i)
            if (const Place next{double(i) / pieces}; height(next) > height(best)) best = next;
        offer(place_at(climb(best, {1. / pieces}, height).u));
    }
}

std::optional<Bend> BendSearch::find(int side) {
    m_side = side, m_most = flat;
    search_inside();
    if (!has_enough()) search_border();
    const auto relief = settled_relief(m_surface, m_outwards, m_best.u, m_best.v);
    if (m_most <= flat || !relief) return std::nullopt;
    return Bend{side / m_most, vec(relief->point), vec(relief->normal)};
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
