// The edges of a face, as a section finds its end on them; for the source files of this folder.
#pragma once
#include <BRepAdaptor_Curve.hxx>
#include <Geom2d_Curve.hxx>
#include <TopoDS_Face.hxx>
#include <functional>
#include <map>
#include <optional>

#include "zelt/kernel.h"
#include "zelt/mesh.h"

namespace QDS::Zelt {

class FaceBorder {
public:
    struct Spot {
        Vec3 point, along;
        std::array<double, 2> place, place_along;  // u and v
    };
    FaceBorder(const TopoDS_Face& face, const Mesh& mesh);

    // Where a level is 0 on the edge between two neighbouring points of the mesh, near a place between them. The level
    // answers its value and how fast that changes along the edge. None where the search leaves these points.
    using Level = std::function<std::pair<double, double>(const Spot&)>;
    std::optional<Spot> find(Vec3 a, Vec3 b, Vec3 near, const Level& level) const;

private:
    struct Side {
        BRepAdaptor_Curve curve;
        Handle(Geom2d_Curve) places;
        std::vector<std::pair<double, Vec3>> samples;  // by their parameters
    };
    static Spot spot(const Side& side, double parameter);

    std::vector<Side> m_sides;
    std::map<std::array<double, 3>, std::vector<std::pair<int, int>>> m_points;  // of the mesh: side, and number there
};

}  // namespace QDS::Zelt
