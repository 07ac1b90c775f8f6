#include "application/links/unseen.h"

#include <algorithm>
#include <map>

#include "application/console/object_names.h"
#include "application/part_files/opened.h"
#include "featureops/history.h"
#include "modelaid/looks.h"
#include "modelstore/duc.h"
#include "modelstore/solid.h"
#include "occtree/occ.h"

static bool is_hidden_for_copy(tag_t body) {
    return std::ranges::any_of(OCC_ask_assemblies_above(PART_ask_part_of_object(body)), [=](tag_t assembly) {
        return std::ranges::any_of(OCC_ask_occs_of_entity_in_part(body, assembly), LOOK_is_blanked_for_copy);
    });
}

static bool is_frozen(const EXTRACT_link* link) {
    return link->IsFrozen() || DUC_ask_part_status(link->GetPart()->tag()) != DUC_not_frozen;
}

static std::vector<std::string> name_later_features(const EXTRACT_link* link, const std::set<tag_t>* features) {
    const FEATURE_RECORD* last = link->GetTimestampFeature();
    std::vector<std::string> names;
    for (const MODL_feature* feature : MODL_ask_features_of_body(TAG_ask<QDS::RM_entity>(link->GetSources().front())))
        if (FREC_earlier()(last, feature) && !feature->IsSuppressed() &&
            (!features || features->contains(feature->tag())))
            names.push_back(feature->GetUserObjectName());
    return names;
}

void tell_of_unseen(const std::vector<EXTRACT_link*>& links, const std::set<tag_t>* features) {
    std::map<tag_t, std::vector<const EXTRACT_link*>> links_of_bodies;
    for (const EXTRACT_link* link : links)
        if (link->GetKind() == EXTRACT_kind::body && link->GetTimestampFeature() && !is_frozen(link))
            links_of_bodies[link->GetSources().front()].push_back(link);

    for (const auto& [body, its_links] : links_of_bodies) {
        if (!TAG_ask<QDS::RM_entity>(body) || !is_hidden_for_copy(body)) continue;
        std::map<std::vector<std::string>, std::vector<const EXTRACT_link*>> copies;  // by the features that they lack
        for (const EXTRACT_link* link : its_links) copies[name_later_features(link, features)].push_back(link);
        for (const auto& [names, lacking] : copies) {
            const std::string where = (lacking.size() == 1 ? name_with_part(lacking.front()->tag()) + ", which is"
                                                           : std::to_string(lacking.size()) + " copies, which are") +
                                      " linked At Timestamp. Link Browser changes that.";
            tell_of(names, PART_ask_part_of_object(body), (" isn't in " + where).c_str(),
                    (" aren't in " + where).c_str());
        }
    }
}
