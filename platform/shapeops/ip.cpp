#include "shapeops/ip.h"

#include <algorithm>
#include <set>

#include "featurecore/references.h"
#include "modelstore/exp_foreign.h"
#include "modelstore/solid_pieces.h"
#include "modelstore/stub.h"
#include "occtree/original.h"
#include "shapeops/extract_source.h"
#include "spacework/so_method.h"

using namespace QDS;
using enum EXTRACT_trouble;

// ---- Status ----
static EXTRACT_trouble trouble_of(tag_t object) {
    const EXTRACT_link* link = EXTRACT_ask_link(object);
    return link ? link->GetTrouble() : none;
}

IP_status_e IP_ask_status_of_tag(tag_t object) {
    const EXTRACT_link* link = EXTRACT_ask_link(object);
    if (!link) return IP_in_order;
    const EXTRACT_trouble trouble = link->GetTrouble();
    if (trouble == none) return link->GetXform()->IsPositionIndependent() ? IP_position_independent : IP_in_order;
    if (trouble <= component_suppressed) return IP_inactive;
    if (trouble <= file_missing) return IP_not_loaded;
    return link->IsNewlyBroken() ? IP_newly_broken : IP_broken;
}

int IP_ask_reason_for_broken_status(tag_t object) {
    switch (trouble_of(object)) {
        case assembly_changed:
            return IP_assembly_changed;
        case mirror_missing:
            return IP_mirror_missing;
        case mirror_assembly_changed:
            return IP_mirror_assembly_changed;
        case source_deleted:
        case source_replaced:
            return EXTRACT_ask_link(object)->GetKind() == EXTRACT_kind::body ? IP_body_missing : IP_parent_missing;
        default:
            return 0;
    }
}

int IP_ask_reason_for_inactive_status(tag_t object) {
    const EXTRACT_trouble trouble = trouble_of(object);
    return trouble == source_asleep ? IP_source_asleep : trouble == component_suppressed ? IP_component_suppressed : 0;
}

std::string IP_ask_source_component_name(tag_t object) {
    const EXTRACT_link* link = EXTRACT_ask_link(object);
    return link && link->GetXform() ? link->GetXform()->GetSourceComponentName() : "";
}

// ---- Between objects ----
static bool crosses_parts(const EXTRACT_link* link) {
    return link && link->IsAssociative() && link->GetSourcePart() != link->GetPart()->tag();
}

// Smart objects also stand on others by way of inner ones, such as the origin of a coordinate system.
static void add_foreign_parents(tag_t object, std::set<tag_t>& parents) {
    const SO_parms* parms = SO_parms::Of(object);
    for (OM::Object* reference : parms ? parms->GetParents() : std::vector<OM::Object*>()) {
        OM::Object* found = PART_resolve(reference);
        const tag_t parent = OCC_ask_original(OM_ask_object_tag(found ? found : reference));
        if (SO_IsSoInternal(parent))
            add_foreign_parents(parent, parents);
        else if (parent && !TAG_ask<PART_part>(parent) &&
                 (!found || PART_ask_part_of_object(parent) != parms->GetPart()->tag()))
            parents.insert(parent);
    }
}

static void add_smart_followers(const PART_member* object, const PART_part* part, std::set<tag_t>& followers) {
    for (const PART_member* user : CM_ask_users(object)) {
        if (!SO_parms::Of(user->tag()) || EXTRACT_ask_link(user->tag())) continue;
        if (SO_IsSoInternal(user->tag()))
            add_smart_followers(user, part, followers);
        else if (user->GetPart() != part)
            followers.insert(user->tag());
    }
}

std::vector<tag_t> IP_ask_interpart_parents(tag_t object) {
    if (const EXTRACT_link* link = EXTRACT_ask_link(object))
        return crosses_parts(link) ? link->GetOrigins() : std::vector<tag_t>();
    std::set<tag_t> parents;
    if (const auto* expression = TAG_ask<EXP_generic>(object))
        for (const EXP_foreign_source_s& source : EXP_ask_foreign_sources(expression))
            parents.insert(source.expression);
    add_foreign_parents(object, parents);
    return {parents.begin(), parents.end()};
}

