#include "featurecore/update_marks.h"

#include <set>

#include "featurecore/references.h"
#include "modelstore/duc.h"
#include "occtree/occ.h"

using namespace QDS;

// It does with whatever it stands on.
static bool waits_for_update(const FEATURE_RECORD* feature) {
    if (DUC_ask_waiting(PART_ask_part_of_object(feature->tag())).empty()) return false;
    std::set<const FEATURE_RECORD*> seen{feature};
    for (std::vector next{feature}; !next.empty();) {
        const FEATURE_RECORD* one = next.back();
        next.pop_back();
        if (DUC_is_waiting(one->tag())) return true;
        for (const FEATURE_RECORD* parent : one->GetParents())
            if (seen.insert(parent).second) next.push_back(parent);
    }
    return false;
}
bool FREC_is_out_of_date(const FEATURE_RECORD* feature) {
    const auto* keeper = dynamic_cast<const FREC_keeper*>(feature);
    return (keeper && keeper->IsOutOfDate()) || waits_for_update(feature);
}

static bool lags_behind(const FEATURE_RECORD* feature) {  // or what it is linked to has changed
    return FREC_is_out_of_date(feature) || DUC_is_object_out_of_date(feature->tag());
}
bool FREC_is_seen_out_of_date(tag_t object) {
    if (OCC_is_part_occurrence(object))
        return !FREC_ask_parts_out_of_date(OCC_ask_part_of_part_occ_tol(object)).empty();
    const auto* entity = PART_ask_shown<RM_entity>(object);
    if (const tag_t body = ES_solid_ask_body(OM_ask_object_tag(entity)))
        return std::ranges::any_of(BREF_ask_all_frecs_of_bref(TAG_ask<CM_reference>(body)), lags_behind);
    const auto* maker = entity ? dynamic_cast<const FEATURE_RECORD*>(entity->GetFeature()) : nullptr;
    return maker && lags_behind(maker);
}

std::vector<tag_t> FREC_ask_parts_out_of_date(tag_t assembly) {
    std::vector<tag_t> parts = OCC_ask_parts_in_assembly(assembly);
    std::erase_if(parts, [](tag_t part) {
        return DUC_ask_waiting(part).empty() &&
               std::ranges::none_of(FREC_ask_features_of_part(part), DUC_is_object_out_of_date, &FEATURE_RECORD::tag);
    });
    return parts;
}

static auto& without_marks = *new std::set<tag_t>;
bool FREC_HasVersionCompatiblePmarks(const FEATURE_RECORD* feature) { return !without_marks.contains(feature->tag()); }
void FREC_SetVersionCompatiblePmarks(const FEATURE_RECORD* feature, bool has_them) {
    if (has_them)
        without_marks.erase(feature->tag());
    else
        without_marks.insert(feature->tag());
}

static bool changed_bodies = false;
bool CM_has_feature_changed_bodies_during_edit() { return changed_bodies; }
void CM_set_feature_changed_bodies_during_edit(bool changed) { changed_bodies = changed; }
