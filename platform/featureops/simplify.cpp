#include "featureops/simplify.h"

#include <algorithm>
#include <map>
#include <queue>

#include "corebase/error.h"
#include "corebase/error_texts.h"
#include "featureops/feature_types.h"
#include "featureops/history.h"
#include "modelstore/solid_pieces.h"

using namespace QDS;
using Zelt::Body, Zelt::Element;
using Ids = SIMPL_del_faces_parms::Ids;
using Places = std::set<int>;  // in a body's lists

// ---- Regions of faces ----
// What an id stands for, also when the face was split or healed meanwhile. "9:" is all that feature 9 has made.
static Places find_all(const Body& body, std::vector<Element> Body::*kind, const Ids& ids) {
    const std::vector<Element>& elements = body.*kind;
    std::map<std::string_view, int> known;
    for (int i = 0; i < std::ssize(elements); ++i) known.emplace(elements[i].id, i);
    Places places;
    for (const std::string& id : ids) {
        if (const auto found = known.find(id); found != known.end()) {
            places.insert(found->second);
            continue;
        }
        const Element* first = Zelt::find(body, id);
        for (int i = 0; i < std::ssize(elements); ++i)
            if (&elements[i] == first || Zelt::is_kin(elements[i].id, id) ||
                (id.ends_with(':') && elements[i].id.starts_with(id)))
                places.insert(i);
    }
    return places;
}

static Places edges_of(const Body& body, const Places& faces) {
    Places edges;
    for (const int face : faces) edges.insert(body.faces[face].next.begin(), body.faces[face].next.end());
    return edges;
}

namespace {
struct Region {
    Places faces;
    std::vector<std::vector<int>> leaks;  // the way to each face that it must not reach
};
}  // namespace

static Region spread(const Body& body, const Places& from, const Places& border, const Places& forbidden) {
    Region region{from, {}};
    std::map<int, int> ways;  // back to where it came from
    std::queue<int> waiting(std::deque<int>(from.begin(), from.end()));
    for (; !waiting.empty(); waiting.pop()) {
        const int face = waiting.front();
        if (forbidden.contains(face)) {
            region.leaks.push_back({face});
            for (auto way = ways.find(face); way != ways.end(); way = ways.find(way->second))
                region.leaks.back().push_back(way->second);
            continue;
        }
        for (const int edge : body.faces[face].next)
            for (const int next : border.contains(edge) ? std::vector<int>() : body.edges[edge].next)
                if (region.faces.insert(next).second) {
                    ways[next] = face;
                    waiting.push(next);
                }
    }
    return region;
}

namespace {
struct Limits {
    Places kept, boundary;  // faces
    Places border;          // edges
};
}  // namespace

static Limits find_limits(const Body& body, const SIMPL_del_faces_parms& parms, Places rims = {}) {
    Limits limits{find_all(body, &Body::faces, parms.exterior_faces),
                  find_all(body, &Body::faces, parms.boundary_faces), std::move(rims)};
    limits.kept.insert(limits.boundary.begin(), limits.boundary.end());
    limits.boundary.merge(find_all(body, &Body::faces, parms.no_retain_bound_faces));
    limits.border.merge(find_all(body, &Body::edges, parms.boundary_edges));
    limits.border.merge(edges_of(body, limits.boundary));
    for (const int edge : find_all(body, &Body::edges, parms.non_boundary_edges)) limits.border.erase(edge);
    return limits;
}

static Region find_region(const Body& body, const SIMPL_del_faces_parms& parms, double hole_diameter) {
    const Limits limits =
        find_limits(body, parms, hole_diameter > 0 ? Zelt::rims_of_holes(body, hole_diameter / 2) : Places());
    return spread(body, limits.kept, limits.border, find_all(body, &Body::faces, parms.interior_faces));
}

static Places ask_others(const Body& body, const Places& faces) {
    Places others;
    for (int i = 0; i < std::ssize(body.faces); ++i)
        if (!faces.contains(i)) others.insert(others.end(), i);
    return others;
}

// ---- Building ----
namespace {
struct Attempt {
    int error = 0;
    Zelt::Simplified simplified{};
    int removed = 0;
};
}  // namespace

static Attempt attempt(int feature, const Body& body, const SIMPL_del_faces_parms& parms, double hole_diameter) {
    const Region region = find_region(body, parms, hole_diameter);
    if (!region.leaks.empty()) return {SIMPL_no_partition};
    const Places removed = ask_others(body, region.faces);
    if (removed.empty()) return {SIMPL_nothing_removed};
    Zelt::Result<Zelt::Simplified> simplified = Zelt::without_faces(feature, body, removed);
    const int error = !simplified || !simplified->wounds.empty() ? SIMPL_open_wounds
                      : simplified->in_pieces                    ? SIMPL_in_pieces
                                                                 : 0;
    return {error, *std::move(simplified), static_cast<int>(removed.size())};
}

