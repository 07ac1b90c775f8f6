#include "zelt/heal.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <BRepLib_CheckCurveOnSurface.hxx>
#include <Precision.hxx>
#include <ShapeAnalysis_Wire.hxx>
#include <ShapeBuild_ReShape.hxx>
#include <ShapeFix_Face.hxx>
#include <ShapeFix_FixSmallFace.hxx>
#include <ShapeFix_Shape.hxx>
#include <ShapeFix_ShapeTolerance.hxx>
#include <ShapeFix_Wire.hxx>
#include <ShapeFix_Wireframe.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <algorithm>

#include "kernel.h"
#include "merging.h"

namespace QDS::Zelt {

using Changes = Handle(ShapeBuild_ReShape);
using Neighbours = TopTools_IndexedDataMapOfShapeListOfShape;

static int count(const Healing& healing, TopAbs_ShapeEnum type) { return parts(in(healing.body), type).size(); }
static Neighbours neighbours(const Healing& healing, TopAbs_ShapeEnum of, TopAbs_ShapeEnum type) {
    Neighbours map;
    TopExp::MapShapesAndAncestors(in(healing.body), of, type, map);
    return map;
}

// Makes the changes that the work has noted, and answers how many of the type are gone by them.
template <class Work> static Result<int> reshape(Healing& healing, TopAbs_ShapeEnum type, Work work) {
    return guarded([&] {
        const int before = count(healing, type);
        const Changes changes = new ShapeBuild_ReShape;
        work(in(healing.body), changes);
        const auto bodies = parts(changes->Apply(in(healing.body)), in(healing.body).ShapeType());
        if (bodies.size() != 1) throw Failure{unsuitable, "The body would not stay in one piece."};
        healing.body = wrap(bodies[0]);
        for (Shape& element : healing.followed) {
            if (!element) continue;
            const auto pieces = parts(changes->Apply(in(element)), in(element).ShapeType());
            element = pieces.empty() ? nullptr : wrap(pieces[0]);
        }
        return std::max(0, before - count(healing, type));
    });
}

// An edge on which a seam ends is followed by the first of what it is to the kernel.
static TopoDS_Shape to_follow(const TopoDS_Shape& element) {
    return element.ShapeType() == TopAbs_WIRE ? parts(element, TopAbs_EDGE).front() : element;
}

Result<Healing> begin_healing(const Shape& body, const std::vector<Shape>& followed, double tolerance) {
    return guarded([&] {
        BRepBuilderAPI_Copy copy(in(body));
        Healing healing{wrap(copy.Shape()), {}, tolerance};
        for (const Shape& element : followed)
            healing.followed.push_back(wrap(copy.ModifiedShape(to_follow(in(element)))));
        return healing;
    });
}

// ---- Tolerances ----
static bool lower_tolerance(const TopoDS_Shape& element, double present, double needed) {
    constexpr double margin = 1.05, worthwhile = 0.9;
    if (needed * margin > present * worthwhile) return false;
    ShapeFix_ShapeTolerance().SetTolerance(element, needed * margin, element.ShapeType());
    return true;
}

Result<int> reset_large_edge_tolerances(Healing& healing) {
    return guarded([&] {
        const Neighbours faces = neighbours(healing, TopAbs_EDGE, TopAbs_FACE);
        int lowered = 0;
        for (int i = 1; i <= faces.Extent(); ++i) {
            const TopoDS_Edge& edge = TopoDS::Edge(faces.FindKey(i));
            const double present = BRep_Tool::Tolerance(edge);
            if (present <= healing.tolerance || BRep_Tool::Degenerated(edge)) continue;
            double needed = Precision::Confusion();
            for (const TopoDS_Shape& face : faces(i)) {
                BRepLib_CheckCurveOnSurface gap(edge, TopoDS::Face(face));
                gap.Perform();
                needed = std::max(
                    {needed, gap.IsDone() ? gap.MaxDistance() : present, BRep_Tool::Tolerance(TopoDS::Face(face))});
            }
            lowered += lower_tolerance(edge, present, needed);
        }
        return lowered;
    });
}

Result<int> reset_large_vertex_tolerances(Healing& healing) {
    return guarded([&] {
        const Neighbours edges = neighbours(healing, TopAbs_VERTEX, TopAbs_EDGE);
        int lowered = 0;
        for (int i = 1; i <= edges.Extent(); ++i) {
            const TopoDS_Vertex& vertex = TopoDS::Vertex(edges.FindKey(i));
            const double present = BRep_Tool::Tolerance(vertex);
            if (present <= healing.tolerance) continue;
            double needed = Precision::Confusion();
            for (const TopoDS_Shape& shape : edges(i)) {
                const TopoDS_Edge& edge = TopoDS::Edge(shape);
                const gp_Pnt end = BRepAdaptor_Curve(edge).Value(BRep_Tool::Parameter(vertex, edge));
                needed = std::max(needed, end.Distance(BRep_Tool::Pnt(vertex)) + BRep_Tool::Tolerance(edge));
            }
            lowered += lower_tolerance(vertex, present, needed);
        }
        return lowered;
    });
}

// ---- Faces and edges ----
// Mends the faces of which a border has the fault.
template <class Fault> static Result<int> mend_borders(Healing& healing, Fault has_fault) {
    return reshape(healing, TopAbs_EDGE, [&](const TopoDS_Shape& body, const Changes& changes) {
        for (const TopoDS_Shape& face : parts(body, TopAbs_FACE)) {
            const auto is_faulty = [&](const TopoDS_Shape& wire) {
                ShapeAnalysis_Wire border(TopoDS::Wire(wire), TopoDS::Face(face), Precision::Confusion());
                return has_fault(border);
            };
            if (std::ranges::none_of(parts(face, TopAbs_WIRE), is_faulty)) continue;
            ShapeFix_Face fix(TopoDS::Face(face));
            fix.SetContext(changes);
            fix.SetMaxTolerance(healing.tolerance);
            fix.FixWireTool()->ModifyTopologyMode() = true;
            fix.Perform();
        }
    });
}

Result<int> repair_self_intersecting_faces(Healing& healing) {
    return mend_borders(healing, [](ShapeAnalysis_Wire& border) { return border.CheckSelfIntersection(); });
}

Result<int> remove_spikes(Healing& healing) {
    return mend_borders(healing, [&](ShapeAnalysis_Wire& border) {
        int shorter = 0;
        double parameter = 0;
        for (int edge = 1; edge <= border.NbEdges(); ++edge)
            if (border.CheckNotchedEdges(edge, shorter, parameter, healing.tolerance)) return true;
        return false;
    });
}

Result<int> collapse_tiny_edges(Healing& healing) {
    return reshape(healing, TopAbs_EDGE, [&](const TopoDS_Shape& body, const Changes& changes) {
        ShapeFix_Wireframe fix(body);
        fix.SetContext(changes);
        fix.SetPrecision(healing.tolerance);
        fix.ModeDropSmallEdges() = true;
        fix.FixSmallEdges();
    });
}

template <class Fix> static Result<int> remove_faces(Healing& healing, Fix remove) {
    return reshape(healing, TopAbs_FACE, [&](const TopoDS_Shape& body, const Changes& changes) {
        ShapeFix_FixSmallFace fix;
        fix.SetContext(changes);
        fix.Init(body);
        fix.SetPrecision(healing.tolerance);
        remove(fix);
    });
}
Result<int> remove_tiny_faces(Healing& healing) {
    return remove_faces(healing, [](ShapeFix_FixSmallFace& fix) { fix.FixSpotFace(); });
}
Result<int> remove_sliver_faces(Healing& healing) {
    return remove_faces(healing, [](ShapeFix_FixSmallFace& fix) { fix.FixStripFace(); });
}

Result<int> delete_wire_edges(Healing& healing) {
    return reshape(healing, TopAbs_EDGE, [](const TopoDS_Shape& body, const Changes& changes) {
        for (const TopoDS_Shape& edge : parts(body, TopAbs_EDGE))
            if (edge.Orientation() == TopAbs_INTERNAL || edge.Orientation() == TopAbs_EXTERNAL) changes->Remove(edge);
    });
}

Result<int> delete_redundant(Healing& healing) {
    return guarded([&] {
        const int before = count(healing, TopAbs_EDGE);
        match_ranges(in(healing.body));
        Shapes kept;
        for (const Shape& element : healing.followed)
            if (element) kept.push_back(in(element));
        const auto merged = merge_copy(in(healing.body), kept);
        if (!merged) return 0;  // the body may stay as it is
        healing.body = wrap(merged->shape);
        for (Shape& element : healing.followed)
            if (element && !merged->history->Modified(in(element)).IsEmpty())
                element = wrap(merged->history->Modified(in(element)).First());
        return before - count(healing, TopAbs_EDGE);
    });
}

Result<int> heal_faults(Healing& healing) {
    if (is_sound(healing.body)) return {};
    const Result<int> done = reshape(healing, TopAbs_EDGE, [&](const TopoDS_Shape& body, const Changes& changes) {
        ShapeFix_Shape fix(body);
        fix.SetContext(changes);
        fix.SetMaxTolerance(healing.tolerance);
        fix.Perform();
    });
    return {is_sound(healing.body), done.error};
}

bool is_sound(const Shape& body) {
    return *guarded([&] { return BRepCheck_Analyzer(in(body)).IsValid(); });
}
static bool is_closed(const Shape& body) {
    return std::ranges::all_of(parts(in(body), TopAbs_SHELL),
                               [](const TopoDS_Shape& shell) { return BRep_Tool::IsClosed(shell); });
}
bool is_spoilt(const Shape& before, const Healing& healing) {
    if ((is_sound(before) && !is_sound(healing.body)) || (is_closed(before) && !is_closed(healing.body))) return true;
    constexpr double most = 0.05;  // of a body that is hardly thicker than the tolerance
    const auto was = mass(before), is = mass(healing.body), skin = mass(before, its_faces);
    return was && is && skin &&
           std::abs(is->amount - was->amount) > std::min(skin->amount * healing.tolerance, was->amount * most);
}
bool is_same_element(const Shape& element, const Shape& followed) {
    if (!element || !followed) return false;
    const auto is_it = [&](const TopoDS_Shape& piece) { return piece.IsSame(followed->shape); };
    return is_it(element->shape) || (element->shape.ShapeType() == TopAbs_WIRE &&
                                     std::ranges::any_of(parts(element->shape, TopAbs_EDGE), is_it));
}

}  // namespace QDS::Zelt
