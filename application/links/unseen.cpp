/*
 * Tells the user which features are missing from copies linked at a timestamp, where the body they
 * copy is hidden in favour of the copy. Links are grouped by source body, the body's features are
 * cut down to those that each link lacks, and links lacking the same ones share a message. The
 * links already told of are remembered for the whole session.
 */
#include "application/links/unseen.h"

#include <algorithm>
#include <map>

#include "application/console/object_names.h"
#include "application/part_files/opened.h"
#include "featureops/given.h"
#include "featureops/history.h"
#include "modelaid/looks.h"
#include "modelstore/duc.h"
#include "modelstore/solid_pieces.h"
#include "occtree/occ.h"
#include "zelt/geometry.h"

using QDS::RM_entity;

// One blanked occurrence of the body, in any assembly above its part, is enough.
static bool is_hidden_for_copy(tag_t body) {
    return std::ranges::any_of(OCC_ask_assemblies_above(PART_ask_part_of_object(body)), [=](tag_t assembly) {
        return std::ranges::any_of(OCC_ask_occs_of_entity_in_part(body, assembly), LOOK_is_blanked_for_copy);
    });
}

static bool is_frozen(const EXTRACT_link* link) {
    return link->IsFrozen() || DUC_ask_part_status(link->GetPart()->tag()) != DUC_not_frozen;
}

// Looks for the face by its id in the body as it was before the given feature. If there is no such
// body, the face counts as not found.
static bool had(const RM_entity* face, const MODL_feature* before) {
    const auto body = MODL_ask_body_before(static_cast<const RM_entity*>(face->GetWhole()), before);
    return body && QDS::Zelt::find(*body, face->GetId());
}

// The last of them that still found the face has taken all of it. Each look builds the body up to there.
static const MODL_feature* ask_remover(const RM_entity* face, const std::vector<MODL_feature*>& later) {
    // The search halves the list, so eight features take at most four looks. It relies on the
    // features being in order and on a lost face staying lost. If the face is there before A and B
    // but not before C, end is at C and B is returned.
    const auto end = std::ranges::partition_point(later, [face](const auto* feature) { return had(face, feature); });
    // A face that was gone before the first feature was removed by none of these. The null goes
    // into the caller's set, where it matches no feature.
    return end == later.begin() ? nullptr : end[-1];
}

// One that has cut a face, or covers some of it, borders on what is left.
static void leave_those_that_changed(const EXTRACT_link* link, std::vector<MODL_feature*>& later) {
    std::set<const PART_member*> concerned;
    for (const tag_t source : link->GetSources()) {
        // Only a face that is asleep needs the costly search for what removed it.
        if (RM_ask_sleep_state(source)) concerned.insert(ask_remover(TAG_ask<RM_entity>(source), later));
        for (const tag_t edge : ES_ask_edges_of_face(source))
            for (const PART_member* maker : RM_ask_makers(TAG_ask<RM_entity>(edge))) concerned.insert(maker);
    }
    std::erase_if(later, [&](const MODL_feature* feature) { return !concerned.contains(feature); });
}

// The features come by value because the list is cut down for this link, while the caller needs it
// whole for the next.
static std::vector<std::string> name_missing(const EXTRACT_link* link, std::vector<MODL_feature*> features) {
    const FEATURE_RECORD* last = link->GetTimestampFeature();
    // Only features after the timestamp are lacking: with the timestamp at the third of five, the
    // fourth and fifth remain. Without a timestamp feature none remain.
    std::erase_if(features, [last](const MODL_feature* one) { return !last || !FREC_earlier()(last, one); });
    // A copied body lacks every later feature, but copied faces lack only those that touched them.
    if (link->GetKind() == EXTRACT_kind::faces && !features.empty()) leave_those_that_changed(link, features);
    std::vector<std::string> names;
    for (const MODL_feature* feature : features) names.push_back(feature->GetUserObjectName());
    return names;
}

static void tell_of_missing(const std::vector<std::string>& features, tag_t part,
                            const std::vector<const EXTRACT_link*>& copies) {
    // The verb here goes with the number of copies, while "isn't" or "aren't" below goes with the
    // number of features.
    const std::string where = copies.size() == 1
                                  ? name_with_part(copies.front()->tag()) + ", which is linked At Timestamp and gets"
                                  : std::to_string(copies.size()) + " copies, which are linked At Timestamp and get";
    const std::string rest = " in " + where + " no later features. Link Browser changes that.";
    tell_of(features, part, (" isn't" + rest).c_str(), (" aren't" + rest).c_str());
}

// With a set of features, only those are considered and links already told of are passed over.
// With null, all features count and known links are told of again.
void tell_of_unseen(const std::vector<EXTRACT_link*>& links, const std::set<tag_t>* features) {
    static auto& told = *new std::set<tag_t>;  // links: whoever knows of one needn't read it with each feature
    std::map<tag_t, std::vector<const EXTRACT_link*>> links_of_bodies;
    for (const EXTRACT_link* link : links) {
        const bool is_solid = link->GetKind() == EXTRACT_kind::body || link->GetKind() == EXTRACT_kind::faces;
        const std::vector<tag_t> sources = link->GetSources();  // none, once it is broken
        const bool is_known = features && told.contains(link->tag());
        // The test for sources also guards front() in the next line. That first source decides
        // which body the link is filed under.
        if (is_solid && !sources.empty() && link->IsAtTimestamp() && !is_known && !is_frozen(link))
            links_of_bodies[ES_solid_ask_body(sources.front())].push_back(link);
    }
    for (const auto& [tag, its_links] : links_of_bodies) {
        const auto* body = TAG_ask<RM_entity>(tag);
        std::vector<MODL_feature*> shaping;
        // A tag with no body behind it gives an empty list, so the body is skipped below.
        for (MODL_feature* feature : body ? MODL_ask_features_of_body(body) : MODL_features())
            if (!feature->IsSuppressed() && (!features || features->contains(feature->tag())))
                shaping.push_back(feature);
        // The cheap test comes first, and spares a walk through the assemblies when no feature
        // matters.
        if (shaping.empty() || !is_hidden_for_copy(tag)) continue;
        // If two copies lack a hole and a third lacks the hole and a blend, the user gets two
        // messages, not three.
        std::map<std::vector<std::string>, std::vector<const EXTRACT_link*>> copies;  // by the features that they lack
        for (const EXTRACT_link* link : its_links)
            if (const auto names = name_missing(link, shaping); !names.empty()) copies[names].push_back(link);
        for (const auto& [names, lacking] : copies) {
            for (const EXTRACT_link* link : lacking) told.insert(link->tag());
            tell_of_missing(names, PART_ask_part_of_object(tag), lacking);
        }
    }
}
