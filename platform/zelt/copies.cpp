#include "zelt/copies.h"

#include <BRepBuilderAPI_Transform.hxx>
#include <BRepTools_ReShape.hxx>
#include <BRep_Builder.hxx>
#include <BRep_GCurve.hxx>
#include <BRep_TEdge.hxx>
#include <Geom2d_Line.hxx>
#include <TopoDS_Shell.hxx>
#include <TopoDS_Wire.hxx>
#include <algorithm>
#include <array>
#include <cmath>

#include "names.h"
#include "zelt/lineage.h"

namespace QDS::Zelt {

static TopoDS_Shape sheet_of(const std::vector<Shape>& pieces) {
    TopoDS_Shell shell;
    BRep_Builder().MakeShell(shell);
    for (const Shape& piece : pieces)
        if (in(piece).ShapeType() == TopAbs_FACE) BRep_Builder().Add(shell, in(piece));
    return shell;
}

// An edge that is several to the kernel isn't in the body, but these are.
static TopoDS_Shape copy_of(const TopoDS_Shape& piece, BRepBuilderAPI_Transform& mover) {
    if (piece.ShapeType() != TopAbs_WIRE) return mover.ModifiedShape(piece);
    TopoDS_Wire arc;
    BRep_Builder().MakeWire(arc);
    for (const TopoDS_Shape& edge : parts(piece, TopAbs_EDGE)) BRep_Builder().Add(arc, mover.ModifiedShape(edge));
    return arc;
}

Result<Copy> copy(const Shape& body, const std::vector<Shape>& pieces, const Frame& transform) {
    return guarded([&] {
        BRepBuilderAPI_Transform mover(body ? finite_in(body) : sheet_of(pieces), to_transform(transform));
        Copy made{wrap(mover.Shape()), {}};
        for (const Shape& piece : pieces) made.pieces.push_back(wrap(copy_of(in(piece), mover)));
        return made;
    });
}

// The sum is that of a place's former parameter and its new one. Null where that can't be.
static Handle(Geom2d_Curve) turned(const Handle(Geom2d_Curve) & curve, double sum) {
    if (const Handle(Geom2d_Line) line = Handle(Geom2d_Line)::DownCast(curve)) {
        const gp_Dir2d along = line->Direction();
        return new Geom2d_Line(line->Location().Translated(sum * gp_Vec2d(along)), along.Reversed());
    }
    if (std::abs(curve->ReversedParameter(0) - sum) > Precision::PConfusion()) return {};
    return curve->Reversed();
}
static TopoDS_Shape turned(const TopoDS_Edge& edge) {
    double first = 0, last = 0;
    const Handle(Geom_Curve) in_space = BRep_Tool::Curve(edge, first, last);
    if (in_space.IsNull()) return {};
    const double sum = in_space->ReversedParameter(0);
    const TopoDS_Shape own = edge.Located({}).Oriented(TopAbs_FORWARD);
    TopoDS_Shape made = own.EmptyCopied();
    for (const Handle(BRep_CurveRepresentation) & held : Handle(BRep_TEdge)::DownCast(made.TShape())->ChangeCurves()) {
        const Handle(BRep_GCurve) curve = Handle(BRep_GCurve)::DownCast(held);
        if (curve.IsNull()) continue;
        if (curve->IsCurve3D()) {
            curve->Curve3D(curve->Curve3D()->Reversed());
        } else {  // on a seam, the second one is for the other way
            const bool on_seam = curve->IsCurveOnClosedSurface();
            const Handle(Geom2d_Curve) one = turned(curve->PCurve(), sum);
            const Handle(Geom2d_Curve) other = on_seam ? turned(curve->PCurve2(), sum) : one;
            if (one.IsNull() || other.IsNull()) return {};
            curve->PCurve(other);
            if (on_seam) curve->PCurve2(one);
        }
        curve->SetRange(sum - curve->Last(), sum - curve->First());
    }
    for (TopoDS_Iterator end(own); end.More(); end.Next()) BRep_Builder().Add(made, end.Value().Reversed());
    return made.Located(edge.Location()).Oriented(TopAbs::Reverse(edge.Orientation()));
}

Result<Copy> with_reversed(const Copy& copy, const std::vector<Shape>& edges) {
    return guarded([&] {
        const Handle(BRepTools_ReShape) changes = new BRepTools_ReShape;
        for (const Shape& edge : edges)
            if (const TopoDS_Shape made = turned(edge_in(edge)); !made.IsNull()) changes->Replace(edge_in(edge), made);
        Copy made{wrap(changes->Apply(in(copy.whole))), {}};
        for (const Shape& piece : copy.pieces) made.pieces.push_back(wrap(changes->Apply(in(piece))));
        return made;
    });
}

std::vector<Shape> as_in(const Shape& solid, std::vector<Shape> faces) {
    TopTools_IndexedMapOfShape own;
    TopExp::MapShapes(in(solid), TopAbs_FACE, own);
    for (Shape& face : faces)
        if (const int index = own.FindIndex(in(face))) face = wrap(own(index));
    return faces;
}

Body inside_out(Body tool) {
    for (Element& face : tool.faces) face.shape = wrap(in(face.shape).Reversed());
    return tool;
}

Result<Adopted> adopt(int feature, const Shape& shape, const std::vector<Curve>& pieces) {
    return guarded([&] {
        TopTools_IndexedDataMapOfShapeListOfShape edges;
        TopExp::MapShapesAndUniqueAncestors(finite_in(shape), TopAbs_EDGE, TopAbs_FACE, edges);
        Names names;
        const auto elements_in = [](const Shape& piece) {
            return in(piece).ShapeType() == TopAbs_FACE ? std::vector{in(piece)} : parts(in(piece), TopAbs_EDGE);
        };
        for (const auto& [role, piece] : pieces)
            for (const TopoDS_Shape& element : elements_in(piece))
                if (const auto* faces = edges.Seek(element); !faces || faces->Extent() == 1)
                    name(names, element, std::to_string(feature) + ":" + role);

        Adopted adopted{named(in(shape), names), {}};
        if (adopted.body.faces.empty()) throw Failure{unsuitable, "A body needs faces."};
        for (const auto* elements : {&adopted.body.faces, &adopted.body.edges})
            for (const Element& element : *elements)
                for (const TopoDS_Shape& one : elements_in(element.shape)) names.Bind(one, element.id);
        for (const Curve& piece : pieces) {
            const std::string* id = names.Seek(elements_in(piece.shape).at(0));
            adopted.ids.push_back(id ? *id : "");
        }
        return adopted;
    });
}

// ---- Comparing ----
static bool near(double a, double b) { return std::abs(a - b) <= 1e-9 + 1e-12 * std::abs(a); }
static bool near(Vec3 a, Vec3 b) { return near(a.x, b.x) && near(a.y, b.y) && near(a.z, b.z); }
static bool near(const Form& a, const Form& b) {
    const auto same_vector = [&](Vec3 Frame::*field) { return near(a.at.*field, b.at.*field); };
    const auto same_number = [&](double Form::*field) { return near(a.*field, b.*field); };
    return a.kind == b.kind && a.endless == b.endless &&
           std::ranges::all_of(std::array{&Frame::origin, &Frame::x, &Frame::z}, same_vector) &&
           std::ranges::all_of(std::array{&Form::radius, &Form::second, &Form::u0, &Form::u1, &Form::v0, &Form::v1},
                               same_number);
}

bool alike(const Shape& a, const Shape& b) {
    if (is_group(a) || is_group(b))
        return std::ranges::equal(members(a), members(b), alike);  // not only where they end
    constexpr Kind told_by_form[] = {a_point, a_line,     a_circle, an_ellipse, a_plane,
                                     a_cone,  a_cylinder, a_sphere, a_torus};
    const Result<Form> one = form(a), other = form(b);
    if (!one || !other || !near(*one, *other)) return false;
    if (std::ranges::count(told_by_form, one->kind)) return true;
    const Result<Mass> first = mass(a), second = mass(b);
    const Result<Spot> start = evaluate(a, one->u0, one->v0), other_start = evaluate(b, one->u0, one->v0);
    return first && second && near(first->amount, second->amount) && near(first->axes.origin, second->axes.origin) &&
           near(start->point, other_start->point);
}

}  // namespace QDS::Zelt
