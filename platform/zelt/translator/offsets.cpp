#include <BRepTools.hxx>
#include <BRepTools_Modification.hxx>
#include <BRepTools_Modifier.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_OffsetCurve.hxx>
#include <Geom_OffsetSurface.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Geom_SweptSurface.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <ShapeBuild_ReShape.hxx>
#include <ShapeConstruct.hxx>
#include <ShapeCustom.hxx>
#include <algorithm>

#include "document.h"

namespace QDS::Zelt::Translator {

static constexpr double tolerance = 1e-6;
static constexpr int most_segments = 1000, highest_degree = 9;

static bool is_offset(const Handle(Geom_Curve) & curve) {
    if (const auto trimmed = Handle(Geom_TrimmedCurve)::DownCast(curve)) return is_offset(trimmed->BasisCurve());
    return !curve.IsNull() && curve->IsKind(STANDARD_TYPE(Geom_OffsetCurve));
}

static bool is_swept_from_offset(const Handle(Geom_Surface) & surface) {
    if (const auto trimmed = Handle(Geom_RectangularTrimmedSurface)::DownCast(surface))
        return is_swept_from_offset(trimmed->BasisSurface());
    if (const auto offset = Handle(Geom_OffsetSurface)::DownCast(surface))
        return is_swept_from_offset(offset->BasisSurface());
    const auto swept = Handle(Geom_SweptSurface)::DownCast(surface);
    return !swept.IsNull() && is_offset(swept->BasisCurve());
}

static auto need(auto spline) {  // without it, the file would lack something in silence
    if (spline.IsNull()) throw Standard_Failure("No spline comes near enough.");
    return spline;
}

// Both are null where the writers know what is there. The new ones have the same parameters.
static Handle(Geom_Curve) replace_curve(const TopoDS_Edge& edge, TopLoc_Location& place) {
    double first = 0, last = 0;
    const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, place, first, last);
    if (!is_offset(curve)) return {};
    return need(ShapeConstruct::ConvertCurveToBSpline(curve, first, last, tolerance, GeomAbs_C1, most_segments,
                                                      highest_degree));
}
static Handle(Geom_Surface) replace_surface(const TopoDS_Face& face, TopLoc_Location& place) {
    const Handle(Geom_Surface) surface = BRep_Tool::Surface(face, place);
    if (is_swept_from_offset(surface)) {
        double u = 0, last_u = 0, v = 0, last_v = 0;
        BRepTools::UVBounds(face, u, last_u, v, last_v);
        return need(ShapeConstruct::ConvertSurfaceToBSpline(surface, u, last_u, v, last_v, tolerance, GeomAbs_C1,
                                                            most_segments, highest_degree));
    }
    const auto offset = Handle(Geom_OffsetSurface)::DownCast(surface);
    return offset.IsNull() ? nullptr : offset->Surface();  // from a cylinder it is one, too
}

namespace {
class WithoutOffsets : public BRepTools_Modification {
    Standard_Boolean NewCurve(const TopoDS_Edge& edge, Handle(Geom_Curve) & curve, TopLoc_Location& place,
                              Standard_Real& gap) override {
        curve = replace_curve(edge, place);
        gap = std::max(BRep_Tool::Tolerance(edge), tolerance);
        return !curve.IsNull();
    }
    Standard_Boolean NewSurface(const TopoDS_Face& face, Handle(Geom_Surface) & surface, TopLoc_Location& place,
                                Standard_Real& gap, Standard_Boolean& turns_wires,
                                Standard_Boolean& turns_face) override {
        surface = replace_surface(face, place);
        gap = std::max(BRep_Tool::Tolerance(face), tolerance);
        turns_wires = turns_face = false;
        return !surface.IsNull();
    }
    // An edge loses its place on a face when either is replaced, unless it gets that anew.
    Standard_Boolean NewCurve2d(const TopoDS_Edge& edge, const TopoDS_Face& face, const TopoDS_Edge& new_edge,
                                const TopoDS_Face& new_face, Handle(Geom2d_Curve) & curve,
                                Standard_Real& gap) override {
        double first = 0, last = 0;
        Standard_Boolean is_stored = false;
        curve = BRep_Tool::CurveOnSurface(edge, face, first, last, &is_stored);
        gap = std::max(BRep_Tool::Tolerance(edge), tolerance);
        return is_stored && !(edge.IsSame(new_edge) && face.IsSame(new_face));
    }
    Standard_Boolean NewPoint(const TopoDS_Vertex&, gp_Pnt&, Standard_Real&) override { return false; }
    Standard_Boolean NewParameter(const TopoDS_Vertex&, const TopoDS_Edge&, Standard_Real&, Standard_Real&) override {
        return false;
    }
    GeomAbs_Shape Continuity(const TopoDS_Edge& edge, const TopoDS_Face& a, const TopoDS_Face& b, const TopoDS_Edge&,
                             const TopoDS_Face&, const TopoDS_Face&) override {
        return BRep_Tool::Continuity(edge, a, b);
    }
};
}  // namespace

void replace_offsets(std::vector<Item>& items) {
    change_shapes(items, [](const TopoDS_Shape& all) {
        TopTools_DataMapOfShapeShape done;
        BRepTools_Modifier modifier;
        return ShapeCustom::ApplyModifier(all, new WithoutOffsets, done, modifier);
    });
}

}  // namespace QDS::Zelt::Translator
