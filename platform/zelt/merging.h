// Which faces the kernel can merge, for the source files of this folder.
#pragma once
#include <ShapeBuild_ReShape.hxx>
#include <TopoDS_Shape.hxx>
#include <optional>
#include <utility>
#include <vector>

namespace QDS::Zelt {

using Shapes = std::vector<TopoDS_Shape>;

bool is_valid(const TopoDS_Shape& shape);

// The pieces of a divided wall share its surface, and an edge between them has one place on it. Merged over the seam, a
// piece needs it a whole turn away, and the kernel would take it from the others. So each gets a surface of its own.
TopoDS_Shape with_own_surfaces(const TopoDS_Shape& shape, ShapeBuild_ReShape& changes);

// Where the kernel has divided edges, their curves may have different ranges; there it would merge for ever. This gives
// each edge a single range, and changes no shape.
void match_ranges(const TopoDS_Shape& shape);

// Whether it can merge what lies in one surface, but for the kept edges and vertices, and the body stays sound. Where
// it gives up half-way, it leaves a broken one behind: so it tries on a copy.
bool can_merge(const TopoDS_Shape& shape, const Shapes& kept);

// Of faces that lie in one surface, the kernel keeps the parameters of the first. So these come last.
TopoDS_Shape with_last(const TopoDS_Shape& shape, const Shapes& faces);

// Corners between pieces of a seam in which more than two faces meet. As the kernel joins such pieces, it forgets on
// which side of the wall they lie for one of its halves.
Shapes corners_in_seams(const TopoDS_Shape& shape);

// Neighbours in one cylinder whose axes run against each other.
std::vector<std::pair<TopoDS_Shape, TopoDS_Shape>> opposed_walls(const TopoDS_Shape& shape);

// The rims between faces of one cylinder that have to stay: the seams don't meet, or run close beside an opening. Each
// cylinder counts for itself, so that no feature changes what another's faces are called. Nothing where there are none.
std::optional<Shapes> rims_that_stay(const TopoDS_Shape& shape, const Shapes& kept);

}  // namespace QDS::Zelt
