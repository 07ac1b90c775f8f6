// Another file may have the same edge the other way round. A linked one goes on running as it first did, so that what
// counts on its ends or its direction stays.
#include <algorithm>

#include "shapeops/extract_source.h"
#include "zelt/curve_tools.h"
#include "zelt/lineage.h"

using namespace QDS;
using Pieces = std::vector<Zelt::Shape>;  // of one edge
using Edges = std::map<std::string, Pieces>;

// A rim goes by its bore.
static bool counts(const Zelt::Shape& edge) {
    const Zelt::Form form = *Zelt::form(edge);
    return !Zelt::is_group(edge) && !form.endless && (form.kind == Zelt::a_line || form.kind == Zelt::a_spline);
}

// By their ids, as if the link had no number.
static Edges ask_edges(const MODL_given_s& given) {
    Edges edges;
    constexpr int any_link = 0;
    const Zelt::Body body = Zelt::adopt(any_link, given.body, given.as_curves())->body;
    for (const auto& [id, shape, next] : body.edges)
        if (counts(shape)) edges[std::string(Zelt::whole(id))].push_back(shape);
    return edges;
}

namespace {
struct Run {
    Zelt::Vec3 start, way;
};
}  // namespace
static Run ask_run(const Zelt::Shape& curve) {
    const Zelt::Form form = *Zelt::form(curve);
    const Zelt::Vec3 start = Zelt::evaluate(curve, form.u0)->point,
                     to_end = Zelt::evaluate(curve, form.u1)->point - start;
    return {start, 1 / std::max(Zelt::length(to_end), 1e-9) * to_end};
}
static bool runs_against(const Zelt::Shape& one, const Zelt::Shape& other) {
    constexpr double backwards = -0.999;
    return dot(ask_run(one).way, ask_run(other).way) < backwards;
}
// All or none: the pieces' ids change with what is beside them. Where a bore opens a side, the two edges of its wall
// may run against each other: so the nearest counts.
static bool run_against(const Pieces& some, const Pieces& former) {
    return std::ranges::all_of(some, [&](const Zelt::Shape& one) {
        const auto distance = [run = ask_run(one)](const Zelt::Shape& other) {
            return Zelt::length(cross(ask_run(other).start - run.start, run.way));
        };
        return runs_against(one, *std::ranges::min_element(former, {}, distance));
    });
}

static void turn_edges(MODL_given_s& given, const Edges& former) {
    if (former.empty() && given.turned_edges.empty()) return;
    Pieces turned;
    for (const auto& [id, pieces] : ask_edges(given)) {
        if (const auto there = former.find(id); there != former.end() && run_against(pieces, there->second))
            given.turned_edges.insert(id);
        if (given.turned_edges.contains(id)) turned.insert(turned.end(), pieces.begin(), pieces.end());
    }
    if (turned.empty()) return;
    Zelt::Copy copy{given.body, {}};
    for (const auto& [role, shape] : given.pieces) copy.pieces.push_back(shape);
    const Zelt::Result<Zelt::Copy> kept = Zelt::with_reversed(copy, turned);
    if (!kept) return;
    given.body = kept->whole;
    for (std::size_t i = 0; i < given.pieces.size(); ++i) given.pieces[i].shape = kept->pieces[i];
}

// Only another source's edges are compared. The same one may stand turned in another component: that takes along what
// counts on its edges.
void EXTRACT_follower::keep_ways_of_edges(const EXTRACT_link& link, EXTRACT_news_s& news) {
    const MODL_given_s& before = link.m_given;
    MODL_given_s& given = news.given;
    const auto is_known = [&](const EXTRACT_original_s& piece) { return has_copied(link, piece); };
    if (given.body) {
        const bool is_another = news.redefined && before.body && std::ranges::none_of(news.originals.pieces, is_known);
        if (!is_another) given.turned_edges = before.turned_edges;
        return turn_edges(given, is_another ? ask_edges(before) : Edges());
    }
    if (link.GetKind() != EXTRACT_kind::curves) return;
    if (!news.redefined) given.turned_edges = before.turned_edges;
    for (std::size_t i = 0; i < given.pieces.size(); ++i) {
        auto& [role, curve] = given.pieces[i];
        const auto former = std::ranges::find(before.pieces, role, &MODL_given_s::Piece::role);
        const bool is_another = news.redefined && !is_known(news.originals.pieces[i]) && former != before.pieces.end();
        if (!counts(curve) || !(is_another ? runs_against(curve, former->shape) : before.turned_edges.contains(role)))
            continue;
        given.turned_edges.insert(role);
        curve = *Zelt::reversed(curve);
    }
}