std::vector<tag_t> IP_ask_interpart_children(tag_t object) {
    if (!TAG_ask<PART_member>(object)) return {};
    std::vector sources{object};
    for (const RM_entity* piece : RM_ask_referred_of_body(object)) sources.push_back(piece->tag());
    for (const RM_entity* made : RM_ask_entities_of_feature(object))
        if (made->GetType() != RM_solid) sources.push_back(made->tag());
    if (const auto* link = TAG_ask<EXTRACT_link>(object); link && link->GetCoordinateSystem())
        sources.push_back(link->GetCoordinateSystem()->tag());
    std::set<tag_t> children;
    if (const auto* expression = TAG_ask<EXP_generic>(object))
        for (const EXP_generic* follower : EXP_ask_foreign_followers(expression)) children.insert(follower->tag());
    for (const tag_t source : sources)
        for (const EXTRACT_link* link : EXTRACT_ask_followers(source))
            if (crosses_parts(link)) children.insert(link->tag());
    for (const tag_t source : sources)
        if (const auto* member = TAG_ask<PART_member>(source)) add_smart_followers(member, member->GetPart(), children);
    return {children.begin(), children.end()};
}

// ---- Between parts ----
std::vector<EXTRACT_link*> IP_ask_links_of_part(tag_t part) {
    auto links = OM_ask_referrers<EXTRACT_link>(TAG_ask_pointer_of_tag(part), "part");
    std::ranges::sort(links, FREC_earlier());
    return links;
}

std::vector<tag_t> IP_ask_smart_objects_of_part(tag_t part) {
    std::vector<tag_t> objects;
    for (const RM_entity* entity : RM_ask_entities_of_part(part))
        if (SO_parms::Of(entity->tag()) && !entity->GetFeature() && !SO_IsSoInternal(entity->tag()) &&
            !IP_ask_interpart_parents(entity->tag()).empty())
            objects.push_back(entity->tag());
    return objects;
}

std::vector<tag_t> IP_ask_smart_objects_to_part(tag_t part) {
    std::set<tag_t> followers;
    const auto* source = TAG_ask<PART_part>(part);
    for (const PART_stub* known : source ? PART_stub::Of(source) : std::vector<PART_stub*>())
        for (const PART_stub* stub : OM_ask_referrers<PART_stub>(known, "target_part"))
            if (const auto* target = dynamic_cast<const PART_member*>(stub->GetTarget()))
                add_smart_followers(target, source, followers);
    std::erase_if(followers, [](tag_t object) {
        const auto* entity = TAG_ask<RM_entity>(object);
        return !entity || entity->GetFeature();
    });
    return {followers.begin(), followers.end()};
}

std::vector<EXTRACT_link*> IP_ask_links_to_part(tag_t part) {
    std::vector<EXTRACT_link*> links;
    if (const auto* source = TAG_ask<PART_part>(part))
        for (const PART_stub* stub : PART_stub::Of(source))
            std::ranges::copy(OM_ask_referrers<EXTRACT_link>(stub, "link_source_part"), back_inserter(links));
    std::ranges::sort(links, {}, &EXTRACT_link::tag);
    return links;
}

// ---- Failed features ----
static bool copies_a_body(const EXTRACT_link& link) {
    const bool is_one = link.GetKind() == EXTRACT_kind::body || link.GetKind() == EXTRACT_kind::faces;
    return is_one && !link.IsSuppressed() && !link.IsOutOfDate();  // or it has what was there before
}
static void add_failed(const FEATURE_RECORD* feature, OM::Set& failed, OM::Set& seen) {
    if (!seen.insert(feature->tag()).second) return;
    if (feature->IsSuppressed(SUP_by_failure)) failed.insert(feature->tag());
    const auto* link = dynamic_cast<const EXTRACT_link*>(feature);
    if (!link || !copies_a_body(*link)) return;
    const FEATURE_RECORD* last = link->GetTimestampFeature();
    for (const tag_t source : link->GetSources())
        for (const FEATURE_RECORD* maker : EXTRACT_ask_makers(source))
            if (!last || !FREC_earlier()(last, maker)) add_failed(maker, failed, seen);
}

OM::Set IP_ask_failed_features(const std::vector<tag_t>& objects) {
    OM::Set failed, seen;
    for (const tag_t object : objects)
        if (TAG_ask<PART_part>(object))
            for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(object)) add_failed(feature, failed, seen);
        else
            for (const FEATURE_RECORD* maker : EXTRACT_ask_makers(OCC_ask_original(object)))
                add_failed(maker, failed, seen);
    return failed;
}
