// Sections through faces, fast enough for dragging: they follow the mesh, and each of their places is moved onto the
// true surface when it is asked for. What is smaller than the mesh's error is missed; section() in geometry.h misses
// nothing, but is some hundred times slower.
#pragma once
#include "zelt/bend.h"

namespace QDS::Zelt {

struct Cut {
    enum Kind { plane, tube, fixed_u, fixed_v } kind = plane;
    Frame at{};               // a plane lies across its z, a tube about it
    double value = 0;         // a tube's radius; a parameter as a share, from 0 to 1, of the face's range
    double from = 0, to = 1;  // of a fixed parameter: that part of the other one's range
    struct Half {             // of space, on the side of the inward direction
        Vec3 point, inward;
    };
    std::vector<Half> within{};  // only what lies in all of these
};
struct FaceToCut {
    Shape face, body;  // the body whose mesh it is painted by; none for a face by itself
};

// By cut, all pieces in all faces. A plane that a flat face lies in shows that face's border.
Result<std::vector<std::vector<Track>>> slices(const std::vector<FaceToCut>& faces, const std::vector<Cut>& cuts);

}  // namespace QDS::Zelt
