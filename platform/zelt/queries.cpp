// Questions about one object.
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepTools.hxx>
#include <GeomLib.hxx>
#include <Precision.hxx>
#include <algorithm>
#include <optional>

#include "kernel.h"
#include "zelt/lineage.h"

namespace QDS::Zelt {

// ---- Form ----
template <class Position> static void place(Form& form, const Position& at, double radius = 0, double second = 0) {
    form.at = {vec(at.Location()), vec(at.XDirection()), vec(at.YDirection()), vec(at.Direction())};
    form.radius = radius;
    form.second = second;
}

static Form form_of(const TopoDS_Edge& edge) {
    constexpr Kind kinds[] = {a_line,   a_circle, an_ellipse,  a_hyperbola, a_parabola,
                              a_spline, a_spline, other_curve, other_curve};
    const BRepAdaptor_Curve curve(edge);
    Form form;
    form.kind = kinds[curve.GetType()];
    form.endless = edge.Infinite();
    form.u0 = curve.FirstParameter(), form.u1 = curve.LastParameter();
    if (form.kind == a_line) place(form, gp_Ax2(curve.Line().Location(), curve.Line().Direction()));
    if (form.kind == a_circle) place(form, curve.Circle().Position(), curve.Circle().Radius());
    if (form.kind == an_ellipse)
        place(form, curve.Ellipse().Position(), curve.Ellipse().MajorRadius(), curve.Ellipse().MinorRadius());
    if (form.kind == a_parabola) place(form, curve.Parabola().Position(), curve.Parabola().Focal());
    if (form.kind == a_hyperbola)
        place(form, curve.Hyperbola().Position(), curve.Hyperbola().MajorRadius(), curve.Hyperbola().MinorRadius());
    return form;
}

static Form form_of(const TopoDS_Face& face) {
    constexpr Kind kinds[] = {a_plane,       a_cylinder,   a_cone,       a_sphere,  a_torus,   a_spline_face,
                              a_spline_face, a_revolution, an_extrusion, an_offset, other_face};
    const BRepAdaptor_Surface surface(face, false);
    Form form;
    form.kind = kinds[surface.GetType()];
    form.endless = face.Infinite();
    BRepTools::UVBounds(face, form.u0, form.u1, form.v0, form.v1);
    if (form.kind == a_plane) place(form, surface.Plane().Position());
    if (form.kind == a_cylinder) place(form, surface.Cylinder().Position(), surface.Cylinder().Radius());
    if (form.kind == a_cone)
        place(form, surface.Cone().Position(), surface.Cone().RefRadius(), surface.Cone().SemiAngle());
    if (form.kind == a_sphere) place(form, surface.Sphere().Position(), surface.Sphere().Radius());
    if (form.kind == a_torus)
        place(form, surface.Torus().Position(), surface.Torus().MajorRadius(), surface.Torus().MinorRadius());
    return form;
}

// ---- Pieces of one face or edge ----
static bool lies_on(const TopoDS_Shape& piece, const TopoDS_Shape& first) {  // and has the same parameters there
    if (piece.ShapeType() != first.ShapeType()) return false;
    if (piece.ShapeType() == TopAbs_EDGE) {
        const BRepAdaptor_Curve its(TopoDS::Edge(piece)), other(TopoDS::Edge(first));
        const auto agree = [&](double u) { return its.Value(u).IsEqual(other.Value(u), Precision::Confusion()); };
        return its.GetType() == other.GetType() && agree(its.FirstParameter()) && agree(its.LastParameter());
    }
    if (piece.ShapeType() != TopAbs_FACE) return false;
    const BRepAdaptor_Surface its(TopoDS::Face(piece)), other(TopoDS::Face(first));
    const auto agree = [&](double u, double v) {
        return its.Value(u, v).IsEqual(other.Value(u, v), Precision::Confusion());
    };
    const double u0 = its.FirstUParameter(), u1 = its.LastUParameter(), v0 = its.FirstVParameter();
    return its.GetType() == other.GetType() && agree(u0, v0) && agree((u0 + u1) / 2, its.LastVParameter());
}
static bool are_one(const std::vector<TopoDS_Shape>& pieces) {
    if (pieces.empty()) return false;
    const TopoDS_Shape& first = pieces.front();
    return (first.ShapeType() == TopAbs_EDGE || first.ShapeType() == TopAbs_FACE) &&
           std::ranges::all_of(pieces, [&](const TopoDS_Shape& piece) { return lies_on(piece, first); });
}
Result<Shape> on_same_curve(const Shape& group, const Shape& piece) {
    return guarded([&] {
        std::vector<Shape> pieces;
        for (const Shape& member : members(group))
            if (are_one({pieces_in(piece).front(), pieces_in(member).front()})) pieces.push_back(member);
        return *Zelt::group(pieces);
    });
}
static Form form_of_pieces(const std::vector<TopoDS_Shape>& pieces) {
    std::optional<Form> all;
    for (const TopoDS_Shape& piece : pieces) {
        const bool is_edge = piece.ShapeType() == TopAbs_EDGE;
        const Form one = is_edge ? form_of(TopoDS::Edge(piece)) : form_of(TopoDS::Face(piece));
        if (!all) all = one;
        all->u0 = std::min(all->u0, one.u0), all->u1 = std::max(all->u1, one.u1);
        all->v0 = std::min(all->v0, one.v0), all->v1 = std::max(all->v1, one.v1);
    }
    return *all;
}

Result<Form> form(const Shape& shape) {
    return guarded([&] {
        const TopoDS_Shape object = whole_edge(in(shape));
        if (is_group(shape))
            if (const auto pieces = pieces_in(shape); are_one(pieces)) return form_of_pieces(pieces);
        if (object.ShapeType() == TopAbs_EDGE) return form_of(TopoDS::Edge(object));
        if (object.ShapeType() == TopAbs_FACE) return form_of(TopoDS::Face(object));
        if (object.ShapeType() == TopAbs_VERTEX) return Form{a_point, {vec(BRep_Tool::Pnt(TopoDS::Vertex(object)))}};
        if (!parts(object, TopAbs_SOLID).empty()) return Form{a_solid, {}};
        return Form{parts(object, TopAbs_FACE).empty() ? no_kind : a_sheet, {}};
    });
}

// ---- Places on curves and faces ----
Spot spot_on(const BRepAdaptor_Surface& surface, double u, double v) {
    Spot spot{checked(u), checked(v), {}, {}, {}, {}};
    gp_Pnt point;
    gp_Vec along_u, along_v;
    surface.D1(u, v, point, along_u, along_v);
    gp_Dir normal;
    if (GeomLib::NormEstim(BRep_Tool::Surface(surface.Face()), {u, v}, 1e-9, normal) < 3)  // at a pole too
        spot.normal = vec(surface.Face().Orientation() == TopAbs_REVERSED ? normal.Reversed() : normal);
    spot.point = vec(point), spot.along_u = vec(along_u), spot.along_v = vec(along_v);
    return spot;
}
static Spot spot_on(const BRepAdaptor_Curve& curve, double u) {
    Spot spot{checked(u), 0, {}, {}, {}, {}};
    gp_Pnt point;
    gp_Vec along, bend;
    curve.D2(u, point, along, bend);
    const gp_Vec inward = along.Crossed(bend).Crossed(along);
    if (inward.Magnitude() > 1e-12) spot.normal = vec(inward.Normalized());
    spot.point = vec(point), spot.along_u = vec(along);
    return spot;
}
Result<Spot> evaluate(const Shape& shape, double u, double v) {
    return guarded([&] {
        if (first_in(shape).ShapeType() == TopAbs_EDGE) return spot_on(BRepAdaptor_Curve(edge_in(shape)), u);
        return spot_on(BRepAdaptor_Surface(face_in(shape)), u, v);
    });
}

}  // namespace QDS::Zelt
