#include "featurecore/update_marks.h"

#include <set>

#include "featurecore/references.h"
#include "modelstore/duc.h"
#include "occtree/occ.h"

using namespace QDS;

// They do with whatever they stand on.
static bool is_any_waiting(std::vector<const FEATURE_RECORD*> next) {
    if (next.empty() || DUC_ask_waiting(PART_ask_part_of_object(next.front()->tag())).empty()) return false;
    std::set<const FEATURE_RECORD*> seen(next.begin(), next.end());
    while (!next.empty()) {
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
    return (keeper && keeper->IsOutOfDate()) || is_any_waiting({feature});
}

static std::vector<const FEATURE_RECORD*> ask_makers(tag_t object) {
    const auto* entity = PART_ask_shown<RM_entity>(object);
    if (const tag_t body = ES_solid_ask_body(OM_ask_object_tag(entity))) {
        const auto features = BREF_ask_all_frecs_of_bref(TAG_ask<CM_reference>(body));
        return {features.begin(), features.end()};
    }
    const auto* maker = entity ? dynamic_cast<const FEATURE_RECORD*>(entity->GetFeature()) : nullptr;
    return maker ? std::vector{maker} : std::vector<const FEATURE_RECORD*>();
}
bool FREC_is_seen_out_of_date(tag_t object) {
    if (OCC_is_part_occurrence(object))
        return !FREC_ask_parts_out_of_date(OCC_ask_part_of_part_occ_tol(object)).empty();
    const auto makers = ask_makers(object);  // which wait, or are linked to what has changed
    return is_any_waiting(makers) || std::ranges::any_of(makers, DUC_is_object_out_of_date, &FEATURE_RECORD::tag);
}

std::vector<tag_t> FREC_ask_parts_out_of_date(tag_t assembly) {
    std::vector<tag_t> parts = OCC_ask_parts_in_assembly(assembly);
    std::erase_if(parts, [](tag_t part) {
        return DUC_ask_waiting(part).empty() && !DUC_is_part_out_of_date(part) &&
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
