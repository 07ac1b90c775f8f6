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

#include "kernel.h"
#include "rehearsal.h"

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

void match_ranges(const TopoDS_Shape& shape) {
    for (const TopoDS_Shape& edge : parts(shape, TopAbs_EDGE)) BRepLib::SameRange(TopoDS::Edge(edge));
}

static Merged unify(const TopoDS_Shape& shape, const Shapes& kept) {
    ShapeUpgrade_UnifySameDomain maker(shape, true, true, false);
    for (const TopoDS_Shape& part : kept) maker.KeepShape(part);
    maker.Build();
    return {maker.Shape(), maker.History()};
}

std::optional<Merged> merge_copy(const TopoDS_Shape& shape, const Shapes& kept) try {
    BRepBuilderAPI_Copy copy(shape);
    TopTools_ListOfShape whole;
    whole.Append(shape);
    const Handle(BRepTools_History) history = new BRepTools_History(whole, copy);
    Shapes kept_there;
    for (const TopoDS_Shape& part : kept)
        for (const TopoDS_Shape& copied : history->Modified(part)) kept_there.push_back(copied);
    constexpr unsigned seconds = 1;  // 800 walls take 0.03
    constexpr std::size_t memory = 1 << 30;
    const auto rehearsed = [&] {
        unify(copy.Shape(), kept_there);
        return true;
    };
    if (!goes_well(rehearsed, seconds, memory)) return {};
    const Merged merged = unify(copy.Shape(), kept_there);
    if (!is_valid(merged.shape) && is_valid(shape)) return {};
    history->Merge(merged.history);
    return Merged{merged.shape, history};
} catch (const Standard_Failure&) { return {}; }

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

Merged merge(const TopoDS_Shape& shape, const Shapes& kept) {
    TopTools_IndexedDataMapOfShapeListOfShape edges;
    TopExp::MapShapesAndUniqueAncestors(shape, TopAbs_EDGE, TopAbs_FACE, edges);
    const std::vector<Round> rounds = divided_cylinders(edges);
    if (rounds.empty()) return unify(shape, kept);
    if (const auto all = merge_copy(shape, kept)) return *all;
    Shapes stay = kept;
    for (const Round& round : rounds) {
        Shapes others = kept;
        for (const Round& other : rounds)
            if (&other != &round) others.insert(others.end(), other.rims.begin(), other.rims.end());
        if (rounds.size() == 1 || !merge_copy(shape, others))
            stay.insert(stay.end(), round.rims.begin(), round.rims.end());
    }
    return merge_copy(shape, stay).value_or(Merged{shape, new BRepTools_History});
}

}  // namespace QDS::Zelt
