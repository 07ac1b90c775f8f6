// Which faces the kernel can merge, for the source files of this folder.
#pragma once
#include <TopoDS_Shape.hxx>
#include <vector>

namespace QDS::Zelt {

using Shapes = std::vector<TopoDS_Shape>;

// Whether it can merge what lies in one surface, but for the kept edges and vertices, and the body stays sound. Where
// it gives up half-way, it leaves a broken one behind: so it tries on a copy.
bool can_merge(const TopoDS_Shape& shape, const Shapes& kept);

// The rims between faces of one cylinder that have to stay: the seams don't meet, or run close beside an opening. Each
// cylinder counts for itself, so that no feature changes what another's faces are called.
Shapes rims_that_stay(const TopoDS_Shape& shape, const Shapes& kept);

}  // namespace QDS::Zelt
