// Lists of features for dialogs, and how those hang together.
#pragma once
#include "featurecore/fset.h"

namespace QDS {
using CM_LIST = std::vector<FEATURE_RECORD*>;  // made by who answers it, and deleted by who asked
}

QDS::CM_LIST MODL_ask_browse_features(tag_t part);  // those that the user knows, in their order
inline bool FREC_is_browseable_with_insert_mode(const FEATURE_RECORD* feature) {
    return FREC_is_browseable(feature) && !feature->IsSuppressed(SUP_by_insert_mode);
}

enum MODL_relatives_e { MODL_children = 0, MODL_parents = 1 };
constexpr MODL_relatives_e last_of(MODL_relatives_e) { return MODL_parents; }
QDS::CM_LIST filter_browse_feature(MODL_relatives_e kind, const FEATURE_RECORD* feature);  // in their order
// The feature, and all that can't stand without it or that it can't stand without.
QDS::CM_LIST MODL_ask_with_relatives(MODL_relatives_e kind, FEATURE_RECORD* feature);

inline bool FSET_frec_is_a_member(const FEATURE_RECORD* feature) {
    return !FSET_frec_ask_groups_of_member(feature).empty();
}

// The bodies that can't keep their parameters when these lose theirs: those that stand on them, and they themselves.
std::vector<tag_t> BREF_ask_bodies_to_remove_parms(const std::vector<tag_t>& bodies);
