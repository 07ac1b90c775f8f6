#include "shapeops/ip.h"

#include <set>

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

// ---- Between objects ----
static bool crosses_parts(const EXTRACT_link* link) {
    return link && link->IsAssociative() && link->GetSourcePart() != link->GetPart()->tag();
}

std::vector<tag_t> IP_ask_interpart_parents(tag_t object) {
    const EXTRACT_link* link = EXTRACT_ask_link(object);
    return crosses_parts(link) ? link->GetOrigins() : std::vector<tag_t>();
}

std::vector<tag_t> IP_ask_interpart_children(tag_t object) {
    if (!TAG_ask<PART_member>(object)) return {};
    std::vector sources{object};
    for (const RM_entity* piece : RM_ask_entities_of_body(object)) sources.push_back(piece->tag());
    for (const RM_entity* made : RM_ask_entities_of_feature(object))
        if (made->GetType() != RM_solid) sources.push_back(made->tag());
    if (const auto* link = TAG_ask<EXTRACT_link>(object); link && link->GetCoordinateSystem())
        sources.push_back(link->GetCoordinateSystem()->tag());
    std::set<tag_t> children;
    for (const tag_t source : sources)
        for (const EXTRACT_link* link : EXTRACT_ask_followers(source))
            if (crosses_parts(link)) children.insert(link->tag());
    return {children.begin(), children.end()};
}

// ---- Between parts ----
std::vector<EXTRACT_link*> IP_ask_links_of_part(tag_t part) {
    auto links = OM_ask_referrers<EXTRACT_link>(TAG_ask_pointer_of_tag(part), "part");
    std::ranges::sort(links, FREC_earlier());
    return links;
}

std::vector<EXTRACT_link*> IP_ask_links_to_part(tag_t part) {
    std::vector<EXTRACT_link*> links;
    if (const auto* source = TAG_ask<PART_part>(part))
        for (const PART_stub* stub : PART_stub::Of(source))
            std::ranges::copy(OM_ask_referrers<EXTRACT_link>(stub, "link_source_part"), back_inserter(links));
    std::ranges::sort(links, {}, &EXTRACT_link::tag);
    return links;
}