Zelt::Result<Body> SIMPL_build(int feature, const Body& body, const SIMPL_del_faces_parms& parms,
                               double hole_diameter) {
    Attempt made = attempt(feature, body, parms, hole_diameter);
    if (made.error == SIMPL_nothing_removed) return {body, {}};  // what it was to remove is gone by itself
    if (made.error) return {{}, {made.error, ERROR_decode(made.error)}};
    return {std::move(made.simplified.body), {}};
}

// ---- Between bodies and objects ----
namespace {
class Pieces {  // of a body that is seen, by their places
public:
    explicit Pieces(const RM_entity* entity, const FEATURE_RECORD* before = nullptr)
        : body(entity ? MODL_ask_body_before(entity, before).value_or(Body()) : Body()) {
        for (const RM_entity* piece : RM_ask_entities_of_body(OM_ask_object_tag(entity)))
            m_known.emplace(piece->GetId(), piece->tag());
    }
    std::vector<tag_t> tags_of(const std::vector<Element>& elements, const auto& places) const {
        std::vector<tag_t> tags;
        for (const int place : places)
            if (const auto found = m_known.find(elements[place].id); found != m_known.end())
                tags.push_back(found->second);
        return tags;
    }
    std::vector<tag_t> faces(const auto& places) const { return tags_of(body.faces, places); }
    std::vector<tag_t> edges(const auto& places) const { return tags_of(body.edges, places); }

    const Body body;

private:
    std::map<std::string, tag_t> m_known;
};
}  // namespace

// ---- What the user has picked ----
static RM_entity* ask_body(const SIMPL_definition_s& definition) {
    for (const std::vector<tag_t>* picks :
         {&definition.retained, &definition.boundary_faces, &definition.boundary_edges, &definition.to_verify})
        for (const tag_t pick : *picks)
            if (auto* body = TAG_ask<RM_entity>(ES_solid_ask_body(pick))) return body;
    return nullptr;
}

static Ids ids_of(const OM::Set& pieces) {
    Ids ids;
    for (const RM_entity* piece : pieces.all<RM_entity>()) ids.push_back(piece->GetId());
    return ids;
}
static OM::Set set_of(const std::vector<tag_t>& tags) { return OM::Set(tags.begin(), tags.end()); }
static OM::Set without(const OM::Set& all, const OM::Set& others) {
    OM::Set rest;
    std::ranges::set_difference(all, others, std::inserter(rest, rest.end()));
    return rest;
}

static OM::Set edges_made_by(const OM::Set& imprints) {
    OM::Set edges;
    for (const tag_t imprint : imprints)
        for (const RM_entity* piece : RM_ask_entities_of_feature(imprint)) edges.insert(piece->tag());
    return edges;
}

static SIMPL_del_faces_parms make_parms(const SIMPL_definition_s& definition) {
    const OM::Set retained = set_of(definition.retained), boundary = set_of(definition.boundary_faces),
                  edges = set_of(definition.boundary_edges), not_retained = without(boundary, retained);
    OM::Set implied = definition.hole_edges;
    for (const tag_t face : boundary) implied.add(ES_ask_edges_of_face(face));
    implied.merge(edges_made_by(definition.imprints));
    Ids boundary_edges = ids_of(without(edges, implied));
    for (const MODL_feature* imprint : definition.imprints.all<MODL_feature>())
        boundary_edges.push_back(RM_make_id(*imprint, ""));
    return {.exterior_faces = ids_of(without(retained, boundary)),
            .interior_faces = ids_of(set_of(definition.to_verify)),
            .boundary_faces = ids_of(without(boundary, not_retained)),
            .no_retain_bound_faces = ids_of(not_retained),
            .boundary_edges = std::move(boundary_edges),
            .non_boundary_edges = ids_of(without(implied, edges))};
}

// What is out of the model was neither picked nor dropped, and counts again once it is back.
static void keep_missing(const SIMPL_del_faces_parms& before, const Body& body, SIMPL_del_faces_parms* parms) {
    const auto is_there = [&](const std::string& id) {
        return !find_all(body, &Body::faces, {id}).empty() || !find_all(body, &Body::edges, {id}).empty();
    };
    for (std::size_t i = 0; i < before.all().size(); ++i)
        std::ranges::copy_if(*before.all()[i], back_inserter(*parms->all()[i]), std::not_fn(is_there));
}

