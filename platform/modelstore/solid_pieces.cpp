#include "modelstore/solid_pieces.h"

#include <algorithm>
#include <unordered_map>

#include "corebase/error.h"
#include "modelstore/piece_follower.h"
#include "zelt/topology.h"

using namespace QDS;

namespace {
// Of the body that was asked about last, for as long as that keeps its shape.
struct Topology {
    tag_t body = NULL_TAG;
    std::weak_ptr<const Zelt::Kernel> shape;
    std::unordered_map<tag_t, std::vector<tag_t>> next;  // a face's edges, an edge's faces

    explicit Topology(const RM_entity* of = nullptr) {
        if (!of) return;
        body = of->tag();
        shape = of->GetShape();
        std::vector<tag_t> pieces[2];  // faces, edges
        std::vector<Zelt::Shape> shapes[2];
        for (const RM_entity* piece : RM_ask_entities_of_body(body)) {
            const bool is_edge = piece->GetSubtype() == RM_edge;
            pieces[is_edge].push_back(piece->tag());
            shapes[is_edge].push_back(piece->GetShape());
        }
        const auto bounds = Zelt::edges_of_faces(shapes[0], shapes[1]);
        if (!bounds) ERROR_lprintf("Error %d in edges_of_faces\n", bounds.error.code);
        for (std::size_t face = 0; face < bounds->size(); ++face)
            for (const int edge : bounds.value[face]) {
                next[pieces[0][face]].push_back(pieces[1][edge]);
                next[pieces[1][edge]].push_back(pieces[0][face]);
            }
    }
    bool holds_for(const RM_entity* other) const { return body == other->tag() && shape.lock() == other->GetShape(); }
};
}  // namespace
static auto& last = *new Topology;

void RM_forget_neighbours() { last = Topology(); }

static std::vector<tag_t> ask_next(tag_t object, int subtype) {
    auto* piece = TAG_ask<RM_entity>(object);
    if (piece && piece->StandsIn()) {
        std::vector<tag_t> all;
        for (const RM_entity* present : RM_ask_present(piece))
            for (const tag_t next : ask_next(present->tag(), subtype))
                if (!std::ranges::count(all, next)) all.push_back(next);
        return all;
    }
    const RM_entity* body = piece && piece->GetSubtype() == subtype ? piece->GetWhole() : nullptr;
    if (!body || piece->IsAsleep()) return {};
    if (!last.holds_for(body)) last = Topology(body);
    const auto found = last.next.find(object);
    return found == last.next.end() ? std::vector<tag_t>() : found->second;
}
std::vector<tag_t> ES_ask_edges_of_face(tag_t face) { return ask_next(face, RM_face); }
std::vector<tag_t> ES_ask_faces_of_edge(tag_t edge) { return ask_next(edge, RM_edge); }

static std::vector<RM_entity*> ask_referred(tag_t object, std::string_view attribute) {
    auto entities = OM_ask_referrers<RM_entity>(TAG_ask_pointer_of_tag(object), attribute);
    std::erase_if(entities, [](const RM_entity* entity) { return !entity->IsListed() && !entity->StandsIn(); });
    return entities;
}
std::vector<RM_entity*> RM_ask_referred_of_feature(tag_t feature) { return ask_referred(feature, "feature"); }
std::vector<RM_entity*> RM_ask_referred_of_body(tag_t body) { return ask_referred(body, "body"); }

bool RM_is_needed(const RM_entity* entity) {
    const auto is_member = [](const OM::Referrer& user) { return dynamic_cast<PART_member*>(user.object); };
    return entity->IsCustomized() || std::ranges::any_of(entity->referrers(), is_member);
}
