/*
 * Joins edges that a seam has divided into wires, and turns such wires back into single edges when
 * a plain curve is needed. join_arcs finds the corners where just two edges meet smoothly, links
 * them into ordered chains and stores each chain of several as a wire. as_one later reads such a
 * wire, and relies on its order: the first piece gives the curve and the sense. pieces_in also
 * makes circular pieces count their angles like the first one.
 */
#include "arcs.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRep_Builder.hxx>
#include <ElCLib.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <Precision.hxx>
#include <TopoDS_Vertex.hxx>
#include <TopoDS_Wire.hxx>
#include <gp_Elips.hxx>
#include <map>
#include <numbers>

#include "kernel.h"
#include "zelt/curve_tools.h"

namespace QDS::Zelt {

// Tells whether two edges run on smoothly in each other at the joint. They must be of the same
// curve type, round ones need the same centre, and their tangents must be in line. For circles
// this settles the radius too, as both pass through the joint.
static bool go_on(const TopoDS_Edge& edge, const TopoDS_Edge& other, const TopoDS_Vertex& joint) {
    const BRepAdaptor_Curve one(edge), next(other);
    if (one.GetType() != next.GetType()) return false;
    const auto is_near = [](const gp_Pnt& a, const gp_Pnt& b) { return a.IsEqual(b, Precision::Confusion()); };
    if (one.GetType() == GeomAbs_Circle && !is_near(one.Circle().Location(), next.Circle().Location())) return false;
    if (one.GetType() == GeomAbs_Ellipse && !is_near(one.Ellipse().Location(), next.Ellipse().Location())) return false;
    // The tangent at the joint, pointing out of the edge and past its end. The derivative follows
    // rising parameters, so it is turned round where the edge starts at the joint. Two edges that
    // go on in each other therefore give opposite vectors.
    const auto outwards = [&](const BRepAdaptor_Curve& curve) {
        gp_Pnt point;
        gp_Vec along;
        curve.D1(BRep_Tool::Parameter(joint, curve.Edge()), point, along);
        return TopExp::FirstVertex(curve.Edge()).IsSame(joint) ? along.Reversed() : along;
    };
    const gp_Vec here = outwards(one), there = outwards(next);
    constexpr double slack = 1e-6;
    // A vanishing derivative has no direction to compare, so its length is tested before the
    // angle.
    return here.Magnitude() > gp::Resolution() && there.Magnitude() > gp::Resolution() && here.IsOpposite(there, slack);
}

using Chain = std::vector<int>;
// Appends the chain of next to that of edge so that the two become neighbours. Both must stand at
// an end of their chains, which holds because an edge has one joint at most at each of its two
// ends. Joining 2 and 3 in {2, 0} and {3, 1} reverses the first and gives {0, 2, 3, 1}.
static void join(std::map<int, Chain>& chains, std::vector<int>& chain_of, int edge, int next) {
    const int one = chain_of[edge], other = chain_of[next];
    if (one == other) return;  // it is closed
    Chain &chain = chains[one], &rest = chains[other];
    if (chain.back() != edge) std::ranges::reverse(chain);
    if (rest.front() != next) std::ranges::reverse(rest);
    // Must come before the erase, which destroys the list that rest refers to.
    for (const int piece : rest) chain_of[piece] = one;
    chain.insert(chain.end(), rest.begin(), rest.end());
    chains.erase(other);
}

void join_arcs(std::vector<Element>& edges) {
    const auto edge = [&](int number) { return TopoDS::Edge(in(edges[number].shape)); };
    // Maps each vertex to the numbers of the edges that end there. The hasher ignores orientation,
    // so neighbours find the same entry.
    NCollection_IndexedDataMap<TopoDS_Shape, std::vector<int>, TopTools_ShapeMapHasher> corners;
    for (int i = 0; i < std::ssize(edges); ++i)
        for (const TopoDS_Vertex& end : {TopExp::FirstVertex(edge(i)), TopExp::LastVertex(edge(i))}) {
            if (!corners.Contains(end)) corners.Add(end, {});
            corners.ChangeFromKey(end).push_back(i);
        }
    std::vector<std::pair<int, int>> joints;
    for (int i = 1; i <= corners.Extent(); ++i) {
        const std::vector<int>& meeting = corners(i);
        // A vertex with one edge is a free end, and one with three or more is a real corner. An
        // edge that is closed in itself is listed twice at its only vertex, and has nothing to be
        // joined to.
        if (meeting.size() != 2 || meeting[0] == meeting[1]) continue;
        const Element &one = edges[meeting[0]], &other = edges[meeting[1]];
        // Edges with different identities stay apart even where they are smooth, since the joined
        // element can carry only one id and next.
        if (one.id == other.id && one.next == other.next &&
            go_on(edge(meeting[0]), edge(meeting[1]), TopoDS::Vertex(corners.FindKey(i))))
            joints.emplace_back(meeting[0], meeting[1]);
    }
    if (joints.empty()) return;

    std::map<int, Chain> chains;
    std::vector<int> chain_of(edges.size());
    // Each edge begins as a chain of its own under its own number; chain_of always names the chain
    // an edge is in now.
    for (int i = 0; i < std::ssize(edges); ++i) chains[chain_of[i] = i] = {i};
    for (const auto& [one, other] : joints) join(chains, chain_of, one, other);

    std::vector<Element> joined;
    for (auto& [number, chain] : chains) {
        joined.push_back(edges[number]);
        if (chain.size() == 1) continue;
        // The end with the lower number comes first, so {5, 2, 3} becomes {3, 2, 5}. This makes
        // the sense independent of the order in which the joints were met.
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
        // Adds up the parameter ranges: for circles and ellipses that is the angle covered, for
        // lines the length.
        way += last - first;
    }
    const TopoDS_Edge start = edge_in(chain.front());
    const GeomAbs_CurveType type = BRepAdaptor_Curve(start).GetType();
    if (type != GeomAbs_Line && type != GeomAbs_Circle && type != GeomAbs_Ellipse) {
        double gap = Precision::Confusion();  // where walls cross, both pieces may miss their corner by its tolerance
        for (const TopoDS_Shape& corner : parts(arc, TopAbs_VERTEX))
            gap = std::max(gap, 2 * BRep_Tool::Tolerance(TopoDS::Vertex(corner)));
        const Result<Shape> whole = joined(chain, gap);
        if (!whole) throw whole.error;
        return edge_in(*whole);
    }
    // The loop has left the range of the last piece in first and last; this call sets them to that
    // of the first piece, which the ends below are counted from.
    const Handle(Geom_Curve) curve = BRep_Tool::Curve(start, first, last);
    constexpr double turn = 2 * std::numbers::pi;
    // Pieces that make a full turn become one closed curve, with no ends to extend.
    if (type != GeomAbs_Line && way > turn - Precision::Angular()) return BRepBuilderAPI_MakeEdge(curve, 0, turn);
    // If the second piece touches the vertex at the first one's upper parameter, the curve grows
    // upwards, else downwards. With a first piece from 0 to 1 and a way of 1.5, the result runs
    // from 0 to 1.5 or from -0.5 to 1.
    const auto next = parts(in(chain.at(1)), TopAbs_VERTEX);
    const bool is_ahead = std::ranges::any_of(
        next, [end = TopExp::LastVertex(start)](const TopoDS_Shape& corner) { return corner.IsSame(end); });
    return is_ahead ? BRepBuilderAPI_MakeEdge(curve, first, first + way)
                    : BRepBuilderAPI_MakeEdge(curve, last - way, last);
}

// The kernel begins the angles of an arc that a seam divides at its start, and those of its neighbour elsewhere.
static TopoDS_Shape count_like(const TopoDS_Shape& first, const TopoDS_Shape& piece) {
    if (first.ShapeType() != TopAbs_EDGE || piece.ShapeType() != TopAbs_EDGE) return piece;
    const BRepAdaptor_Curve whole(TopoDS::Edge(first)), its(TopoDS::Edge(piece));
    if (whole.GetType() != GeomAbs_Circle || its.GetType() != GeomAbs_Circle) return piece;
    const gp_Circ circle = whole.Circle(), other = its.Circle();
    const gp_Dir axis = circle.Axis().Direction(), other_axis = other.Axis().Direction();
    const bool is_same = circle.Location().IsEqual(other.Location(), Precision::Confusion()) &&
                         std::abs(circle.Radius() - other.Radius()) <= Precision::Confusion() &&
                         axis.IsParallel(other_axis, Precision::Angular());
    // Angles agree only if both the axis and the direction of angle zero do; an opposite axis
    // makes them run backwards.
    const bool counts_alike = axis.IsEqual(other_axis, Precision::Angular()) &&
                              circle.XAxis().Direction().IsEqual(other.XAxis().Direction(), Precision::Angular());
    if (!is_same || counts_alike) return piece;
    constexpr double turn = 2 * std::numbers::pi;
    // On an opposite axis the piece's last parameter is where it begins in the first circle's
    // sense. That point's angle is brought into the turn that starts at from, and the piece's own
    // way is added to it.
    const double from = whole.FirstParameter(), way = its.LastParameter() - its.FirstParameter(),
                 start = axis * other_axis > 0 ? its.FirstParameter() : its.LastParameter(),
                 angle = ElCLib::InPeriod(ElCLib::Parameter(circle, its.Value(start)), from, from + turn);
    return BRepBuilderAPI_MakeEdge(circle, angle, angle + way).Edge();
}

std::vector<TopoDS_Shape> pieces_in(const Shape& shape) {
    if (in(shape).ShapeType() != TopAbs_COMPOUND) return {whole_edge(in(shape))};
    std::vector<TopoDS_Shape> pieces;
    for (TopoDS_Iterator piece(in(shape)); piece.More(); piece.Next()) {
        const TopoDS_Shape one = whole_edge(piece.Value());
        // The first piece stays as it is and sets the count for the others.
        pieces.push_back(pieces.empty() ? one : count_like(pieces.front(), one));
    }
    return pieces;
}

std::optional<CylinderBeside> find_cylinder_beside(const TopoDS_Edge& edge) {
    for (int i = 1;; ++i) {
        CylinderBeside beside;
        double first, last;
        // An edge stores a curve for the surfaces it borders, numbered from 1. Past the last one
        // the border comes back null, which ends the search.
        BRep_Tool::CurveOnSurface(edge, beside.border, beside.surface, beside.place, first, last, i);
        if (beside.border.IsNull()) return {};
        if (GeomAdaptor_Surface(beside.surface).GetType() == GeomAbs_Cylinder) return beside;
    }
}

}  // namespace QDS::Zelt