// With an imprint that it uses goes the feature.
static void stand_on(MODL_feature* feature, const OM::Set& imprints) {
    std::vector<FEATURE_RECORD*> parents = feature->GetParents();
    std::erase_if(parents, [](const FEATURE_RECORD* parent) { return MODL_ask_rules(parent).imprints.has_value(); });
    std::ranges::copy(imprints.all<FEATURE_RECORD>(), back_inserter(parents));
    if (parents == feature->GetParents()) return;
    feature->RemoveParents();
    for (FEATURE_RECORD* parent : parents) feature->AddParent(parent);
}

static int define(MODL_feature* feature, const Pieces& pieces, const SIMPL_definition_s& definition,
                  SIMPL_outcome_s* outcome) {
    if (pieces.body.faces.empty()) return Zelt::nothing_there;
    SIMPL_del_faces_parms parms = make_parms(definition);
    if (parms.exterior_faces.empty()) return SIMPL_same_faces;
    keep_missing(feature->GetKept(), pieces.body, &parms);
    std::vector<RM_entity*> references;
    for (const MODL_reference_s& former : feature->GetReferences())
        if (auto* piece = dynamic_cast<RM_entity*>(former.object); piece && piece->IsAsleep())
            references.push_back(piece);
    for (const auto* picks :
         {&definition.retained, &definition.boundary_faces, &definition.boundary_edges, &definition.to_verify})
        for (const tag_t pick : *picks) references.push_back(TAG_ask<RM_entity>(pick));
    feature->SetKept(parms, references);
    stand_on(feature, definition.imprints);

    Attempt made =
        attempt(feature->GetNumber(), pieces.body, parms, feature->GetParameter("hole_diameter").value_or(0));
    outcome->failing_edges = pieces.edges(made.simplified.wounds);
    if (made.error) return made.error;
    outcome->removed = made.removed;
    outcome->remaining = static_cast<int>(made.simplified.body.faces.size());
    outcome->feature = feature;
    MODL_take_trial(feature, std::move(made.simplified.body));
    return UPDATE_do_update();
}

int SIMPL_create_simplify_feature(const SIMPL_definition_s& definition, SIMPL_outcome_s* outcome) {
    RM_entity* entity = ask_body(definition);
    auto* first = entity ? dynamic_cast<MODL_feature*>(entity->GetFeature()) : nullptr;
    if (!first || !definition.hole_diameter) return Zelt::unsuitable;
    const Pieces pieces(entity);
    const tag_t part = first->GetPart()->tag();
    const std::string name = MODL_feature_names(part).next_name("Simplify Body");
    MODL_feature* feature = MODL_create_feature(part, "Simplify Body", name.c_str(), {first});
    feature->AddParameter("hole_diameter", definition.hole_diameter);
    return define(feature, pieces, definition, outcome);
}

int SIMPL_edit_simplify_feature(MODL_feature* feature, const SIMPL_definition_s& definition, SIMPL_outcome_s* outcome) {
    return define(feature, Pieces(ask_body(definition), feature), definition, outcome);
}

// ---- Back to what was picked ----
SIMPL_definition_s SIMPL_ask_definition(MODL_feature* feature) {
    const Pieces pieces(feature->GetBody(), feature);
    const Body& body = pieces.body;
    const SIMPL_del_faces_parms& parms = feature->GetKept();
    const Limits limits = find_limits(body, parms);
    OM::Set imprints;
    for (const FEATURE_RECORD* parent : feature->GetParents())
        if (MODL_ask_rules(parent).imprints) imprints.insert(parent->tag());
    return {pieces.faces(limits.kept),
            pieces.faces(limits.boundary),
            pieces.edges(limits.border),
            pieces.faces(find_all(body, &Body::faces, parms.interior_faces)),
            set_of(pieces.edges(find_all(body, &Body::edges, parms.non_boundary_edges))),
            imprints};
}

// ---- Before it is there ----
SIMPL_preview_s SIMPL_determine_preview_data(const SIMPL_definition_s& definition) {
    const Pieces pieces(ask_body(definition));
    const Body& body = pieces.body;
    const auto find_faces = [&](const std::vector<tag_t>& picks) {
        return find_all(body, &Body::faces, ids_of(set_of(picks)));
    };
    const Region region = spread(body, find_faces(definition.retained),
                                 find_all(body, &Body::edges, ids_of(set_of(definition.boundary_edges))),
                                 find_faces(definition.to_verify));
    SIMPL_preview_s preview{pieces.faces(region.faces), pieces.faces(ask_others(body, region.faces))};
    for (const std::vector<int>& leak : region.leaks) preview.leaks.push_back(pieces.faces(leak));
    return preview;
}

