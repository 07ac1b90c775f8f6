#include "featurecore/references.h"

#include <set>
#include <unordered_set>

#include "corebase/om_cast.h"
#include "featurecore/delete_cm.h"
#include "modelstore/collector.h"
#include "modelstore/solid_kinds.h"
#include "modelstore/solid_pieces.h"

using namespace QDS;
using Reference = QDS::CM_reference;

// ---- Between an object and its reference ----
Reference* MOD_UI_ask_ref_of_disp_entity(tag_t object) { return PART_ask_shown<RM_entity>(object); }

tag_t MOD_UI_disp_entity_of_ref(const Reference* reference) {
    const auto* named = OM_cast<CM_named_reference>(reference);
    return named ? named->GetEntity() : OM_ask_object_tag(OM_cast<RM_entity>(reference));
}
static const RM_entity* entity_of(const Reference* reference) {
    return OM_cast_tag<RM_entity>(MOD_UI_disp_entity_of_ref(reference));
}

// ---- Faces and edges ----
static std::vector<Reference*> ask_pieces(const FEATURE_RECORD* feature, RM_solid_subtype_e subtype) {
    std::vector<Reference*> pieces;
    for (RM_entity* made : OM_ask_referrers<RM_entity>(feature, "feature"))
        if (RM_is_solid(made, subtype)) pieces.push_back(made);
    return pieces;
}
std::vector<Reference*> FREC_traverse_frefs_of_frec(const FEATURE_RECORD* feature) {
    return ask_pieces(feature, RM_face);
}
std::vector<Reference*> FREC_traverse_erefs_of_frec(const FEATURE_RECORD* feature) {
    return ask_pieces(feature, RM_edge);
}

FEATURE_RECORD* FREF_ask_frec_of_fref(const Reference* face) {
    const auto* named = dynamic_cast<const FREF_reference*>(face);
    return named ? named->GetFeature() : frec_by_eid(OM_ask_object_tag(face));
}

std::vector<Reference*> EREF_ask_frefs_of_eref(const Reference* reference) {
    const RM_entity* edge = entity_of(reference);
    if (!edge) return {};
    std::vector<Reference*> faces;
    for (const tag_t face : edge->IsAsleep() ? RM_ask_former_faces(edge) : ES_ask_faces_of_edge(edge->tag()))
        faces.push_back(TAG_ask<Reference>(face));
    return faces;
}

std::vector<FEATURE_RECORD*> EREF_ask_frecs_of_eref(const Reference* reference) {
    if (const auto* named = dynamic_cast<const EREF_reference*>(reference))
        return {named->GetFeature(), named->GetOtherFeature()};
    std::vector<FEATURE_RECORD*> features;
    if (const RM_entity* edge = entity_of(reference))
        for (PART_member* maker : RM_ask_makers(edge)) features.push_back(dynamic_cast<FEATURE_RECORD*>(maker));
    return features;
}

// ---- Bodies ----
// Features refer to a body by the one that began it.
static FEATURE_RECORD* ask_first(const Reference* reference) {
    const RM_entity* body = entity_of(reference);
    const bool is_body = body && RM_is_solid(body, RM_body);
    return is_body ? OM_cast<FEATURE_RECORD>(body->GetFeature()) : nullptr;
}

std::vector<FEATURE_RECORD*> BREF_ask_all_frecs_of_bref(const Reference* body) {
    FEATURE_RECORD* first = ask_first(body);
    if (!first) return {};
    std::vector features = OM_ask_referrers<FEATURE_RECORD>(first, "target");
    features.push_back(first);
    std::ranges::sort(features, FREC_earlier());
    return features;
}

std::vector<FEATURE_RECORD*> BREF_ask_frecs_using_bref(const Reference* body) {
    const FEATURE_RECORD* first = ask_first(body);
    std::vector features = OM_ask_referrers<FEATURE_RECORD>(first, "target");
    std::ranges::copy(OM_ask_referrers<FEATURE_RECORD>(first, "tools"), back_inserter(features));
    std::ranges::sort(features, FREC_earlier());
    return features;
}

// ---- Features ----
tag_t FREC_ask_body_eid(const FEATURE_RECORD* feature) {
    for (const RM_entity* entity : RM_ask_entities_of_feature(OM_ask_object_tag(feature))) {
        const int type = RM_ask_entity_type(entity->tag());
        const bool is_body = type == RM_solid && entity->GetSubtype() == RM_body;
        if (is_body || type == RM_datum_plane || type == RM_datum_axis || type == RM_sketch) return entity->tag();
    }
    return NULL_TAG;
}

static bool is_datum(tag_t object) {
    const int type = RM_ask_entity_type(object);
    return type == RM_datum_plane || type == RM_datum_axis || type == RM_sketch;
}
tag_t MODL_map_object_to_dual_object(tag_t object) {
    if (is_datum(object)) return OM_ask_object_tag(frec_by_eid(OM_ask_object_tag(PART_ask_shown<RM_entity>(object))));
    const tag_t datum = FREC_ask_body_eid(TAG_ask<FEATURE_RECORD>(object));
    return is_datum(datum) ? datum : NULL_TAG;
}

