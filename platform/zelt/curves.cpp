// Numbers, and objects that belong to no body.
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRep_Builder.hxx>
#include <GeomAPI_Interpolate.hxx>
#include <GeomAPI_PointsToBSplineSurface.hxx>
#include <GeomLib.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Precision.hxx>
#include <algorithm>
#include <gp_Circ.hxx>
#include <gp_Elips.hxx>
#include <gp_GTrsf2d.hxx>
#include <gp_Hypr.hxx>
#include <gp_Lin.hxx>
#include <gp_Parab.hxx>
#include <gp_Pln.hxx>

#include "arcs.h"
#include "kernel.h"

namespace QDS::Zelt {

double length(Vec3 a) { return std::hypot(a.x, a.y, a.z); }
double angle(Vec3 a, Vec3 b) { return std::atan2(length(cross(a, b)), dot(a, b)); }

bool same(const Shape& a, const Shape& b) {
    if (a == b || !a || !b) return a == b;
    if (a->shape.IsSame(b->shape)) return true;
    const auto has_members = [](const Shape& shape) {
        return is_group(shape) || shape->shape.ShapeType() == TopAbs_WIRE;
    };
    if (a->shape.IsNull() || b->shape.IsNull() || !has_members(a) || !has_members(b)) return false;
    TopoDS_Iterator one(a->shape), other(b->shape);
    for (; one.More() && other.More() && one.Value().IsSame(other.Value()); one.Next()) other.Next();
    return !one.More() && !other.More();
}

static Shape edge(BRepBuilderAPI_MakeEdge maker) { return wrap(maker.Edge()); }

Result<Shape> point(Vec3 at) {
    return guarded([&] { return wrap(BRepBuilderAPI_MakeVertex(to_point(at)).Vertex()); });
}
Result<Shape> line(Vec3 from, Vec3 to) {
    return guarded([&] { return edge({to_point(from), to_point(to)}); });
}
Result<Shape> arc(const Frame& at, double radius, double from, double to) {
    return guarded([&] { return edge({gp_Circ(to_axes(at), checked(radius)), checked(from), checked(to)}); });
}
Result<Shape> ellipse(const Frame& at, double major, double minor, double from, double to) {
    return guarded([&] {
        return edge({gp_Elips(to_axes(at), checked(major), checked(minor)), checked(from), checked(to)});
    });
}
Result<Shape> parabola(const Frame& apex, double focal_length, double from_y, double to_y) {
    return guarded([&] {
        if (!(focal_length > 0)) throw Failure{unsuitable, "The focal length has to be above 0."};
        return edge({gp_Parab(to_axes(apex), checked(focal_length)), checked(from_y), checked(to_y)});
    });
}
Result<Shape> hyperbola(const Frame& centre, double major, double minor, double from_y, double to_y) {
    return guarded([&] {
        const auto parameter = [&](double y) { return checked(std::asinh(checked(y) / minor)); };
        return edge({gp_Hypr(to_axes(centre), checked(major), checked(minor)), parameter(from_y), parameter(to_y)});
    });
}

// ---- Free forms ----
Result<Shape> spline(const std::vector<Vec3>& through, bool closed) {
    return guarded([&] {
        if (through.size() < 2) throw Failure{unsuitable, "A spline needs two points."};
        const Handle(TColgp_HArray1OfPnt) points = new TColgp_HArray1OfPnt(1, int(through.size()));
        std::ranges::transform(through, &points->ChangeFirst(), to_point);
        GeomAPI_Interpolate maker(points, closed, Precision::Confusion());
        maker.Perform();
        return edge(BRepBuilderAPI_MakeEdge(maker.Curve()));
    });
}
Result<Shape> spline_face(const std::vector<std::vector<Vec3>>& through) {
    return guarded([&] {
        const int rows = int(through.size()), columns = rows ? int(through[0].size()) : 0;
        if (rows < 2 || columns < 2 || std::ranges::count(through, through[0].size(), std::ranges::size) != rows)
            throw Failure{unsuitable, "A face needs two or more rows of as many points each."};
        TColgp_Array2OfPnt points(1, rows, 1, columns);
        for (int row = 0; row < rows; ++row)
            for (int column = 0; column < columns; ++column)
                points(row + 1, column + 1) = to_point(through[row][column]);
        GeomAPI_PointsToBSplineSurface maker;
        maker.Interpolate(points);
        return wrap(BRepBuilderAPI_MakeFace(maker.Surface(), Precision::Confusion()).Face());
    });
}

// ---- Datums ----
// Endless curves and faces break the kernel, so these are only very long, and marked.
constexpr double end = 4 * far;
static Shape endless(BRepBuilderAPI_MakeShape&& maker) {
    TopoDS_Shape datum = maker.Shape();
    datum.Infinite(true);
    return wrap(datum);
}
Result<Shape> datum_axis(Vec3 point, Vec3 direction) {
    return guarded(
        [&] { return endless(BRepBuilderAPI_MakeEdge(gp_Lin(to_point(point), to_vector(direction)), -end, end)); });
}
Result<Shape> datum_plane(Vec3 point, Vec3 normal) {
    return guarded([&] {
        return endless(BRepBuilderAPI_MakeFace(gp_Pln(to_point(point), to_vector(normal)), -end, end, -end, end));
    });
}

// ---- From other objects ----
Result<Shape> trimmed(const Shape& curve, double from, double to) {
    return guarded([&] {
        double first, last;
        return edge({BRep_Tool::Curve(edge_in(curve), first, last), checked(from), checked(to)});
    });
}
// Where a range runs down, that parameter counts the other way in the new face.
Result<Shape> trimmed(const Shape& face, double u0, double u1, double v0, double v1) {
    return guarded([&] {
        Handle(Geom_Surface) surface = BRep_Tool::Surface(face_in(face));
        TopAbs_Orientation orientation = face_in(face).Orientation();
        if (u0 > u1) {
            u0 = surface->UReversedParameter(u0), u1 = surface->UReversedParameter(u1);
            surface = surface->UReversed();
            orientation = TopAbs::Reverse(orientation);
        }
        if (v0 > v1) {
            v0 = surface->VReversedParameter(v0), v1 = surface->VReversedParameter(v1);
            surface = surface->VReversed();
            orientation = TopAbs::Reverse(orientation);
        }
        BRepBuilderAPI_MakeFace patch(surface, checked(u0), checked(u1), checked(v0), checked(v1),
                                      Precision::Confusion());
        return wrap(patch.Face().Oriented(orientation));
    });
}

gp_Trsf to_transform(const Frame& to) {
    const gp_Vec x = to_vector(to.x), y = to_vector(to.y), z = to_vector(to.z), o = to_vector(to.origin);
    const double size = x.SquareMagnitude(), slack = 1e-9 * size;
    for (const double skew : {x * y, y * z, z * x, y * y - size, z * z - size})
        if (std::abs(skew) > slack) throw Failure{unsuitable, "The transform would distort the object."};
    gp_Trsf transform;
    transform.SetValues(x.X(), y.X(), z.X(), o.X(), x.Y(), y.Y(), z.Y(), o.Y(), x.Z(), y.Z(), z.Z(), o.Z());
    return transform;
}

// A rim counts on the cylinder that it borders. Where the kernel scales or mirrors an edge without a face, it forgets
// that.
static void keep_cylinder(const TopoDS_Edge& rim, const TopoDS_Edge& copy, const gp_Trsf& transform) {
    const auto beside = find_cylinder_beside(rim);
    if (!beside) return;
    const gp_Trsf whole = transform * beside->place.Transformation();
    BRep_Builder().UpdateEdge(copy,
                              GeomLib::GTransform(beside->border, beside->surface->ParametricTransformation(whole)),
                              Handle(Geom_Surface)::DownCast(beside->surface->Transformed(whole)), TopLoc_Location(),
                              BRep_Tool::Tolerance(copy));
}

Result<Shape> moved(const Shape& shape, const Frame& to) {
    return guarded([&] {
        const gp_Trsf transform = to_transform(to);
        const TopoDS_Shape original = whole_edge(in(shape));
        BRepBuilderAPI_Transform mover(original, transform);
        TopoDS_Shape result = mover.Shape();
        const bool was_copied = !result.IsPartner(original);
        if (was_copied && parts(original, TopAbs_FACE).empty())
            for (const TopoDS_Shape& edge : parts(original, TopAbs_EDGE))
                keep_cylinder(TopoDS::Edge(edge), TopoDS::Edge(mover.ModifiedShape(edge)), transform);
        if (transform.IsNegative() && result.ShapeType() == TopAbs_FACE)  // the kernel turns those all one way
            result.Orientation(TopAbs::Reverse(in(shape).Orientation()));
        result.Infinite(in(shape).Infinite());
        return wrap(result);
    });
}

Result<Shape> group(const std::vector<Shape>& shapes) {
    return guarded([&] {
        TopoDS_Compound all;
        BRep_Builder().MakeCompound(all);
        for (const Shape& shape : shapes) BRep_Builder().Add(all, finite_in(shape));
        return wrap(all);
    });
}
bool is_group(const Shape& shape) {
    return shape && !shape->shape.IsNull() && shape->shape.ShapeType() == TopAbs_COMPOUND;
}

}  // namespace QDS::Zelt
