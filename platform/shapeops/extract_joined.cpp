// Links to the pieces of a divided face or edge. Once that has healed, each of them copies the whole. It counts once.
// All is told by what was copied, so it holds for a link that waits, and while the source isn't loaded.
#include <algorithm>
#include <set>

#include "featureops/exchange.h"
#include "modelaid/neighbours.h"
#include "modelstore/solid_kinds.h"
#include "occtree/original.h"
#include "shapeops/extract_source.h"
#include "shapeops/ip.h"

using namespace QDS;

// What is itself a copy may be joined with another one in its own part.
std::map<std::string, EXTRACT_present_s> EXTRACT_ask_present(const std::vector<tag_t>& sources) {
    std::map<std::string, EXTRACT_present_s> all;
    for (const tag_t source : sources) {
        auto* piece = TAG_ask<RM_entity>(source);
        if (!piece || (!piece->GetWhole() && !EXTRACT_ask_link(source))) continue;
        EXTRACT_present_s& its = all[std::to_string(piece->GetNumber())];
        its.is_joined = piece->IsPiece() && piece->StandsIn();
        for (const RM_entity* present : RM_ask_present(piece)) {
            const tag_t counted = EXTRACT_ask_counted(present->tag());
            its.is_joined |= counted != present->tag();
            its.ids.push_back(TAG_ask<RM_entity>(counted)->GetId());
        }
        its.is_joined &= its.ids.size() == 1;
    }
    return all;
}

// Itself, and what else has copied the same, whether it still follows that or not. Whoever has more than a piece comes
// first, then the one that was linked first. None while it has copied nothing that was joined.
std::vector<const EXTRACT_link*> EXTRACT_link::ask_links_beside() const {
    std::set<std::string> joined;
    for (const auto& [source, present] : m_present.get())
        if (present.is_joined) joined.insert(present.ids.front());
    if (joined.empty()) return {};
    const auto has_it = [&](const auto& one) {
        return std::ranges::any_of(one.second.ids, [&](const std::string& id) { return joined.contains(id); });
    };
    const auto has_whole = [&](const auto& one) { return !one.second.is_joined && has_it(one); };

    std::vector<const EXTRACT_link*> links;
    const std::string file = GetSourceFile();
    for (const EXTRACT_link* link : IP_ask_links_of_part(GetPart()->tag()))
        if (link->m_kind == m_kind && !link->IsSuppressed() && std::ranges::any_of(link->m_present.get(), has_it) &&
            link->GetSourceFile() == file)
            links.push_back(link);
    std::ranges::stable_partition(
        links, [&](const EXTRACT_link* link) { return std::ranges::any_of(link->m_present.get(), has_whole); });
    return links;
}

// The first copy that lies where this one does; so one that is frozen, or lies elsewhere, doesn't count for it.
static const RM_entity* find_counted(const RM_entity& output, const std::vector<const EXTRACT_link*>& links) {
    for (const EXTRACT_link* link : links)
        for (const RM_entity* other : RM_ask_entities_of_feature(link->tag()))
            if (other == &output || Zelt::alike(other->GetShape(), output.GetShape())) return other;
    return &output;
}

bool EXTRACT_link::IsJoined() const {
    const std::vector<const EXTRACT_link*> links = ask_links_beside();
    return !links.empty() && std::ranges::all_of(RM_ask_entities_of_feature(tag()), [&](const RM_entity* output) {
        return RM_is_solid(output, RM_body) || find_counted(*output, links) != output;
    });
}

tag_t EXTRACT_link::GetCounted(tag_t output) const {
    const auto* entity = TAG_ask<RM_entity>(output);
    const bool is_one = entity && !RM_is_solid(entity, RM_body);
    return is_one ? find_counted(*entity, ask_links_beside())->tag() : output;
}

tag_t EXTRACT_ask_counted(tag_t output) {
    const EXTRACT_link* link = EXTRACT_ask_link(output);
    if (!link) return output;
    const tag_t original = OCC_ask_original(output), counted = link->GetCounted(original);
    return counted == original ? output : PX_ask_beside(output, counted);
}

[[maybe_unused]] static const bool hands_over = MODL_hand_over_doubled([](const RM_entity& output) {
    const EXTRACT_link* link = EXTRACT_ask_link(output.tag());
    return link && (link->IsJoined() || link->GetCounted(output.tag()) != output.tag());
});
