// How the pieces of a body or a curve hang together.
#pragma once
#include "zelt/geometry.h"

namespace QDS::Zelt {

// For each of the faces, the numbers of those among the edges that bound it.
Result<std::vector<std::vector<int>>> edges_of_faces(const std::vector<Shape>& faces, const std::vector<Shape>& edges);
// Whether two faces go on in each other across an edge of both, their normals no farther apart than the angle.
Result<bool> is_smooth(const Shape& edge, const Shape& face, const Shape& other, double angle);
Result<bool> leads_into(const Shape& circle, const Shape& face);  // its axis, into a cylinder that it bounds
Result<int> count_solids(const Shape& body);                      // more than one where it has come apart
// The numbers of those that bound a hollow, which the body closes all round.
Result<std::vector<int>> faces_in_hollows(const Shape& body, const std::vector<Shape>& faces);
Result<std::vector<Vec3>> knot_points(const Shape& curve);  // each once, in order; none unless it is a spline

}  // namespace QDS::Zelt
