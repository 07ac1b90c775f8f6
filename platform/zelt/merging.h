// Which faces the kernel can merge, for the source files of this folder.
#pragma once
#include <BRepTools_History.hxx>
#include <TopoDS_Shape.hxx>
#include <optional>
#include <utility>
#include <vector>

namespace QDS::Zelt {

using Shapes = std::vector<TopoDS_Shape>;

bool is_valid(const TopoDS_Shape& shape);

// Where the kernel has divided edges, their curves may have different ranges; there it would merge for ever. This gives
// each edge a single range, and changes no shape.
void match_ranges(const TopoDS_Shape& shape);

struct Merged {
    TopoDS_Shape shape;
    Handle(BRepTools_History) history;  // what has become of its faces and edges
};
// Makes one of what lies in one surface, but for the kept edges and vertices. The rims between faces of one cylinder
// stay where the body would break without them: the seams don't meet, or run close beside an opening. Each cylinder
// counts for itself, so that no feature changes what another's faces are called.
Merged merge(const TopoDS_Shape& shape, const Shapes& kept);

// Null where the body would break. Where it gives up half-way, the kernel leaves a broken one behind, and it mixes up
// the pieces of a wall that share a surface: so it works on a copy, in which each has its own. It may also follow a
// wall's borders for ever: so a child process tries first.
std::optional<Merged> merge_copy(const TopoDS_Shape& shape, const Shapes& kept);

// Of faces that lie in one surface, the kernel keeps the parameters of the first. So these come last.
TopoDS_Shape with_last(const TopoDS_Shape& shape, const Shapes& faces);

// Corners between pieces of a seam in which more than two faces meet. As the kernel joins such pieces, it forgets on
// which side of the wall they lie for one of its halves.
Shapes corners_in_seams(const TopoDS_Shape& shape);

// Neighbours in one cylinder whose axes run against each other.
std::vector<std::pair<TopoDS_Shape, TopoDS_Shape>> opposed_walls(const TopoDS_Shape& shape);

}  // namespace QDS::Zelt