const FEATURE_RECORD* FREC_FindHiddenFeatureOwner(const FEATURE_RECORD* feature) {
    const auto* owner = TAG_ask<FEATURE_RECORD>(feature ? FREC_facts(feature).owner : NULL_TAG);
    return owner ? owner : feature;
}
std::string FREC_ask_owner_feature_name_with_mark(const FEATURE_RECORD* feature) {
    return FREC_ask_displayed_name(FREC_FindHiddenFeatureOwner(feature));
}

// ---- Who uses an object ----
// Features refer to a body, a datum or a sketch by the feature that made it.
static std::vector<FEATURE_RECORD*> ask_users_of_maker(const PART_member* object) {
    const auto* entity = OM_cast<RM_entity>(object);
    const auto* maker = entity ? OM_cast<FEATURE_RECORD>(entity->GetFeature()) : nullptr;
    if (!maker) return {};
    return entity->GetType() == RM_solid ? BREF_ask_frecs_using_bref(entity) : maker->GetChildren();
}

static bool is_use(const OM::Referrer& referrer, bool with_looks) {
    constexpr std::string_view others[] = {
        "part",       "body",          "feature",         "smart_object",  // what belongs to it, or what it has made
        "positioned", "position_tool",                                     // of its own dimensions
        "subject",    "offered",       "attribute_owner", "link_csys",    "found_on", "shown", "erased",  // a view's
    };
    if (with_looks && referrer.attribute->name == std::string_view("subject")) return true;
    return !std::ranges::count(others, referrer.attribute->name);
}

static bool stands_in(const PART_member* user) {
    return !user->is_kept_for_itself() || OM_cast<SC_collector>(user) || OM_cast<CM_named_reference>(user);
}

std::vector<PART_member*> CM_ask_users(const PART_member* object, bool with_looks) {
    std::vector<PART_member*> users;
    std::unordered_set<const PART_member*> seen{object};
    for (std::vector waiting{object}; !waiting.empty();) {
        const PART_member* next = waiting.back();
        waiting.pop_back();
        if (!next) continue;
        for (const OM::Referrer& referrer : next->referrers()) {
            auto* user = is_use(referrer, with_looks) ? OM_cast<PART_member>(referrer.object) : nullptr;
            if (!user || !seen.insert(user).second) continue;
            if (stands_in(user))
                waiting.push_back(user);
            else
                users.push_back(user);
        }
    }
    for (FEATURE_RECORD* feature : ask_users_of_maker(object))
        if (seen.insert(feature).second) users.push_back(feature);
    std::ranges::sort(users, {}, &PART_member::tag);
    return users;
}

static FEATURE_RECORD* as_feature(PART_member* user) {
    const auto* helper = dynamic_cast<const CM_helper*>(user);
    return helper ? helper->GetFeature() : dynamic_cast<FEATURE_RECORD*>(user);
}

std::vector<FEATURE_RECORD*> CM_ask_dependent_frecs(const std::vector<const PART_member*>& objects) {
    std::set<FEATURE_RECORD*, FREC_earlier> features;
    std::vector waiting = objects;
    for (std::size_t i = 0; i < waiting.size(); ++i)
        if (const auto* piece = dynamic_cast<const DisplayableObject*>(waiting[i]); piece && piece->GetDivided())
            waiting.push_back(piece->GetDivided());
    std::unordered_set<const PART_member*> seen(waiting.begin(), waiting.end());
    while (!waiting.empty()) {
        const PART_member* next = waiting.back();
        waiting.pop_back();
        for (PART_member* user : CM_ask_users(next)) {
            if (FEATURE_RECORD* feature = as_feature(user))
                features.insert(feature);
            else if (seen.insert(user).second)
                waiting.push_back(user);
        }
    }
    return {features.begin(), features.end()};
}

// ---- For other applications ----
static const QDS::OM::Class<CM_named_reference, PART_member> reference_class{"CM_reference", "QDS::FREC", 2,
                                                                             QDS::OM::abstract_class};
static const QDS::OM::Class<FREF_reference, CM_named_reference> face_class{"FREF_reference", "QDS::FREC", 3};
static const QDS::OM::Class<EREF_reference, CM_named_reference> edge_class{"EREF_reference", "QDS::FREC", 4};

void CM_named_reference::Init(FEATURE_RECORD* feature, tag_t entity) {
    SetPart(feature->GetPart());
    m_feature = feature;
    m_entity = TAG_ask<PART_member>(entity);
}

FREF_reference* FREF_reference::Create(FEATURE_RECORD* feature, tag_t face) {
    auto* reference = OM_create_object<FREF_reference>();
    reference->Init(feature, face);
    return reference;
}

EREF_reference* EREF_reference::Create(FEATURE_RECORD* feature, FEATURE_RECORD* other_feature, tag_t edge) {
    auto* reference = OM_create_object<EREF_reference>();
    reference->Init(feature, edge);
    reference->m_other_feature = other_feature;
    return reference;
}
