/*
 * Collects the entities through which a feature shows up in the model.
 * ODB__collect_feature_outputs gathers used edges and faces, curves, sketch groups and bodies into
 * one set, in which duplicates fall together; ODB__collect_related_outputs does so for related
 * features too and hands the result out as an array. How analyses are found depends on the
 * feature's size: reference by reference when it is small, otherwise in one pass over the analyses
 * of its part.
 */
#include "src/information/feature_outputs.h"

#include "corebase/interfaces.h"
#include "corebase/internals.h"
#include "corebase/sm.h"
#include "featurecore/delete_cm.h"
#include "featurecore/fset.h"
#include "featureops/modl.h"
#include "featureops/type_rules.h"
#include "navpanel/foreign_relations.h"
#include "shapeops/ao.h"

using namespace QDS;
using OM::Set;

// ---- Faces and edges ----
static bool is_reference_used(const CM_reference* reference, bool small) {
    const auto is_analysis = [](const PART_member* user) { return dynamic_cast<const AO*>(user); };
    // Any user that is not an analysis settles it. With no users at all, all_of is true and the
    // question passes on to the analyses below.
    if (!std::ranges::all_of(CM_ask_users(reference), is_analysis)) return true;
    // For a large feature the entity stays null and the answer is false; collect_analysed() finds
    // the analysed entities instead.
    const tag_t entity = small ? MOD_UI_disp_entity_of_ref(reference) : NULL_TAG;
    return entity && !ModlAO::AskChildrenAOsOfObject(entity).empty();
}

static void collect_used(const std::vector<CM_reference*>& references, bool small, Set* entities) {
    for (const CM_reference* reference : references) {
        const tag_t entity = MOD_UI_disp_entity_of_ref(reference);
        if (entity && is_reference_used(reference, small)) entities->insert(entity);
    }
}
void ODB__collect_referenced_edges(const FEATURE_RECORD* feature, bool small, Set* edges) {
    // A datum axis is left out here, as a datum plane is for faces.
    if (RM_ask_entity_type(FREC_ask_body_eid(feature)) != RM_datum_axis)
        collect_used(FREC_traverse_erefs_of_frec(feature), small, edges);
}
void ODB__collect_referenced_faces(const FEATURE_RECORD* feature, bool small, Set* faces) {
    if (RM_ask_entity_type(FREC_ask_body_eid(feature)) != RM_datum_plane)
        collect_used(FREC_traverse_frefs_of_frec(feature), small, faces);
}

// ---- Curves ----
static Set ask_own_curves(const FEATURE_RECORD* feature) {
    Set curves;
    for (const RM_entity* entity : RM_ask_entities_of_feature(feature->tag()))
        if (RM_ask_entity_type(entity->tag()) != RM_solid) curves.insert(entity->tag());
    const tag_t extracted = PN_ask_relations(feature->tag()).extracted_curve;
    // The extracted curve stands in just when the feature has no entities of its own other than
    // solids.
    if (curves.empty() && extracted) curves.insert(extracted);
    // Some feature types list nothing that is unused, and this covers the extracted curve as well.
    if (MODL_ask_rules(feature).lists_only_used)
        std::erase_if(curves, [](tag_t point) { return CM_ask_users(TAG_ask<PART_member>(point)).empty(); });
    return curves;
}

void ODB__collect_curve_outputs(FEATURE_RECORD* feature, Set* curves) {
    // Groups and user-defined features contribute what their members have, at any depth, and not
    // curves of their own.
    if (!UDFS_is_a_udfs(feature) && !FSET_FrecIsFeatureGroup(feature)) return curves->add(ask_own_curves(feature));
    for (FEATURE_RECORD* member : FSET_ask_group_members(feature)) ODB__collect_curve_outputs(member, curves);
}

