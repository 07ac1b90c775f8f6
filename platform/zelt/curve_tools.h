// Lengths along a curve, and curves made of others.
#pragma once
#include "zelt/geometry.h"

namespace QDS::Zelt {

Result<double> arc_length(const Shape& curve, double from, double to);  // between parameters; negative backwards
// The parameter that lies so far from another. Lines and circles go on beyond their ends, closed curves go round; on
// other curves that is nothing_there.
Result<double> parameter_after(const Shape& curve, double from, double length);
Result<std::vector<Vec3>> poles(const Shape& spline);

Result<Shape> extended(const Shape& curve);  // a line without ends, an arc or an ellipse all round; others as they are
Result<Shape> reversed(const Shape& curve);  // the same, from its end to its start
// One curve along them all, in the sense of the first. Each begins or ends within the gap of where the one before ends.
Result<Shape> joined(const std::vector<Shape>& chain, double gap);
Result<Shape> chained(std::vector<Shape> curves, double gap);  // the same, in whatever order they are given

// ---- As seen along a direction ----
Result<Spot> nearest_as_seen(const Shape& curve, Vec3 point, Vec3 direction);
Result<std::vector<Vec3>> crossings_as_seen(const Shape& curve, const Shape& other, Vec3 direction);  // on the first

}  // namespace QDS::Zelt
