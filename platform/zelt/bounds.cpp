/*
 * Finds boxes around shapes, remembers them by shape, and compares them for a quick test of
 * distance.
 */
#include "zelt/bounds.h"

#include <BRepBndLib.hxx>

#include "zelt/kept.h"
#include "zelt/kernel.h"

namespace QDS::Zelt {

Result<Ruler> loose_box(const Shape& shape) {
    static auto& kept = *new KeptByShape<Result<Ruler>>;
    if (const auto* known = kept.find(shape)) return *known;
    return kept.keep(shape, guarded([&] {
                         Bnd_Box box;
                         // With false, the box comes from the geometry and not from a
                         // triangulation.
                         BRepBndLib::Add(finite_in(shape), box, false);
                         return Ruler{vec(box.CornerMin()), vec(box.CornerMax())};
                     }));
}

// A gap along one axis is enough; boxes that just touch are not apart.
bool are_apart(const Ruler& one, const Ruler& other) {
    return one.a.x > other.b.x || other.a.x > one.b.x || one.a.y > other.b.y || other.a.y > one.b.y ||
           one.a.z > other.b.z || other.a.z > one.b.z;
}

}  // namespace QDS::Zelt
