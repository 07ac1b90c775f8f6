// Places all over a face.
#pragma once
#include <TopoDS_Face.hxx>
#include <gp_Pnt2d.hxx>
#include <vector>

namespace QDS::Zelt {

std::vector<gp_Pnt2d> spots_on(const TopoDS_Face& face);  // by its surface's parameters; at least one

}  // namespace QDS::Zelt
