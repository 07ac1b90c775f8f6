#include "zelt/tube.h"

#include <algorithm>
#include <cmath>

namespace QDS::Zelt {

Vec3 Tube::out_to(Vec3 point) const {
    const Vec3 from = point - at.origin;
    return from - dot(from, at.z) * at.z;
}

double Tube::share_inside(Vec3 inside, Vec3 outside) const {
    const Vec3 from = out_to(inside), way = out_to(outside) - from;
    const double square = dot(way, way), ahead = dot(from, way), room = radius * radius - dot(from, from);
    return std::clamp((std::sqrt(std::max(0., ahead * ahead + square * room)) - ahead) / square, 0., 1.);
}

std::vector<Vec3> Tube::between(Vec3 from, Vec3 to, Vec3 normal) const {
    constexpr double most_angle = 0.1, parallel = 1e-6;
    const double rise = dot(at.z, normal);
    const Vec3 out = out_to(from), side = cross(at.z, out), end = out_to(to);
    const double angle = std::atan2(dot(end, side), dot(end, out));
    if (std::abs(rise) < parallel * length(normal)) return {};  // it cuts straight lines
    std::vector<Vec3> points;
    const int pieces = std::max(2, static_cast<int>(std::ceil(std::abs(angle) / most_angle)));
    for (int i = 1; i < pieces; ++i) {
        const double turn = i * angle / pieces;
        const Vec3 beside = at.origin + std::cos(turn) * out + std::sin(turn) * side;
        points.push_back(beside + dot(from - beside, normal) / rise * at.z);
    }
    return points;
}

namespace {

class Divider {
public:
    Divider(TubeFacets& facets, const Tube& tube, std::vector<double>& levels, const TubeFacets::FindPlace& find_place)
        : m_facets(facets), m_tube(tube), m_levels(levels), m_find_place(find_place) {}

    void divide(const std::array<int, 3>& corners, std::vector<std::array<int, 3>>& into) {
        std::vector<int> ring;
        int hub = none;
        if (!std::ranges::all_of(corners, [this](int corner) { return is_inside(corner); })) {
            for (int i = 0; i < 3; ++i) {
                ring.push_back(corners[i]);
                const int between = ask_corner_between(corners[i], corners[(i + 1) % 3]);
                if (between != none) ring.push_back(hub = between);
            }
            if (const int at_axis = add_corner_at_axis(corners); at_axis != none) hub = at_axis;
        }
        if (hub == none) return into.push_back(corners);
        for (std::size_t i = 0; i < ring.size(); ++i) {
            const int a = ring[i], b = ring[(i + 1) % ring.size()];
            if (a != hub && b != hub) into.push_back({hub, a, b});
        }
    }

private:
    static constexpr int none = -1;
    static constexpr double nothing = 1e-9;

    bool is_inside(int corner) const { return m_levels[corner] < 0; }

    int add(Vec3 point, int a, int b) {
        m_facets.points.push_back(point);
        m_facets.places.push_back(m_find_place(point, m_facets.places[a], m_facets.places[b]));
        m_levels.push_back(m_tube.level(point));
        return static_cast<int>(m_facets.points.size()) - 1;
    }

    // Where the side comes nearest to the axis, if the wall crosses it twice.
    int ask_corner_between(int a, int b) {
        if (is_inside(a) || is_inside(b)) return none;
        if (a > b) std::swap(a, b);
        const auto [found, is_new] = m_between.try_emplace({a, b}, none);
        if (!is_new) return found->second;
        const Vec3 from = m_facets.points[a], way = m_facets.points[b] - from;
        const Vec3 out = m_tube.out_to(from), across = m_tube.out_to(from + way) - out;
        const double part = -dot(out, across) / dot(across, across);
        if (!(part > nothing && part < 1 - nothing)) return none;
        const Vec3 point = from + part * way;
        if (m_tube.level(point) > -nothing * m_tube.radius) return none;
        found->second = add(point, a, b);
        m_facets.on_sides[found->second] = {a, b};
        return found->second;
    }

    int add_corner_at_axis(std::array<int, 3> corners) {
        std::array<Vec3, 3> out;
        std::ranges::transform(corners, out.begin(), [this](int at) { return m_tube.out_to(m_facets.points[at]); });
        const auto area = [&](int i) { return dot(cross(out[(i + 1) % 3], out[(i + 2) % 3]), m_tube.at.z); };
        const double sum = area(0) + area(1) + area(2);
        Vec3 point;
        for (int i = 0; i < 3; ++i) {
            if (!(area(i) / sum > nothing)) return none;
            point = point + area(i) / sum * m_facets.points[corners[i]];
        }
        return add(point, corners[0], corners[1]);
    }

    TubeFacets& m_facets;
    const Tube& m_tube;
    std::vector<double>& m_levels;
    const TubeFacets::FindPlace& m_find_place;
    std::map<std::pair<int, int>, int> m_between;  // two corners
};

}  // namespace

TubeFacets::TubeFacets(const Facets& given, const Tube& tube, std::vector<double>& levels, const FindPlace& find_place)
    : Facets(given) {
    triangles.clear();
    Divider divider(*this, tube, levels, find_place);
    for (const auto& corners : given.triangles) divider.divide(corners, triangles);
}

std::array<int, 2> TubeFacets::ask_side(int a, int b) const {
    for (const int corner : {a, b})
        if (const auto found = on_sides.find(corner); found != on_sides.end()) return found->second;
    return {a, b};
}

}  // namespace QDS::Zelt
