// The feature behind an object.
#pragma once
#include "featurecore/delete_cm.h"

// That made it, or owns it; a feature is its own. Null where there is none.
inline FEATURE_RECORD* MODL_ask_parent_frec(tag_t object) {
    auto* feature = TAG_ask<FEATURE_RECORD>(object);
    return feature ? feature : frec_by_eid(object);
}
