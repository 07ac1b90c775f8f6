#include "spots.h"

#include <BRepTools.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <Precision.hxx>
#include <cmath>

namespace QDS::Zelt {

std::vector<gp_Pnt2d> spots_on(const TopoDS_Face& face) {
    constexpr int rows = 12;
    const BRepTopAdaptor_FClass2d border(face, Precision::PConfusion());
    double u0, u1, v0, v1;
    BRepTools::UVBounds(face, u0, u1, v0, v1);
    std::vector<gp_Pnt2d> spots;
    for (int i = 0; i < rows; ++i)
        for (int j = 0; j < rows; ++j) {
            const gp_Pnt2d spot(std::lerp(u0, u1, (i + 0.5) / rows), std::lerp(v0, v1, (j + 0.5) / rows));
            if (border.Perform(spot) == TopAbs_IN) spots.push_back(spot);
        }
    if (spots.empty()) spots.emplace_back((u0 + u1) / 2, (v0 + v1) / 2);
    return spots;
}

}  // namespace QDS::Zelt
