#include "featureops/browse.h"

#include <algorithm>
#include <set>

#include "featurecore/delete_cm.h"
#include "featurecore/references.h"

using QDS::CM_LIST;

CM_LIST MODL_ask_browse_features(tag_t part) {
    CM_LIST features = FREC_ask_features_of_part(part);
    std::erase_if(features, [](const FEATURE_RECORD* feature) { return !FREC_is_browseable(feature); });
    return features;
}

CM_LIST filter_browse_feature(MODL_relatives_e kind, const FEATURE_RECORD* feature) {
    CM_LIST relatives = kind == MODL_children ? feature->GetChildren() : feature->GetParents();
    std::ranges::sort(relatives, FREC_earlier());
    return relatives;
}

CM_LIST MODL_ask_with_relatives(MODL_relatives_e kind, FEATURE_RECORD* first) {
    std::set<FEATURE_RECORD*, FREC_earlier> found;
    for (std::vector waiting{first}; !waiting.empty();) {
        FEATURE_RECORD* feature = waiting.back();
        waiting.pop_back();
        for (FEATURE_RECORD* other : filter_browse_feature(kind, feature)) {
            const bool depends = kind == MODL_children ? !other->Outlives(feature) : !feature->Outlives(other);
            if (depends && other != first && found.insert(other).second) waiting.push_back(other);
        }
    }
    CM_LIST all{first};
    all.insert(all.end(), found.begin(), found.end());
    return all;
}

std::vector<tag_t> BREF_ask_bodies_to_remove_parms(const std::vector<tag_t>& bodies) {
    QDS::OM::Set all;
    for (const tag_t body : bodies)
        for (FEATURE_RECORD* feature : BREF_ask_all_frecs_of_bref(MOD_UI_ask_ref_of_disp_entity(body)))
            for (const FEATURE_RECORD* dependant : MODL_ask_with_relatives(MODL_children, feature))
                all.add(BREF_ask_top_eids_of_frec(dependant));
    return {all.begin(), all.end()};
}
