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

}  // namespace QDS::Zelt
