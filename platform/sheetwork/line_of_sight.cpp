/*
 * Cuts a line into the pieces that no triangle hides from the reader. The constructor sorts the
 * faces into a square net over x and y, so that a line is tested only against those in cells its
 * own box touches. Each test yields the one stretch of the line, as fractions from 0 to 1, that a
 * face covers; the query sorts these stretches and returns the gaps between them.
 */
#include "sheetwork/line_of_sight.h"

#include <algorithm>
#include <cmath>

using namespace QDS;
using Math::Point3;
using Math::Vector3;

// The single empty cell stays when there are no faces, so a query still finds a net to look in and
// returns the whole line.
LineOfSight::LineOfSight(std::vector<Triangle> faces) : m_faces(std::move(faces)), m_in_cell(1) {
    if (m_faces.empty()) return;
    Point3 high = m_corner = m_faces.front().front();
    for (const Triangle& face : m_faces)
        for (const Point3& corner : face) {
            m_corner = {std::min(m_corner.x, corner.x), std::min(m_corner.y, corner.y)};
            high = {std::max(high.x, corner.x), std::max(high.y, corner.y)};
        }
    constexpr int most_cells = 256;
    // This makes about as many cells as faces: 10000 faces give 100 cells along each side. The
    // length tolerance below keeps the cell size above zero when all faces fall on one spot.
    m_cells = std::clamp(static_cast<int>(std::sqrt(m_faces.size())), 1, most_cells);
    m_cell = std::max({high.x - m_corner.x, high.y - m_corner.y, VEC3_length_tolerance}) / m_cells;
    m_in_cell.resize(m_cells * m_cells);
    for (int number = 0; number < std::ssize(m_faces); ++number) {
        const Cells cells = ask_cells(m_faces[number].data(), 3);
        for (int y = cells.bottom; y <= cells.top; ++y)
            for (int x = cells.left; x <= cells.right; ++x) m_in_cell[y * m_cells + x].push_back(number);
    }
}

LineOfSight::Cells LineOfSight::ask_cells(const Point3* points, int count) const {
    // Starts inside out, so the first point sets all four limits.
    Cells cells{m_cells - 1, 0, m_cells - 1, 0};
    for (const Point3* point = points; point != points + count; ++point) {
        const auto cell = [&](double from_corner) {
            // What lies outside the net falls into its border cells. Clamping comes before the
            // cast, as a number too large for an int can't be converted.
            return static_cast<int>(std::clamp(from_corner / m_cell, 0.0, m_cells - 1.0));
        };
        const int x = cell(point->x - m_corner.x), y = cell(point->y - m_corner.y);
        cells = {std::min(cells.left, x), std::max(cells.right, x), std::min(cells.bottom, y), std::max(cells.top, y)};
    }
    return cells;
}

namespace {
struct Range {  // of a line, from 0 to 1
    double from = 0, to = 1;
    // Cuts the range down to where the value isn't negative. From -1 to 3 it crosses zero at -1 /
    // (-1 - 3) = 0.25, which becomes the start. A range once empty stays empty in later calls.
    void keep_positive(double at_start, double at_end) {  // of what changes evenly along the line
        if (at_start < 0 && at_end < 0) to = from;
        if (at_start < 0 && at_end >= 0) from = std::max(from, at_start / (at_start - at_end));
        if (at_start >= 0 && at_end < 0) to = std::min(to, at_start / (at_start - at_end));
    }
};
}  // namespace

static double cross(const Vector3& a, const Vector3& b) { return a.x * b.y - a.y * b.x; }

// A face doesn't cover its own edges, but what runs right behind them.
static Range ask_covered(const LineOfSight::Line& line, const LineOfSight::Triangle& face) {
    constexpr double beside = 1e-6, behind = 1e-3, edge_on = 1e-9;
    const auto& [a, b, c] = face;
    const Vector3 u = b - a, v = c - a;
    const double area = cross(u, v);
    // A face seen edge on covers nothing, and its area is too near zero to divide by below.
    if (std::abs(area) <= edge_on * VEC3_mag(u) * VEC3_mag(v)) return {0, 0};
    Range range;
    for (int i = 0; i < 3; ++i) {
        const Point3 &from = face[i], &to = face[(i + 1) % 3];
        const Vector3 side = to - from;
        // Taking the sign of the area makes the inside positive whichever way round the corners
        // run. The small margin widens the face, so that no sliver shows between two neighbours.
        const double unit = std::copysign(std::hypot(side.x, side.y), area);
        const auto inside = [&](const Point3& point) { return cross(side, point - from) / unit + beside; };
        range.keep_positive(inside(line.first), inside(line.second));
    }
    const auto depth = [&](const Point3& point) {
        const Vector3 way = point - a;
        // The height of the face's plane above the point, less the margin. With the plane at 5 and
        // the point at 2 it is 2.999, so the point is hidden.
        return (cross(way, v) * u.z + cross(u, way) * v.z) / area - way.z - behind;
    };
    range.keep_positive(depth(line.first), depth(line.second));
    return range;
}

std::vector<LineOfSight::Line> LineOfSight::ask_visible(const Line& line) const {
    const Point3 ends[] = {line.first, line.second};
    const Cells cells = ask_cells(ends, 2);
    // The empty stretch at 1 closes the last gap. With 0.2 to 0.5 and 0.4 to 0.7 covered, the
    // pieces returned are 0 to 0.2 and 0.7 to 1. A face met in several cells only repeats its
    // stretch, which changes nothing.
    std::vector<std::pair<double, double>> covered{{1, 1}};
    for (int y = cells.bottom; y <= cells.top; ++y)
        for (int x = cells.left; x <= cells.right; ++x)
            for (const int number : m_in_cell[y * m_cells + x])
                if (const Range range = ask_covered(line, m_faces[number]); range.from < range.to)
                    covered.emplace_back(range.from, range.to);
    std::ranges::sort(covered);
    std::vector<Line> visible;
    double reached = 0;
    for (const auto& [from, to] : covered) {
        const Vector3 way = line.second - line.first;
        if (from > reached) visible.emplace_back(line.first + reached * way, line.first + from * way);
        reached = std::max(reached, to);
    }
    return visible;
}
