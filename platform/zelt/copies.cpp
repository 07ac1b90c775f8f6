#include "zelt/copies.h"

#include <BRepBuilderAPI_Transform.hxx>
#include <BRep_Builder.hxx>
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
