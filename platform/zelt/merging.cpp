#include "merging.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <BRepLib.hxx>
#include <BRep_Builder.hxx>
#include <Precision.hxx>
#include <ShapeUpgrade_UnifySameDomain.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS_Iterator.hxx>
#include <gp_Lin.hxx>
#include <set>

#include "kernel.h"

namespace QDS::Zelt {

bool is_valid(const TopoDS_Shape& shape) {
    const auto has_length = [](const TopoDS_Shape& edge) {
        double first = 0, last = 0;
        BRep_Tool::Range(TopoDS::Edge(edge), first, last);
        return last - first > Precision::PConfusion();
    };
    if (!std::ranges::all_of(parts(shape, TopAbs_EDGE), has_length)) return false;  // there the kernel goes on for ever
    return BRepCheck_Analyzer(shape).IsValid();
}

static TopoDS_Face with_own_surface(const TopoDS_Face& face) {
    const BRep_Builder builder;
    TopLoc_Location place;
    const Handle(Geom_Surface) shared = BRep_Tool::Surface(face, place);
    TopoDS_Face own = TopoDS::Face(face.EmptyCopied());
    builder.UpdateFace(own, Handle(Geom_Surface)::DownCast(shared->Copy()), place, BRep_Tool::Tolerance(face));
    for (TopoDS_Iterator border(face); border.More(); border.Next()) builder.Add(own, border.Value());
    for (const TopoDS_Shape& part : parts(own, TopAbs_EDGE)) {
        const TopoDS_Edge edge = TopoDS::Edge(part.Oriented(TopAbs_FORWARD));
        double first = 0, last = 0;
        const Handle(Geom2d_Curve) curve = BRep_Tool::CurveOnSurface(edge, face, first, last);
        if (BRep_Tool::IsClosed(edge, face)) {
            const TopoDS_Edge back = TopoDS::Edge(edge.Reversed());
            builder.UpdateEdge(edge, curve, BRep_Tool::CurveOnSurface(back, face, first, last), own, 0);
        } else {
            builder.UpdateEdge(edge, curve, own, 0);
        }
        builder.Range(edge, own, first, last);
    }
    return own;
}

TopoDS_Shape with_own_surfaces(const TopoDS_Shape& shape, ShapeBuild_ReShape& changes) {
    std::set<Handle(Geom_Surface)> known;
    for (const TopoDS_Shape& part : parts(shape, TopAbs_FACE)) {
        const TopoDS_Face face = TopoDS::Face(part.Oriented(TopAbs_FORWARD));
        TopLoc_Location place;
        if (BRepAdaptor_Surface(face, false).GetType() == GeomAbs_Plane) continue;  // it has no turns
        if (!known.insert(BRep_Tool::Surface(face, place)).second) changes.Replace(face, with_own_surface(face));
    }
    return changes.Apply(shape);
}

void match_ranges(const TopoDS_Shape& shape) {
    for (const TopoDS_Shape& edge : parts(shape, TopAbs_EDGE)) BRepLib::SameRange(TopoDS::Edge(edge));
}

bool can_merge(const TopoDS_Shape& shape, const Shapes& kept) try {
    BRepBuilderAPI_Copy copy(shape);
    ShapeUpgrade_UnifySameDomain maker(copy.Shape(), true, true, false);
    TopTools_IndexedMapOfShape present;  // healing may have removed what it follows
    TopExp::MapShapes(shape, present);
    for (const TopoDS_Shape& part : kept)
        if (present.Contains(part)) maker.KeepShape(copy.ModifiedShape(part));
    maker.Build();
    return is_valid(maker.Shape()) || !is_valid(shape);
} catch (const Standard_Failure&) { return false; }

namespace {
struct Round {
    gp_Cylinder cylinder;
    Shapes rims;
};
}  // namespace
static bool is_same(const gp_Cylinder& a, const gp_Cylinder& b) {
    return std::abs(a.Radius() - b.Radius()) < Precision::Confusion() &&
           a.Axis().IsParallel(b.Axis(), Precision::Angular()) &&
           gp_Lin(a.Axis()).Distance(b.Location()) < Precision::Confusion();
}
static std::vector<Round> divided_cylinders(const TopTools_IndexedDataMapOfShapeListOfShape& edges) {
    std::vector<Round> found;
    for (int i = 1; i <= edges.Extent(); ++i) {
        if (edges(i).Extent() != 2) continue;
        const BRepAdaptor_Surface one(TopoDS::Face(edges(i).First()), false);
        const BRepAdaptor_Surface other(TopoDS::Face(edges(i).Last()), false);
        if (one.GetType() != GeomAbs_Cylinder || other.GetType() != GeomAbs_Cylinder) continue;
        const gp_Cylinder cylinder = one.Cylinder();
        if (!is_same(cylinder, other.Cylinder())) continue;
        auto round = std::ranges::find_if(found, [&](const Round& a) { return is_same(a.cylinder, cylinder); });
        if (round == found.end()) round = found.insert(round, {cylinder, {}});
        round->rims.push_back(edges.FindKey(i));
    }
    return found;
}

TopoDS_Shape with_last(const TopoDS_Shape& shape, const Shapes& faces) {
    if (faces.empty()) return shape;
    TopoDS_Shape copy = shape.EmptyCopied();
    Shapes last;
    for (TopoDS_Iterator at(shape); at.More(); at.Next()) {
        const TopoDS_Shape& part = at.Value();
        if (shape.ShapeType() != TopAbs_SHELL)
            BRep_Builder().Add(copy, part.ShapeType() < TopAbs_FACE ? with_last(part, faces) : part);
        else if (std::ranges::any_of(faces, [&](const TopoDS_Shape& face) { return face.IsSame(part); }))
            last.push_back(part);
        else
            BRep_Builder().Add(copy, part);
    }
    for (const TopoDS_Shape& part : last) BRep_Builder().Add(copy, part);
    copy.Closed(shape.Closed());
    return copy;
}

Shapes corners_in_seams(const TopoDS_Shape& shape) {
    TopTools_IndexedDataMapOfShapeListOfShape edges;
    TopExp::MapShapesAndUniqueAncestors(shape, TopAbs_EDGE, TopAbs_FACE, edges);
    TopTools_MapOfShape ends;
    Shapes found;
    for (int i = 1; i <= edges.Extent(); ++i) {
        const TopoDS_Edge& edge = TopoDS::Edge(edges.FindKey(i));
        const auto closes = [&](const TopoDS_Shape& face) { return BRep_Tool::IsClosed(edge, TopoDS::Face(face)); };
        if (edges(i).Extent() <= 2 || std::ranges::none_of(edges(i), closes)) continue;
        for (const TopoDS_Shape& end : parts(edge, TopAbs_VERTEX))
            if (!ends.Add(end)) found.push_back(end);
    }
    return found;
}

std::vector<std::pair<TopoDS_Shape, TopoDS_Shape>> opposed_walls(const TopoDS_Shape& shape) {
    const auto axis_of = [](const TopoDS_Shape& wall) {
        return BRepAdaptor_Surface(TopoDS::Face(wall), false).Cylinder().Axis().Direction();
    };
    std::vector<std::pair<TopoDS_Shape, TopoDS_Shape>> found;
    TopTools_IndexedDataMapOfShapeListOfShape edges;
    TopExp::MapShapesAndUniqueAncestors(shape, TopAbs_EDGE, TopAbs_FACE, edges);
    for (const Round& round : divided_cylinders(edges))
        for (const TopoDS_Shape& rim : round.rims) {
            const TopTools_ListOfShape& walls = edges.FindFromKey(rim);
            if (axis_of(walls.First()).Dot(axis_of(walls.Last())) < 0) found.push_back({walls.First(), walls.Last()});
        }
    return found;
}

std::optional<Shapes> rims_that_stay(const TopoDS_Shape& shape, const Shapes& kept) {
    TopTools_IndexedDataMapOfShapeListOfShape edges;
    TopExp::MapShapesAndUniqueAncestors(shape, TopAbs_EDGE, TopAbs_FACE, edges);
    const std::vector<Round> rounds = divided_cylinders(edges);
    if (rounds.empty()) return {};
    Shapes stay;
    if (can_merge(shape, kept)) return stay;
    for (const Round& round : rounds) {
        Shapes others = kept;
        for (const Round& other : rounds)
            if (&other != &round) others.insert(others.end(), other.rims.begin(), other.rims.end());
        if (rounds.size() == 1 || !can_merge(shape, others))
            stay.insert(stay.end(), round.rims.begin(), round.rims.end());
    }
    return stay;
}

}  // namespace QDS::Zelt
