// Copies of bodies and faces whose pieces keep names of the caller's choosing.
#pragma once
#include "zelt/geometry.h"

namespace QDS::Zelt {

struct Copy {
    Shape whole;
    std::vector<Shape> pieces;  // in the order in which they were given
};
// The pieces are faces and edges of the body. Without a body, the faces among them become a sheet.
Result<Copy> copy(const Shape& body, const std::vector<Shape>& pieces, const Frame& transform);

// With some of its edges the other way round, as far as they can be turned.
Result<Copy> with_reversed(const Copy& copy, const std::vector<Shape>& edges);

// Its faces as the solid has them, with normals that point out of it: those of a scaled copy needn't.
std::vector<Shape> as_in(const Shape& solid, std::vector<Shape> faces);
Body inside_out(Body tool);  // its faces as those of the hole that it cuts, with normals that point into that

struct Adopted {
    Body body;
    std::vector<std::string> ids;  // of the pieces; an edge between two faces is called after those
};
// As adopt(), with these roles for its faces and its free edges.
Result<Adopted> adopt(int feature, const Shape& shape, const std::vector<Curve>& pieces);

// Two points, curves or datums are the same to look at; two faces are, but for their edges.
bool alike(const Shape& a, const Shape& b);

}  // namespace QDS::Zelt