OM::Set SIMPL_det_cand_bound_edges(tag_t body, double radius) {
    if (radius <= 0) return {};
    const Pieces pieces(TAG_ask<RM_entity>(body));
    return set_of(pieces.edges(Zelt::rims_of_holes(pieces.body, radius)));
}

// ---- Imprints ----
Zelt::Result<Body> SIMPL_imprint(int feature, const Body& body, const Ids& faces, const Zelt::Frame& plane,
                                 Zelt::ImprintReach reach) {
    Zelt::Result<Zelt::Imprinted> made =
        Zelt::imprint(feature, body, find_all(body, &Body::faces, faces), plane, reach);
    return {std::move(made.value.body), made.error};
}

static int create_imprint(const char* type, const std::vector<tag_t>& faces, tag_t plane, MODL_feature** feature) {
    const auto* datum = TAG_ask<RM_entity>(plane);
    auto* maker = datum ? dynamic_cast<MODL_feature*>(datum->GetFeature()) : nullptr;
    const RM_entity* entity = faces.empty() ? nullptr : TAG_ask<RM_entity>(ES_solid_ask_body(faces.front()));
    auto* first = entity ? dynamic_cast<MODL_feature*>(entity->GetFeature()) : nullptr;
    if (!maker || !first || maker->GetPart() != first->GetPart()) return Zelt::unsuitable;
    const Pieces pieces(entity);
    const tag_t part = first->GetPart()->tag();
    *feature = MODL_create_feature(part, type, MODL_feature_names(part).next_name(type).c_str(), {first});
    (*feature)->AddParent(maker);
    for (const tag_t face : faces) (*feature)->AddFace(TAG_ask<RM_entity>(face));

    Zelt::Result<Body> made = SIMPL_imprint((*feature)->GetNumber(), pieces.body, ids_of(set_of(faces)),
                                            Zelt::form(datum->GetShape())->at, *MODL_ask_rules(type).imprints);
    if (!made) return made.error.code == Zelt::nothing_there ? SIMPL_no_imprint : made.error.code;
    MODL_take_trial(*feature, *std::move(made));
    return UPDATE_do_update();
}
int SIMPL_create_imprint_loop_feat(tag_t face, tag_t plane, MODL_feature** feature) {
    return create_imprint("Imprint Loop", {face}, plane, feature);
}
int SIMPL_create_imprint_faces_feat(const std::vector<tag_t>& faces, tag_t plane, MODL_feature** feature) {
    return create_imprint("Imprint Faces", faces, plane, feature);
}

std::vector<MODL_feature*> SIMPL_ask_imprints(const RM_entity* body) {
    std::vector<MODL_feature*> imprints;
    std::ranges::copy_if(MODL_ask_features_of_body(body), back_inserter(imprints),
                         [](const MODL_feature* feature) { return MODL_ask_rules(feature).imprints.has_value(); });
    return imprints;
}

// Made again, since the loop may run along edges that were there.
std::vector<tag_t> SIMPL_ask_imprint_loop(MODL_feature* imprint) {
    const Pieces now(imprint->GetBody());
    const Body before = MODL_ask_body_before(imprint->GetBody(), imprint).value_or(Body());
    Ids faces;
    for (const MODL_reference_s& reference : imprint->GetReferences())
        if (const auto* face = dynamic_cast<const RM_entity*>(reference.object); face && face->GetSubtype() == RM_face)
            faces.push_back(face->GetId());
    Ids edges;
    for (const FEATURE_RECORD* parent : imprint->GetParents())
        for (const RM_entity* plane : RM_ask_entities_of_feature(parent->tag())) {
            if (plane->GetType() != RM_datum_plane) continue;
            const auto made = Zelt::imprint(imprint->GetNumber(), before, find_all(before, &Body::faces, faces),
                                            Zelt::form(plane->GetShape())->at, *MODL_ask_rules(imprint).imprints);
            for (const int edge : made->loop) edges.push_back(made->body.edges[edge].id);
        }
    return now.edges(find_all(now.body, &Body::edges, edges));
}

const ERROR_texts texts{{SIMPL_no_partition, "The boundary does not part the faces to keep from those to remove."},
                        {SIMPL_open_wounds, "The body can't be closed where faces are removed."},
                        {SIMPL_in_pieces, "The body would fall into several pieces."},
                        {SIMPL_nothing_removed, "No faces would be removed."},
                        {SIMPL_no_imprint, "The plane doesn't split the picked faces."},
                        {SIMPL_same_faces, "At least one of the retained faces must be no boundary face."}};
