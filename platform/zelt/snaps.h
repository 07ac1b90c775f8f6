// The points of an object that a user snaps to.
#pragma once
#include <optional>

#include "zelt/geometry.h"

namespace QDS::Zelt {

constexpr bool is_curve(Kind kind) { return kind >= a_line && kind <= a_hyperbola; }
constexpr bool is_face(Kind kind) { return kind >= a_plane && kind <= other_face; }

Result<Vec3> along(const Shape& curve, double share);  // of its length: 0 is its start, 1 its end
Result<Vec3> centre(const Shape& shape);               // of a circle, an ellipse or a sphere
// Of several pieces of a rim the kernel makes an arc whose angles begin at its start and run either way round. Those on
// the cylinder that it borders stay where they are.
Result<Frame> axes_beside(const Shape& rim);  // of that cylinder
// Of a rim that was open: its arc ran so far round from x about z, and now leaves out the gap that is nearest to its
// former one. As it was, where the rim is whole again.
// With the corners of the cut at which it began, it leaves out what that has opened. Once that has gone, the arc is as
// it was, too, unless another cut has opened the rim there.
Result<Shape> arc_between_cuts(const Shape& rim, const Frame& from, double turn,
                               const std::optional<std::vector<Vec3>>& corners = {});
Result<Form> whole_conic(const Shape& curve);             // of a circle or an ellipse; such an arc has those axes
Result<std::vector<Vec3>> quadrants(const Shape& curve);  // the ends of a circle's or an ellipse's axes that lie on it

}  // namespace QDS::Zelt