// ---- Bodies ----
std::vector<CM_reference*> ODB__ask_feature_bodies(FEATURE_RECORD* feature, Set* used) {
    std::vector<CM_reference*> bodies;
    if (FSET_FrecIsFeatureGroup(feature)) {
        for (FEATURE_RECORD* member : FSET_ask_group_members(feature))
            std::ranges::copy(ODB__ask_feature_bodies(member, used), back_inserter(bodies));
        return bodies;
    }
    auto* builder = dynamic_cast<MODL_feature*>(feature);
    if (RM_entity* body = builder ? builder->GetBody() : nullptr) {
        // The body is returned in any case but enters the used set just when something uses it.
        if (!CM_ask_users(body).empty()) used->insert(body->tag());
        return {body};
    }
    for (const tag_t made : PN_ask_relations(feature->tag()).repeated)
        if (ES_solid_ask_body(made) == made && made) {
            used->insert(made);
            bodies.push_back(TAG_ask<CM_reference>(made));
        }
    return bodies;
}

// ---- All ----
static FEATURE_RECORD* ask_seen_feature(FEATURE_RECORD* feature) {  // a part module stands for what is in it
    if (!FSET_IsPartModuleFeature(feature)) return feature;
    using ModlFeature::IPartModuleUtils;
    auto* modules = System::GetInterface<IPartModuleUtils>(IPartModuleUtils::library);
    // Without the interface or a counterpart, the module feature itself is used.
    auto* mapped = TAG_ask<FEATURE_RECORD>(modules ? modules->MapFeature(feature->tag(), 3) : NULL_TAG);
    return mapped ? mapped : feature;
}

// Visits each analysis once, so the cost grows with the analyses and not with the feature's
// references.
static void collect_analysed(const FEATURE_RECORD* feature, Set* entities) {
    for (const AO* analysis : AO_ask_analyses_of_part(PART_ask_part_of_object(feature->tag())))
        for (const RM_entity* target : analysis->GetTargets())
            if (frec_by_eid(target->tag()) == feature) entities->insert(target->tag());
}

void ODB__collect_feature_outputs(FEATURE_RECORD* feature, Set* outputs) {
    feature = ask_seen_feature(feature);
    constexpr std::size_t most_references = 1000;  // else each would be asked who analyses it
    // 600 faces and 500 edges make 1100 references, so such a feature is not small.
    const bool small =
        FREC_traverse_frefs_of_frec(feature).size() + FREC_traverse_erefs_of_frec(feature).size() <= most_references;
    // Kept apart until sleeping entities are removed, so that this touches neither curves nor
    // bodies.
    Set pieces;
    ODB__collect_referenced_edges(feature, small, &pieces);
    ODB__collect_referenced_faces(feature, small, &pieces);
    std::erase_if(pieces, RM_ask_sleep_state);
    outputs->add(pieces);
    ODB__collect_curve_outputs(feature, outputs);
    const tag_t body = FREC_ask_body_eid(feature);
    if (RM_ask_entity_type(body) == RM_sketch) outputs->add(GROUP_ask_all_groups_scoped_to_entity(body));
    // Required by the call but not read here: bodies go into the outputs whether used or not.
    Set used;
    for (const CM_reference* reference : ODB__ask_feature_bodies(feature, &used))
        outputs->insert(MOD_UI_disp_entity_of_ref(reference));
    if (!small) collect_analysed(feature, outputs);
}

void ODB__collect_related_outputs(FEATURE_RECORD* feature, int* count, OM::Object*** objects) {
    Set outputs;
    ODB__collect_feature_outputs(feature, &outputs);
    for (const tag_t related : PN_ask_relations(feature->tag()).related)
        if (auto* other = TAG_ask<FEATURE_RECORD>(related)) ODB__collect_feature_outputs(other, &outputs);
    const auto found = outputs.all<OM::Object>();
    *count = static_cast<int>(found.size());
    *objects = found.empty() ? nullptr : SM_alloc_array<OM::Object*>(found.size());
    // With nothing found the array is null and the copy has no elements to write.
    std::ranges::copy(found, *objects);
}
