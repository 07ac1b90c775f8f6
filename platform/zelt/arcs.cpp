#include "arcs.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRep_Builder.hxx>
#include <Precision.hxx>
#include <TopoDS_Vertex.hxx>
#include <TopoDS_Wire.hxx>
#include <gp_Elips.hxx>
#include <map>
#include <numbers>

#include "kernel.h"
#include "zelt/curve_tools.h"

namespace QDS::Zelt {

static bool go_on(const TopoDS_Edge& edge, const TopoDS_Edge& other, const TopoDS_Vertex& joint) {
    const BRepAdaptor_Curve one(edge), next(other);
    if (one.GetType() != next.GetType()) return false;
    const auto is_near = [](const gp_Pnt& a, const gp_Pnt& b) { return a.IsEqual(b, Precision::Confusion()); };
    if (one.GetType() == GeomAbs_Circle && !is_near(one.Circle().Location(), next.Circle().Location())) return false;
    if (one.GetType() == GeomAbs_Ellipse && !is_near(one.Ellipse().Location(), next.Ellipse().Location())) return false;
    const auto outwards = [&](const BRepAdaptor_Curve& curve) {
        gp_Pnt point;
        gp_Vec along;
        curve.D1(BRep_Tool::Parameter(joint, curve.Edge()), point, along);
        return TopExp::FirstVertex(curve.Edge()).IsSame(joint) ? along.Reversed() : along;
    };
    const gp_Vec here = outwards(one), there = outwards(next);
    constexpr double slack = 1e-6;
    return here.Magnitude() > gp::Resolution() && there.Magnitude() > gp::Resolution() && here.IsOpposite(there, slack);
}

using Chain = std::vector<int>;
static void join(std::map<int, Chain>& chains, std::vector<int>& chain_of, int edge, int next) {
    const int one = chain_of[edge], other = chain_of[next];
    if (one == other) return;  // it is closed
    Chain &chain = chains[one], &rest = chains[other];
    if (chain.back() != edge) std::ranges::reverse(chain);
    if (rest.front() != next) std::ranges::reverse(rest);
    for (const int piece : rest) chain_of[piece] = one;
    chain.insert(chain.end(), rest.begin(), rest.end());
    chains.erase(other);
}

void join_arcs(std::vector<Element>& edges) {
    const auto edge = [&](int number) { return TopoDS::Edge(in(edges[number].shape)); };
    NCollection_IndexedDataMap<TopoDS_Shape, std::vector<int>, TopTools_ShapeMapHasher> corners;
    for (int i = 0; i < std::ssize(edges); ++i)
        for (const TopoDS_Vertex& end : {TopExp::FirstVertex(edge(i)), TopExp::LastVertex(edge(i))}) {
            if (!corners.Contains(end)) corners.Add(end, {});
            corners.ChangeFromKey(end).push_back(i);
        }
    std::vector<std::pair<int, int>> joints;
    for (int i = 1; i <= corners.Extent(); ++i) {
        const std::vector<int>& meeting = corners(i);
        if (meeting.size() != 2 || meeting[0] == meeting[1]) continue;
        const Element &one = edges[meeting[0]], &other = edges[meeting[1]];
        if (one.id == other.id && one.next == other.next &&
            go_on(edge(meeting[0]), edge(meeting[1]), TopoDS::Vertex(corners.FindKey(i))))
            joints.emplace_back(meeting[0], meeting[1]);
    }
    if (joints.empty()) return;

    std::map<int, Chain> chains;
    std::vector<int> chain_of(edges.size());
    for (int i = 0; i < std::ssize(edges); ++i) chains[chain_of[i] = i] = {i};
    for (const auto& [one, other] : joints) join(chains, chain_of, one, other);

    std::vector<Element> joined;
    for (auto& [number, chain] : chains) {
        joined.push_back(edges[number]);
        if (chain.size() == 1) continue;
        if (chain.front() > chain.back()) std::ranges::reverse(chain);
        TopoDS_Wire arc;
        BRep_Builder().MakeWire(arc);
        for (const int piece : chain) BRep_Builder().Add(arc, edge(piece));
        joined.back().shape = wrap(arc);
    }
    edges = std::move(joined);
}

// Along the first of them, and in its sense. Round curves go on in their own parameters.
TopoDS_Edge as_one(const TopoDS_Shape& arc) {
    std::vector<Shape> chain;
    double way = 0, first = 0, last = 0;
    for (const TopoDS_Shape& piece : parts(arc, TopAbs_EDGE)) {
        chain.push_back(wrap(piece));
        BRep_Tool::Range(TopoDS::Edge(piece), first, last);
        way += last - first;
    }
    const TopoDS_Edge start = edge_in(chain.front());
    const GeomAbs_CurveType type = BRepAdaptor_Curve(start).GetType();
    if (type != GeomAbs_Line && type != GeomAbs_Circle && type != GeomAbs_Ellipse) {
        const Result<Shape> whole = joined(chain, Precision::Confusion());
        if (!whole) throw whole.error;
        return edge_in(*whole);
    }
    const Handle(Geom_Curve) curve = BRep_Tool::Curve(start, first, last);
    constexpr double turn = 2 * std::numbers::pi;
    if (type != GeomAbs_Line && way > turn - Precision::Angular()) return BRepBuilderAPI_MakeEdge(curve, 0, turn);
    const auto next = parts(in(chain.at(1)), TopAbs_VERTEX);
    const bool is_ahead = std::ranges::any_of(
        next, [end = TopExp::LastVertex(start)](const TopoDS_Shape& corner) { return corner.IsSame(end); });
    return is_ahead ? BRepBuilderAPI_MakeEdge(curve, first, first + way)
                    : BRepBuilderAPI_MakeEdge(curve, last - way, last);
}

}  // namespace QDS::Zelt
