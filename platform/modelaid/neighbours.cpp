/*
 * Each query steps down from an occurrence to its prototype, asks the solid model there and maps
 * what it finds back into the component it came from. gather drives both list queries: a body
 * yields its pieces by subtype, a face is worked through its edges. What goes in as an occurrence
 * therefore comes out as occurrences, and a prototype gives prototypes.
 */
#include "modelaid/neighbours.h"

#include <algorithm>
#include <unordered_set>

#include "corebase/error.h"
#include "modelstore/solid_pieces.h"
#include "occtree/occ.h"

using namespace QDS;

tag_t PX_ask_beside(tag_t object, tag_t prototype) {
    const tag_t component = OCC_ask_part_occurrence(object);
    return component && prototype ? OCC_find_occurrence(component, prototype) : prototype;
}
std::vector<tag_t> PX_ask_present(tag_t object) {
    auto* piece = PART_ask_shown<RM_entity>(object);
    if (!piece || !piece->StandsIn()) return {object};
    std::vector<tag_t> present;
    for (const RM_entity* one : RM_ask_present(piece)) present.push_back(PX_ask_beside(object, one->tag()));
    return present;
}
static tag_t ask_prototype(tag_t object) { return OM_ask_object_tag(PART_ask_shown<RM_entity>(object)); }
tag_t es7009(tag_t object) { return PX_ask_beside(object, ES_solid_ask_body(ask_prototype(object))); }

static std::vector<tag_t> ask_around(tag_t face, int subtype) {
    const std::vector<tag_t> edges = ES_ask_edges_of_face(face);
    if (subtype == RM_edge) return edges;
    // The face lies on its own edges, and pieces of the same divided face may too. Without this
    // list they would come back as their own neighbours.
    const std::vector<tag_t> own = PX_ask_present(face);
    // A face that shares two edges with this one gets in twice here; gather drops the second.
    std::vector<tag_t> faces;
    for (const tag_t edge : edges)
        for (const tag_t other : ES_ask_faces_of_edge(edge))
            if (!std::ranges::count(own, other)) faces.push_back(other);
    return faces;
}
static std::vector<tag_t> ask_pieces(tag_t body, int subtype) {
    std::vector<tag_t> pieces;
    for (const RM_entity* entity : RM_ask_entities_of_body(body))
        if (entity->GetSubtype() == subtype) pieces.push_back(entity->tag());
    return pieces;
}

// Duplicates are told by the mapped tag, not the prototype: one face picked in two components
// gives results for both.
static std::vector<tag_t> gather(const std::vector<tag_t>& objects, int subtype) {
    std::unordered_set<tag_t> seen;
    std::vector<tag_t> result;
    for (const tag_t object : objects) {
        const tag_t prototype = ask_prototype(object), body = ES_solid_ask_body(prototype);
        // An edge adds nothing, nor does what has no body.
        if (!body || RM_ask_entity_subtype(prototype) == RM_edge) continue;
        for (const tag_t piece : prototype == body ? ask_pieces(body, subtype) : ask_around(prototype, subtype))
            if (const tag_t there = PX_ask_beside(object, piece); seen.insert(there).second) result.push_back(there);
    }
    return result;
}
std::vector<tag_t> pxgtfa(const std::vector<tag_t>& objects) { return gather(objects, RM_face); }
std::vector<tag_t> pxgted(const std::vector<tag_t>& objects) { return gather(objects, RM_edge); }

void pxerr(int error, const char* routine) {
    if (error) ERROR_lprintf("Error %d in %s\n", error, routine);
}
