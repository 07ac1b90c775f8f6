// Another file may have the same edge the other way round. A linked one goes on running as it first did, so that what
// counts on its ends or its direction stays.
#include <algorithm>

#include "shapeops/extract_source.h"
#include "zelt/curve_tools.h"
#include "zelt/lineage.h"

using namespace QDS;

namespace {
struct Way {
    Zelt::Shape edge;
    bool is_forward;  // as its first face has it: so a body that has turned takes it along
};
using Ways = std::map<std::string, Way>;  // by the edges' ids, as if the link had no number
}  // namespace

// A rim goes by its bore.
static bool counts(const Zelt::Shape& edge) {
    const Zelt::Form form = *Zelt::form(edge);
    return !Zelt::is_group(edge) && !form.endless && (form.kind == Zelt::a_line || form.kind == Zelt::a_spline);
}

static Ways ask_ways(const MODL_given_s& given) {
    Ways ways;
    constexpr int any_link = 0;
    const Zelt::Body body = Zelt::adopt(any_link, given.body, given.as_curves())->body;
    for (const Zelt::Element& edge : body.edges)
        if (counts(edge.shape))
            ways[edge.id] = {edge.shape, *Zelt::runs_forward(edge.shape, body.faces[edge.next.front()].shape)};
    return ways;
}
// A piece of a divided one runs as the others do.
static const Way* find_way(const Ways& ways, const std::string& id) {
    const std::string edge(Zelt::whole(id));
    for (const auto& way : {ways.find(id), ways.find(edge), ways.lower_bound(edge + "@")})
        if (way != ways.end() && Zelt::whole(way->first) == edge) return &way->second;
    return nullptr;
}

static void turn_edges(const MODL_given_s& before, MODL_given_s& given, bool redefined) {
    if (!before.body || (!redefined && before.turned_edges.empty())) return;
    const Ways former = ask_ways(before);
    std::vector<Zelt::Shape> turned;
    for (const auto& [id, way] : ask_ways(given)) {
        const std::string edge(Zelt::whole(id));
        const Way* known = find_way(former, id);
        if (known ? known->is_forward == way.is_forward : !given.turned_edges.contains(edge)) continue;
        given.turned_edges.insert(edge);
        turned.push_back(way.edge);
    }
    if (turned.empty()) return;
    Zelt::Copy copy{given.body, {}};
    for (const auto& [role, shape] : given.pieces) copy.pieces.push_back(shape);
    const Zelt::Result<Zelt::Copy> kept = Zelt::with_reversed(copy, turned);
    if (!kept) return;
    given.body = kept->whole;
    for (std::size_t i = 0; i < given.pieces.size(); ++i) given.pieces[i].shape = kept->pieces[i];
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

// Curves without a body go by how they lie.
void EXTRACT_follower::keep_ways_of_edges(const EXTRACT_link& link, MODL_given_s& given,
                                          const std::vector<EXTRACT_original_s>& originals, bool redefined) {
    const MODL_given_s& before = link.m_given;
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
