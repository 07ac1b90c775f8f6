#include "modelaid/neighbours.h"

#include <map>
#include <unordered_set>

#include "corebase/error.h"
#include "modelstore/solid.h"
#include "occtree/occ.h"
#include "zelt/topology.h"

using namespace QDS;

tag_t PX_ask_beside(tag_t object, tag_t prototype) {
    const tag_t component = OCC_ask_part_occurrence(object);
    return component && prototype ? OCC_find_occurrence(component, prototype) : prototype;
}
static tag_t ask_prototype(tag_t object) { return OM_ask_object_tag(PART_ask_shown<RM_entity>(object)); }
tag_t es7009(tag_t object) { return PX_ask_beside(object, ES_solid_ask_body(ask_prototype(object))); }

namespace {
struct Topology {
    std::map<int, std::vector<tag_t>> pieces;  // by subtype
    std::map<tag_t, std::vector<tag_t>> next;  // a face's edges, an edge's faces

    explicit Topology(tag_t body) {
        std::map<int, std::vector<Zelt::Shape>> shapes;
        for (const RM_entity* entity : RM_ask_entities_of_body(body)) {
            pieces[entity->GetSubtype()].push_back(entity->tag());
            shapes[entity->GetSubtype()].push_back(entity->GetShape());
        }
        const auto bounds = Zelt::edges_of_faces(shapes[RM_face], shapes[RM_edge]);
        pxerr(bounds.error.code, "edges_of_faces");
        for (std::size_t face = 0; face < bounds->size(); ++face)
            for (const int edge : bounds.value[face]) {
                next[pieces[RM_face][face]].push_back(pieces[RM_edge][edge]);
                next[pieces[RM_edge][edge]].push_back(pieces[RM_face][face]);
            }
    }
    std::vector<tag_t> around(tag_t face, int subtype) {
        if (subtype == RM_edge) return next[face];
        std::vector<tag_t> faces;
        for (const tag_t edge : next[face])
            for (const tag_t other : next[edge])
                if (other != face) faces.push_back(other);
        return faces;
    }
};
}  // namespace

static std::vector<tag_t> gather(const std::vector<tag_t>& objects, int subtype) {
    std::map<tag_t, Topology> bodies;
    std::unordered_set<tag_t> seen;
    std::vector<tag_t> result;
    for (const tag_t object : objects) {
        const tag_t prototype = ask_prototype(object), body = ES_solid_ask_body(prototype);
        if (!body || RM_ask_entity_subtype(prototype) == RM_edge) continue;
        Topology& topology = bodies.try_emplace(body, body).first->second;
        for (const tag_t piece : prototype == body ? topology.pieces[subtype] : topology.around(prototype, subtype))
            if (const tag_t there = PX_ask_beside(object, piece); seen.insert(there).second) result.push_back(there);
    }
    return result;
}
std::vector<tag_t> pxgtfa(const std::vector<tag_t>& objects) { return gather(objects, RM_face); }
std::vector<tag_t> pxgted(const std::vector<tag_t>& objects) { return gather(objects, RM_edge); }

void pxerr(int error, const char* routine) {
    if (error) ERROR_lprintf("Error %d in %s\n", error, routine);
}
