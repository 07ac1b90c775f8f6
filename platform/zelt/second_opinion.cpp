#include "zelt/second_opinion.h"

#include <BRepExtrema_DistShapeShape.hxx>

#include "kernel.h"

namespace QDS::Zelt {

Result<Ruler> distance_by_kernel(const Shape& a, const Shape& b) {
    return guarded([&] {
        const BRepExtrema_DistShapeShape search(finite_in(a), finite_in(b));
        if (!search.IsDone() || !search.NbSolution()) throw Failure{kernel_failed, "No distance was found."};
        return Ruler{vec(search.PointOnShape1(1)), vec(search.PointOnShape2(1))};
    });
}

}  // namespace QDS::Zelt
