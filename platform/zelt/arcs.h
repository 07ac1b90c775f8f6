// The seam of a round face ends in the middle of an edge, and for the kernel that is two. To everybody else it is one,
// an arc: a wire of the kernel's edges, in order. For the source files of this folder.
#pragma once
#include "zelt/geometry.h"

namespace QDS::Zelt {

// Puts the edges of a body together that go on in each other where nothing else does.
void join_arcs(std::vector<Element>& edges);

}  // namespace QDS::Zelt
