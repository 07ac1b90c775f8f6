// Splitting faces where a plane meets them. The body stays as it is, and later features keep the new edges.
#pragma once
#include <set>

#include "zelt/geometry.h"

namespace QDS::Zelt {

struct Imprinted {
    Body body;
    std::set<int> loop;  // edges in the plane, by their places in the body's list; some may have been there before
};
// The faces go by their places in the body's list. The whole loops around the body that cross them, or only what lies
// on the faces themselves. The edge on a face "3:top" is "9:(3:top)".
enum ImprintReach { on_faces_alone, around_the_body };
Result<Imprinted> imprint(int feature, const Body& body, const std::set<int>& faces, const Frame& plane,
                          ImprintReach reach);

}  // namespace QDS::Zelt
