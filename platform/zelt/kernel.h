// What the source files of this folder share; the only road to the kernel below.
#pragma once
#include <BRep_Tool.hxx>
#include <Standard_ErrorHandler.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Iterator.hxx>
#include <algorithm>
#include <cmath>
#include <gp_Ax2.hxx>

#include "zelt/geometry.h"

class BRepAdaptor_Surface;

namespace QDS::Zelt {

struct Kernel {
    TopoDS_Shape shape;
};
inline Shape wrap(const TopoDS_Shape& shape) { return std::make_shared<const Kernel>(Kernel{shape}); }
inline const TopoDS_Shape& in(const Shape& shape) {
    if (!shape || shape->shape.IsNull()) throw Failure{unsuitable, "There is no object."};
    return shape->shape;
}
// An edge on which a seam ends is several to the kernel, a wire; this is all of it.
TopoDS_Edge as_one(const TopoDS_Shape& arc);
inline TopoDS_Shape whole_edge(const TopoDS_Shape& shape) {
    return shape.ShapeType() == TopAbs_WIRE ? as_one(shape) : shape;
}
// Of a group; of anything else, itself. Arcs of one circle have their angles from the axes of the first.
std::vector<TopoDS_Shape> pieces_in(const Shape& shape);
// The pieces of a divided face or edge answer as one: the first for their surface or curve.
inline TopoDS_Shape first_in(const Shape& shape) {
    if (in(shape).ShapeType() != TopAbs_COMPOUND) return whole_edge(in(shape));
    const TopoDS_Iterator piece(in(shape));
    return piece.More() ? whole_edge(piece.Value()) : in(shape);
}
inline TopoDS_Edge edge_in(const Shape& shape) {
    if (first_in(shape).ShapeType() != TopAbs_EDGE) throw Failure{unsuitable, "A curve or an edge is needed."};
    return TopoDS::Edge(first_in(shape));
}
inline TopoDS_Face face_in(const Shape& shape) {
    if (first_in(shape).ShapeType() != TopAbs_FACE) throw Failure{unsuitable, "A face is needed."};
    return TopoDS::Face(first_in(shape));
}
inline const TopoDS_Shape& finite_in(const Shape& shape) {
    if (in(shape).Infinite()) throw Failure{unsuitable, "A datum has no size."};
    return in(shape);
}
inline std::vector<TopoDS_Shape> parts(const TopoDS_Shape& shape, TopAbs_ShapeEnum type) {  // each once
    TopTools_IndexedMapOfShape map;
    TopExp::MapShapes(shape, type, map);
    return {map.cbegin(), map.cend()};
}

// A damaged file may give a circle without a radius, which has no end.
inline bool is_finite(const TopoDS_Edge& edge) {
    double first = 0, last = 0;
    BRep_Tool::Range(edge, first, last);
    return std::isfinite(first) && std::isfinite(last);
}
inline bool has_finite_border(const TopoDS_Shape& face) {
    return std::ranges::all_of(parts(face, TopAbs_EDGE),
                               [](const TopoDS_Shape& edge) { return is_finite(TopoDS::Edge(edge)); });
}

constexpr double far = 1e6;  // the end of the world: huge numbers hang the kernel
inline double checked(double number) {
    if (std::abs(number) <= far) return number;
    throw Failure{unsuitable, "A number is out of range."};
}
inline gp_Pnt to_point(Vec3 a) { return {checked(a.x), checked(a.y), checked(a.z)}; }
inline gp_Vec to_vector(Vec3 a) { return {checked(a.x), checked(a.y), checked(a.z)}; }
inline gp_Ax2 to_axes(const Frame& at) { return {to_point(at.origin), to_vector(at.z), to_vector(at.x)}; }
gp_Trsf to_transform(const Frame& to);
template <class T> Vec3 vec(const T& a) { return {a.X(), a.Y(), a.Z()}; }
Spot spot_on(const BRepAdaptor_Surface& face, double u, double v);  // costs far less than making the adaptor

Failure gave_up(const std::string& cause);  // the kernel's own words go to the log, not to the user
void catch_crashes();                       // from now on, inside kernel calls only

// Runs a kernel call. Whatever happens below, the caller gets a value or an error.
template <class Work> auto guarded(Work work) -> Result<decltype(work())> {
    try {
        catch_crashes();
        Standard_ErrorHandler landing;  // the kernel has a macro for this, which is empty after some of its headers
        if (setjmp(landing.Label())) {
            landing.Catches(STANDARD_TYPE(Standard_Failure));
            landing.Error()->Reraise();
        }
        return {work(), {}};
    } catch (const Failure& failure) { return {{}, failure}; } catch (const Standard_Failure& failure) {
        return {{}, gave_up(std::string(failure.DynamicType()->Name()) + ": " + failure.GetMessageString())};
    } catch (const std::exception& failure) { return {{}, gave_up(failure.what())}; }
}

}  // namespace QDS::Zelt
