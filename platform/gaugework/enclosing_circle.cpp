/*
 * Finds the circle by letting it grow. It starts at the first face's centroid with radius 0;
 * find_farthest looks through the faces for the place that reaches out most, and the circle is
 * fitted anew around the places collected so far. This ends when nothing sticks out by more than
 * the tolerance, or when 100 points are held. Circles and points are flat, in work coordinates,
 * and only the distance queries go back into space.
 */
#include "gaugework/enclosing_circle.h"

#include <cmath>

#include "numerix/to_zelt.h"
#include "numerix/wcs.h"

using namespace QDS;
using Circle = MEASURE_circle_s;

namespace {
struct Flat {
    double x, y;
};
}  // namespace

static double distance(const Circle& circle, const Flat& point) {
    return std::hypot(point.x - circle.x, point.y - circle.y);
}

static Circle around(const Flat& a, const Flat& b) {
    return {(a.x + b.x) / 2, (a.y + b.y) / 2, std::hypot(a.x - b.x, a.y - b.y) / 2};
}
// Works relative to a, which keeps the terms small. For (0,0), (2,0) and (0,2), twice_area is 4
// and b2 and c2 are 4, so the centre is (1,1) and the radius 1.414. The points must not lie on one
// line, as twice_area would be 0.
static Circle through(const Flat& a, const Flat& b, const Flat& c) {
    const double bx = b.x - a.x, by = b.y - a.y, cx = c.x - a.x, cy = c.y - a.y;
    const double twice_area = bx * cy - by * cx, b2 = bx * bx + by * by, c2 = cx * cx + cy * cy;
    const double x = (cy * b2 - by * c2) / (2 * twice_area), y = (bx * c2 - cx * b2) / (2 * twice_area);
    return {a.x + x, a.y + y, std::hypot(x, y)};
}

// Each point that lies outside the circle so far must lie on the next one.
static Circle around(const std::vector<Flat>& points) {
    // Keeps points that define the rim from counting as outside through rounding.
    constexpr double slack = 1 + 1e-12;
    const auto is_outside = [](const Circle& circle, const Flat& point) {
        return distance(circle, point) > circle.radius * slack;
    };
    Circle circle{points[0].x, points[0].y};
    for (std::size_t i = 1; i < points.size(); ++i) {
        if (!is_outside(circle, points[i])) continue;
        // Starts again with point i alone, and lets the earlier points push the circle out. With
        // (0,0), (2,0) and (0,2), the last point gives centre (0,1) for j = 0, then (1,1) for j =
        // 1, with (0,0) already on that rim.
        circle = {points[i].x, points[i].y};
        for (std::size_t j = 0; j < i; ++j) {
            if (!is_outside(circle, points[j])) continue;
            circle = around(points[i], points[j]);
            for (std::size_t k = 0; k < j; ++k)
                if (is_outside(circle, points[k])) circle = through(points[i], points[j], points[k]);
        }
    }
    return circle;
}

// The place that is farthest from the circle's centre, as seen along the work plane's normal.
static Zelt::Result<Flat> find_farthest(const std::vector<Zelt::Shape>& faces, const Circle& circle) {
    Flat farthest{circle.x, circle.y};
    for (const Zelt::Shape& face : faces) {
        // Puts the centre at the face's own height, so that the ruler runs within the plane of the
        // face.
        const double height = map13(Math::to_point(Zelt::form(face)->at.origin)).z;
        const auto centre = Zelt::point(Math::to_zelt(map12({circle.x, circle.y, height})));
        const auto ruler = Zelt::distance(*centre, face, Zelt::farthest);
        if (!ruler) return {farthest, ruler.error};
        const Math::Point3 end = map13(Math::to_point(ruler->b));
        if (distance(circle, {end.x, end.y}) > distance(circle, farthest)) farthest = {end.x, end.y};
    }
    return {farthest};
}

// The circle around the points that were once farthest grows until nothing lies outside.
Zelt::Result<Circle> MEASURE_find_enclosing_circle(const std::vector<Zelt::Shape>& faces) {
    constexpr int most_points = 100;
    constexpr double accuracy = 1e-9;
    const Math::Point3 start = map13(Math::to_point(Zelt::mass(faces.front())->axes.origin));
    Circle circle{start.x, start.y};
    std::vector<Flat> points;
    while (points.size() < most_points) {
        const auto farthest = find_farthest(faces, circle);
        if (!farthest) return {{}, farthest.error};
        // While the radius is 0, any place off the centre is taken. A square from (0,0) to (2,2)
        // starts at (1,1), takes one corner, then the opposite one, and stops at radius 1.414.
        if (distance(circle, *farthest) <= circle.radius * (1 + accuracy)) break;
        points.push_back(*farthest);
        circle = around(points);
    }
    return {circle};
}
