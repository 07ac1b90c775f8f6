#include "navpanel/partnav_relations.h"

#include "corebase/om_set.h"
#include "featurecore/frec_facts.h"
#include "featureops/modl.h"

using namespace QDS;

std::vector<FEATURE_RECORD*> PARTNAV_askFeatureDependency(const FEATURE_RECORD* feature,
                                                          PARTNAV_direction_e direction) {
    return direction == PARTNAV_children ? feature->GetChildren() : feature->GetParents();
}

std::vector<FEATURE_RECORD*> PARTNAV_ask_children_features_of_general_object(tag_t object) {
    const auto* member = PART_ask_shown<PART_member>(object);
    return member ? CM_ask_dependent_frecs({member}) : std::vector<FEATURE_RECORD*>();
}

static std::vector<MODL_reference_s> ask_references(const FEATURE_RECORD* feature) {
    const auto* builder = dynamic_cast<const MODL_feature*>(feature);
    return builder ? builder->GetReferences() : std::vector<MODL_reference_s>();
}

std::vector<PART_member*> PARTNAV_ask_parent_objects_of_feature(FEATURE_RECORD* feature) {
    std::vector<PART_member*> objects;
    std::ranges::copy(feature->GetParents(), back_inserter(objects));
    for (const auto& [role, object] : ask_references(feature))
        if (!RM_ask_sleep_state(object->tag())) objects.push_back(object);
    std::ranges::copy(feature->GetExpressions(), back_inserter(objects));
    return objects;
}

static tag_t ask_body_of_feature(FEATURE_RECORD* feature) {
    auto* builder = dynamic_cast<MODL_feature*>(feature);
    return builder ? OM_ask_object_tag(builder->GetBody()) : NULL_TAG;
}

std::vector<RM_entity*> PARTNAV_ask_dependent_bodies_of_body(PARTNAV_direction_e direction, tag_t tag) {
    const auto* body = PART_ask_shown<RM_entity>(tag);
    OM::Set bodies;
    for (FEATURE_RECORD* feature : BREF_ask_all_frecs_of_bref(body)) {
        for (FEATURE_RECORD* next : PARTNAV_askFeatureDependency(feature, direction))
            bodies.insert(ask_body_of_feature(next));
        if (direction == PARTNAV_parents)
            for (const auto& [role, object] : ask_references(feature)) bodies.insert(ES_solid_ask_body(object->tag()));
    }
    if (direction == PARTNAV_children && body)
        for (FEATURE_RECORD* user : CM_ask_dependent_frecs({body})) bodies.insert(ask_body_of_feature(user));
    bodies.erase(OM_ask_object_tag(body));
    return bodies.all<RM_entity>();
}

std::vector<FEATURE_RECORD*> PARTNAV_ask_browseable_features_of_body(tag_t body) {
    std::vector<FEATURE_RECORD*> features = BREF_ask_all_frecs_of_bref(PART_ask_shown<RM_entity>(body));
    std::erase_if(features, [](const FEATURE_RECORD* feature) { return !FREC_is_browseable(feature); });
    return features;
}

void PN_refresh_for_objects(const std::vector<tag_t>& objects) {
    for (const tag_t object : objects)
        if (auto* shown = TAG_ask_pointer_of_tag(object)) shown->report_change();
}
