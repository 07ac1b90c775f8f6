#include "zelt/bounds.h"

#include <BRepBndLib.hxx>

#include "kernel.h"

namespace QDS::Zelt {

Result<Ruler> loose_box(const Shape& shape) {
    return guarded([&] {
        Bnd_Box box;
        BRepBndLib::Add(finite_in(shape), box, false);
        return Ruler{vec(box.CornerMin()), vec(box.CornerMax())};
    });
}

bool are_apart(const Ruler& one, const Ruler& other) {
    return one.a.x > other.b.x || other.a.x > one.b.x || one.a.y > other.b.y || other.a.y > one.b.y ||
           one.a.z > other.b.z || other.a.z > one.b.z;
}

}  // namespace QDS::Zelt
