#include "zelt/topology.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepClass3d.hxx>
#include <BRepLib.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Precision.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_DataMapOfShapeInteger.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS_Shell.hxx>

#include "zelt/kernel.h"

namespace QDS::Zelt {

Result<std::vector<std::vector<int>>> edges_of_faces(const std::vector<Shape>& faces, const std::vector<Shape>& edges) {
    return guarded([&] {
        TopTools_DataMapOfShapeInteger numbers;
        for (int i = 0; i < std::ssize(edges); ++i)
            for (const TopoDS_Shape& piece : parts(in(edges[i]), TopAbs_EDGE)) numbers.Bind(piece, i);
        std::vector<std::vector<int>> result;
        for (const Shape& face : faces) {
            std::vector<int>& its = result.emplace_back();
            for (const TopoDS_Shape& edge : parts(in(face), TopAbs_EDGE))
                if (const int* number = numbers.Seek(edge); number && !std::ranges::count(its, *number))
                    its.push_back(*number);
        }
        return result;
    });
}

Result<bool> is_smooth(const Shape& edge, const Shape& face, const Shape& other, double angle) {
    return guarded([&] {
        const auto is_smooth = [&](const TopoDS_Shape& piece) {
            return BRepLib::ContinuityOfFaces(TopoDS::Edge(piece), face_in(face), face_in(other), angle) != GeomAbs_C0;
        };
        return std::ranges::all_of(parts(in(edge), TopAbs_EDGE), is_smooth);
    });
}

Result<bool> leads_into(const Shape& circle, const Shape& face) {
    return guarded([&] {
        if (BRepAdaptor_Surface(face_in(face), false).GetType() != GeomAbs_Cylinder)
            throw Failure{unsuitable, "A cylinder is needed."};
        const TopoDS_Shape piece = parts(in(circle), TopAbs_EDGE).front();
        for (TopExp_Explorer side(in(face), TopAbs_EDGE); side.More(); side.Next()) {
            if (!side.Current().IsSame(piece)) continue;
            const BRepAdaptor_Curve curve(TopoDS::Edge(side.Current()));
            gp_Pnt point;
            gp_Vec along;
            curve.D1(curve.FirstParameter(), point, along);
            if (side.Current().Orientation() == TopAbs_REVERSED) along.Reverse();
            const Result<Spot> spot = project(face, vec(point));
            if (!spot) throw spot.error;
            const Vec3 inwards = cross(spot->normal, vec(along));  // seen from outside, a face lies to the left
            return dot(inwards, form(circle)->at.z) > 0;
        }
        throw Failure{nothing_there, "It does not bound that face."};
    });
}

Result<int> count_solids(const Shape& body) {
    return guarded([&] { return static_cast<int>(parts(in(body), TopAbs_SOLID).size()); });
}

Result<std::vector<int>> faces_in_hollows(const Shape& body, const std::vector<Shape>& faces) {
    return guarded([&] {
        TopTools_MapOfShape hidden;
        for (const TopoDS_Shape& solid : parts(in(body), TopAbs_SOLID)) {
            const std::vector<TopoDS_Shape> shells = parts(solid, TopAbs_SHELL);
            if (shells.size() == 1) continue;
            const TopoDS_Shell outer = BRepClass3d::OuterShell(TopoDS::Solid(solid));
            for (const TopoDS_Shape& shell : shells)
                if (!shell.IsSame(outer))
                    for (const TopoDS_Shape& face : parts(shell, TopAbs_FACE)) hidden.Add(face);
        }
        std::vector<int> numbers;
        for (int i = 0; !hidden.IsEmpty() && i < std::ssize(faces); ++i)
            if (std::ranges::any_of(parts(in(faces[i]), TopAbs_FACE),
                                    [&](const TopoDS_Shape& face) { return hidden.Contains(face); }))
                numbers.push_back(i);
        return numbers;
    });
}

Result<std::vector<Vec3>> knot_points(const Shape& shape) {
    return guarded([&] {
        const BRepAdaptor_Curve curve(edge_in(shape));
        std::vector<Vec3> points;
        if (curve.GetType() != GeomAbs_BSplineCurve) return points;
        const auto spline = curve.BSpline();
        const double slack = Precision::PConfusion();
        for (const double knot : spline->Knots())
            if (knot >= curve.FirstParameter() - slack && knot <= curve.LastParameter() + slack)
                points.push_back(vec(curve.Value(knot)));
        if (points.size() > 1 && length(points.back() - points.front()) < Precision::Confusion()) points.pop_back();
        return points;
    });
}

}  // namespace QDS::Zelt
