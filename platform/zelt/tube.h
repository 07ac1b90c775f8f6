// A tube that cuts faces; for the source files of this folder.
#pragma once
#include <functional>
#include <map>

#include "zelt/mesh.h"

namespace QDS::Zelt {

struct Tube {
    Frame at;  // about its z
    double radius = 0;

    Vec3 out_to(Vec3 point) const;                                             // from the axis, by the shortest way
    double level(Vec3 point) const { return length(out_to(point)) - radius; }  // negative inside
    double share_inside(Vec3 inside, Vec3 outside) const;                      // of the way between them
    // From one point of the wall to another, in a plane: those between them, for a line that looks round.
    std::vector<Vec3> between(Vec3 from, Vec3 to, Vec3 normal) const;
};

// A tube may pass through a triangle, or over a side of it, without any corner inside. Here it gets one: each triangle
// has at most one piece of the wall, which is less than half a turn.
struct TubeFacets : Facets {
    using Place = std::array<double, 2>;
    using FindPlace = std::function<Place(Vec3 point, const Place& a, const Place& b)>;  // near the middle of these
    // The levels are those of the given corners, negative inside; the others' are added.
    TubeFacets(const Facets& given, const Tube& tube, std::vector<double>& levels, const FindPlace& find_place);

    std::array<int, 2> ask_side(int a, int b) const;  // the ends of the given side on which these two stand
    std::map<int, std::array<int, 2>> on_sides;       // those ends, by the corners added between them
};

}  // namespace QDS::Zelt
