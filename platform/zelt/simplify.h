// Taking faces off a solid, and closing it over them. Faces and edges go by their places in the body's lists.
#pragma once
#include <set>

#include "zelt/geometry.h"

namespace QDS::Zelt {

struct Simplified {
    Body body;               // empty when one of these is why there is none
    std::set<int> wounds{};  // edges of the former body around what could not be closed
    bool in_pieces = false;
};
// Faces that hang on whole loops go with these. Over others the neighbours grow, or the wound gets a flat face, "cap".
Result<Simplified> without_faces(int feature, const Body& body, const std::set<int>& faces);

// The rims of holes below this radius, which are round walls that bend all the way around their axis.
std::set<int> rims_of_holes(const Body& body, double radius);

}  // namespace QDS::Zelt
