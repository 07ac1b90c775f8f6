#include "application/links/unseen.h"

#include <algorithm>

#include "application/console/object_names.h"
#include "application/part_files/opened.h"
#include "featureops/history.h"
#include "modelaid/looks.h"
#include "modelstore/solid.h"
#include "occtree/occ.h"

static bool is_hidden_for_copy(tag_t body) {
    return std::ranges::any_of(OCC_ask_assemblies_above(PART_ask_part_of_object(body)), [=](tag_t assembly) {
        return std::ranges::any_of(OCC_ask_occs_of_entity_in_part(body, assembly), LOOK_is_blanked_for_copy);
    });
}

void tell_of_unseen(const EXTRACT_link& link, const std::set<tag_t>* features) {
    const FEATURE_RECORD* last = link.GetTimestampFeature();
    if (!last || link.GetKind() != EXTRACT_kind::body || link.IsFrozen()) return;
    const auto* body = TAG_ask<QDS::RM_entity>(link.GetSources().front());
    if (!body || !is_hidden_for_copy(body->tag())) return;
    std::vector<std::string> names;
    for (const MODL_feature* feature : MODL_ask_features_of_body(body))
        if (FREC_earlier()(last, feature) && !feature->IsSuppressed() &&
            (!features || features->contains(feature->tag())))
            names.push_back(feature->GetUserObjectName());
    const std::string copy =
        " in " + name_with_part(link.tag()) + ", which is linked At Timestamp. Link Browser changes that.";
    tell_of(names, link.GetSourcePart(), (" isn't" + copy).c_str(), (" aren't" + copy).c_str());
}
