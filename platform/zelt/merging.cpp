#include "merging.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepCheck_Analyzer.hxx>
#include <Precision.hxx>
#include <ShapeUpgrade_UnifySameDomain.hxx>
#include <gp_Lin.hxx>

#include "kernel.h"

namespace QDS::Zelt {

static bool is_valid(const TopoDS_Shape& shape) { return BRepCheck_Analyzer(shape).IsValid(); }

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
static std::vector<Round> divided_cylinders(const TopoDS_Shape& shape) {
    std::vector<Round> found;
    TopTools_IndexedDataMapOfShapeListOfShape edges;
    TopExp::MapShapesAndUniqueAncestors(shape, TopAbs_EDGE, TopAbs_FACE, edges);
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

Shapes rims_that_stay(const TopoDS_Shape& shape, const Shapes& kept) {
    const std::vector<Round> rounds = divided_cylinders(shape);
    if (rounds.empty() || can_merge(shape, kept)) return {};
    Shapes stay;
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
