#include "featurecore/update_marks.h"

#include <set>

#include "modelstore/duc.h"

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
