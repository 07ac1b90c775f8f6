// Shapes as they are painted: triangles for each face, a polyline for each edge.
#pragma once
#include <array>

#include "zelt/geometry.h"

namespace QDS::Zelt {

struct Facets {
    std::vector<Vec3> points;                   // of a curve: in order
    std::vector<Vec3> normals;                  // of a face: at each point, out of the body
    std::vector<std::array<double, 2>> places;  // of a face: u and v of each point
    std::vector<std::array<int, 3>> triangles;  // of a face
};

class Mesh {
public:
    virtual ~Mesh() = default;
    virtual const Facets& of(const Shape& piece) const = 0;  // a face or an edge of the body; empty for any other
    std::vector<Facets> pieces;                              // all of them; a curve or a point is its only piece
};

enum Fineness { for_the_screen, for_paper };

// Of a body, a face, a curve or a point. It is made once, and kept for as long as the shape lives. What can't be had
// for paper is as it is for the screen.
Result<std::shared_ptr<const Mesh>> mesh(const Shape& shape, Fineness fineness = for_the_screen);
std::size_t count_meshes();  // that have been made so far

}  // namespace QDS::Zelt
