// Patterns. An instance set stands on its master, and its instances stand on the set. No command makes them yet.
#pragma once
#include "featurecore/fset.h"

inline bool ISET_is_an_iset_frec(const FEATURE_RECORD* feature) {
    return feature->GetType() == "LINEAR_ISET" || feature->GetType() == "CIRCULAR_ISET";
}
inline FEATURE_RECORD* ISET_ask_iset_of_instance(const FEATURE_RECORD* feature) {  // null for what is no instance
    if (!ISET_is_an_instance_frec(feature)) return nullptr;
    const auto parents = feature->GetParents();
    const auto set = std::ranges::find_if(parents, ISET_is_an_iset_frec);
    return set == parents.end() ? nullptr : *set;
}
inline FEATURE_RECORD* ISET_ask_master_of_iset(const FEATURE_RECORD* set) {  // null where that is gone
    const auto parents = set->GetParents();
    return parents.empty() ? nullptr : parents.front();
}
