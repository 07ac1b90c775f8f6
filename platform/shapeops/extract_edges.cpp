// Another file may have the same edge the other way round. A linked one goes on running as it first did, so that what
// counts on its ends or its direction stays.
#include <algorithm>

#include "shapeops/extract_source.h"
#include "zelt/curve_tools.h"
#include "zelt/lineage.h"

using namespace QDS;

namespace {
struct Piece {
    Zelt::Shape shape;
    bool is_forward;  // as its first face has it: so a body that has turned takes it along
};
using Pieces = std::map<std::string, Piece>;  // of an edge, by their ids
}  // namespace

// A rim goes by its bore.
static bool counts(const Zelt::Shape& edge) {
    const Zelt::Form form = *Zelt::form(edge);
    return !Zelt::is_group(edge) && !form.endless && (form.kind == Zelt::a_line || form.kind == Zelt::a_spline);
}

// By their ids, as if the link had no number.
static std::map<std::string, Pieces> ask_edges(const MODL_given_s& given) {
    std::map<std::string, Pieces> edges;
    constexpr int any_link = 0;
    const Zelt::Body body = Zelt::adopt(any_link, given.body, given.as_curves())->body;
    for (const auto& [id, shape, next] : body.edges)
        if (counts(shape))
            edges[std::string(Zelt::whole(id))][id] = {shape,
                                                       *Zelt::runs_forward(shape, body.faces[next.front()].shape)};
    return edges;
}
static bool run_against(const Zelt::Shape& one, const Zelt::Shape& other) {
    const auto way = [](const Zelt::Shape& curve) {
        const Zelt::Form form = *Zelt::form(curve);
        const Zelt::Vec3 from_start = Zelt::evaluate(curve, form.u1)->point - Zelt::evaluate(curve, form.u0)->point;
        return 1 / std::max(Zelt::length(from_start), 1e-9) * from_start;
    };
    constexpr double backwards = -0.999;
    return dot(way(one), way(other)) < backwards;
}

// Where a bore opens a side, its wall has two edges there, and one is forward. Their ids change with what is beside
// them: then nothing tells which is which. Where the next file has a cut on the other side, faces lie as in a mirror,
// and edges that run on as before have them on their other side.
static bool have_turned(const Pieces& before, const Pieces& now) {
    const auto differ = [](const auto& one, const auto& other) {
        return one.second.is_forward != other.second.is_forward && run_against(one.second.shape, other.second.shape);
    };
    const auto all_alike = [](const Pieces& pieces) {
        return std::ranges::all_of(
            pieces, [&](const auto& piece) { return piece.second.is_forward == pieces.begin()->second.is_forward; });
    };
    if (all_alike(before) && all_alike(now)) return differ(*before.begin(), *now.begin());
    return std::ranges::equal(before, now, [&](const auto& one, const auto& other) {
        return one.first == other.first && differ(one, other);
    });
}

static void turn_edges(const MODL_given_s& before, MODL_given_s& given, bool redefined) {
    if (!before.body || (!redefined && given.turned_edges.empty())) return;
    const auto edges = ask_edges(given);
    if (redefined)
        for (const auto& [id, pieces] : ask_edges(before))
            if (const auto now = edges.find(id); now != edges.end() && have_turned(pieces, now->second))
                given.turned_edges.insert(id);
    std::vector<Zelt::Shape> turned;
    for (const auto& [id, pieces] : edges)
        if (given.turned_edges.contains(id))
            for (const auto& [name, piece] : pieces) turned.push_back(piece.shape);
    if (turned.empty()) return;
    Zelt::Copy copy{given.body, {}};
    for (const auto& [role, shape] : given.pieces) copy.pieces.push_back(shape);
    const Zelt::Result<Zelt::Copy> kept = Zelt::with_reversed(copy, turned);
    if (!kept) return;
    given.body = kept->whole;
    for (std::size_t i = 0; i < given.pieces.size(); ++i) given.pieces[i].shape = kept->pieces[i];
}

// Curves without a body go by how they lie.
void EXTRACT_follower::keep_ways_of_edges(const EXTRACT_link& link, MODL_given_s& given,
                                          const std::vector<EXTRACT_original_s>& originals, bool redefined) {
    const MODL_given_s& before = link.m_given;
    const auto is_known = [&](const EXTRACT_original_s& piece) {
        return link.m_roles->contains(piece.key) || link.m_roles->contains(EXTRACT_whole(piece.key));
    };
    // The same body may stand turned in another component, and its edges run there as they do here.
    if (given.body && std::ranges::any_of(originals, is_known)) redefined = false;
    if (!redefined) given.turned_edges = before.turned_edges;
    if (given.body) return turn_edges(before, given, redefined);
    if (link.GetKind() != EXTRACT_kind::curves) return;
    for (std::size_t i = 0; i < given.pieces.size(); ++i) {
        auto& [role, curve] = given.pieces[i];
        const auto former = std::ranges::find(before.pieces, role, &MODL_given_s::Piece::role);
        if (former == before.pieces.end() || !counts(curve)) continue;
        const bool is_another = redefined && !link.m_roles->contains(EXTRACT_whole(originals[i].key));
        if (is_another ? !run_against(curve, former->shape) : !before.turned_edges.contains(role)) continue;
        given.turned_edges.insert(role);
        curve = *Zelt::reversed(curve);
    }
}
