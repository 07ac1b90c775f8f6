#include "featurecore/update_marks.h"

#include <algorithm>
#include <set>

#include "modelstore/duc.h"

bool FREC_is_out_of_date(const FEATURE_RECORD* feature) {
    const auto* keeper = dynamic_cast<const FREC_keeper*>(feature);
    return (keeper && keeper->IsOutOfDate()) ||
           std::ranges::count(DUC_ask_waiting(feature->GetPart()->tag()), feature->tag()) > 0;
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
