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
    using Place = std::array<double, 2>;  // u and v
    struct Spot {
        Vec3 point, along;
        Place place, place_along;
    };
    FaceBorder(const TopoDS_Face& face, const Mesh& mesh);

    // Where a level is 0 on the edge between two neighbouring points of the mesh, near a point between them. The level
    // answers its value and how fast that changes along the edge. None where the search leaves these points. A seam has
    // two places for each of its points: the one near the given place is meant.
    using Level = std::function<std::pair<double, double>(const Spot&)>;
    std::optional<Spot> find(Vec3 a, Vec3 b, Vec3 near, const Place& place, const Level& level) const;

private:
    struct Side {
        BRepAdaptor_Curve curve;
        Handle(Geom2d_Curve) places;
        std::vector<std::pair<double, Place>> samples;  // by their parameters
    };
    void add_side(const TopoDS_Edge& edge, const TopoDS_Face& face, const std::vector<Vec3>& points);
    static Spot spot(const Side& side, double parameter);
    static double find_nearest(const Side& side, const Place& place);
    static std::optional<Spot> search(const Side& side, Vec3 near, double farthest, const Place& place,
                                      const Level& level);

    std::vector<Side> m_sides;
    std::map<std::array<double, 3>, std::vector<std::pair<int, int>>> m_points;  // of the mesh: side, and number there
};

}  // namespace QDS::Zelt
