#include "zelt/face_facts.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepTools.hxx>
#include <Geom2d_Curve.hxx>
#include <Geom_OffsetSurface.hxx>
#include <TopExp_Explorer.hxx>
#include <algorithm>

#include "zelt/kernel.h"
#include "zelt/relief.h"

namespace QDS::Zelt {

// A border runs along one side of the rectangle from its start to its end.
Result<bool> fills_parameters(const Shape& shape) {
    return guarded([&] {
        finite_in(shape);
        const TopoDS_Face& face = face_in(shape);
        double u0, u1, v0, v1;
        BRepTools::UVBounds(face, u0, u1, v0, v1);
        const auto runs_along_side = [&](const Handle(Geom2d_Curve) & border, double first, double last) {
            constexpr int samples = 5;
            constexpr double slack = 1e-5;
            double off[4] = {};
            for (int i = 0; i < samples; ++i) {
                const gp_Pnt2d at = border->Value(first + i * (last - first) / (samples - 1));
                const double sides[] = {(at.X() - u0) / (u1 - u0), (at.X() - u1) / (u1 - u0), (at.Y() - v0) / (v1 - v0),
                                        (at.Y() - v1) / (v1 - v0)};
                for (int side = 0; side < 4; ++side) off[side] = std::max(off[side], std::abs(sides[side]));
            }
            return std::ranges::min(off) < slack;
        };
        for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next()) {
            double first, last;
            const auto border = BRep_Tool::CurveOnSurface(TopoDS::Edge(edge.Current()), face, first, last);
            if (!border.IsNull() && !runs_along_side(border, first, last)) return false;
        }
        return true;
    });
}

// The kernel turns the parameters of a round surface as it needs them, and with them what it takes for its normal.
static bool runs_clockwise(const BRepAdaptor_Surface& surface) {
    switch (surface.GetType()) {
        case GeomAbs_Cylinder:
            return !surface.Cylinder().Direct();
        case GeomAbs_Cone:
            return !surface.Cone().Direct();
        case GeomAbs_Sphere:
            return !surface.Sphere().Direct();
        case GeomAbs_Torus:
            return !surface.Torus().Direct();
        default:
            return false;
    }
}
Result<bool> is_reversed(const Shape& face) {
    return guarded([&] {
        const BRepAdaptor_Surface surface(face_in(face));
        return surface.GetType() != GeomAbs_Plane && (outwards(surface.Face()) < 0) != runs_clockwise(surface);
    });
}

// A bore's surface may begin far off the body, where the tool did.
std::optional<Frame> place_on_axis(const Form& face) {
    if (face.kind != a_cylinder && face.kind != a_cone && face.kind != a_torus) return std::nullopt;
    Frame place = face.at;
    if (face.kind == a_cylinder) place.origin = place.origin + std::clamp(0.0, face.v0, face.v1) * place.z;
    return place;
}

Result<double> offset_distance(const Shape& face) {
    return guarded([&] {
        const auto surface = Handle(Geom_OffsetSurface)::DownCast(BRep_Tool::Surface(face_in(face)));
        if (surface.IsNull()) throw Failure{unsuitable, "An offset face is needed."};
        return surface->Offset();
    });
}

Result<double> edge_tolerance(const Shape& shape) {
    return guarded([&] { return BRep_Tool::MaxTolerance(in(shape), TopAbs_EDGE); });
}

// A seam bounds its face twice.
Result<std::vector<Shape>> open_edges(const Shape& body) {
    return guarded([&] {
        TopTools_IndexedDataMapOfShapeListOfShape edges;
        TopExp::MapShapesAndAncestors(finite_in(body), TopAbs_EDGE, TopAbs_FACE, edges);
        std::vector<Shape> open;
        for (int i = 1; i <= edges.Extent(); ++i)
            if (edges(i).Extent() == 1 && !BRep_Tool::Degenerated(TopoDS::Edge(edges.FindKey(i))))
                open.push_back(wrap(edges.FindKey(i)));
        return open;
    });
}

Result<Spline> spline_facts(const Shape& shape) {
    return guarded([&] {
        const BRepAdaptor_Curve curve(edge_in(shape));
        const bool is_single = curve.GetType() == GeomAbs_BezierCurve;
        if (!is_single && curve.GetType() != GeomAbs_BSplineCurve) throw Failure{unsuitable, "A spline is needed."};
        return Spline{curve.Degree(), curve.NbPoles(), is_single ? 1 : curve.NbKnots() - 1, curve.IsRational(),
                      curve.IsPeriodic()};
    });
}

Result<std::array<Spline, 2>> spline_face_facts(const Shape& shape) {
    return guarded([&] {
        const BRepAdaptor_Surface face(face_in(shape));
        const bool is_single = face.GetType() == GeomAbs_BezierSurface;
        if (!is_single && face.GetType() != GeomAbs_BSplineSurface)
            throw Failure{unsuitable, "A spline face is needed."};
        return std::array{Spline{face.UDegree(), face.NbUPoles(), is_single ? 1 : face.NbUKnots() - 1,
                                 face.IsURational(), face.IsUPeriodic()},
                          Spline{face.VDegree(), face.NbVPoles(), is_single ? 1 : face.NbVKnots() - 1,
                                 face.IsVRational(), face.IsVPeriodic()}};
    });
}

}  // namespace QDS::Zelt
