// The seam of a round face ends in the middle of an edge, and for the kernel that is two. To everybody else it is one,
// an arc: a wire of the kernel's edges, in order. For the source files of this folder.
#pragma once
#include <Geom2d_Curve.hxx>
#include <Geom_Surface.hxx>
#include <TopLoc_Location.hxx>
#include <TopoDS_Edge.hxx>
#include <optional>

#include "zelt/geometry.h"

namespace QDS::Zelt {

// Puts the edges of a body together that go on in each other where nothing else does.
void join_arcs(std::vector<Element>& edges);

// The cylinder that a kernel's edge borders, which an edge without its faces knows, too.
struct CylinderBeside {
    Handle(Geom_Surface) surface;
    TopLoc_Location place;
    Handle(Geom2d_Curve) border;  // the edge, in the surface's parameters
};
std::optional<CylinderBeside> find_cylinder_beside(const TopoDS_Edge& edge);

}  // namespace QDS::Zelt
