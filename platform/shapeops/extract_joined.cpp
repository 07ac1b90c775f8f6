// Links to the pieces of a divided face or edge. Once that has healed, each of them copies the whole. It counts once.
// All is told by what was copied, so it holds for a link that waits, and while the source isn't loaded.
#include <algorithm>

#include "featureops/exchange.h"
#include "modelaid/neighbours.h"
#include "occtree/original.h"
#include "shapeops/extract_source.h"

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

// Itself, and those that copy from the same part to the same place.
std::vector<const EXTRACT_link*> EXTRACT_link::ask_links_beside() const {
    const OM::Object* home = m_source_part ? static_cast<PART_member*>(m_source_part) : nullptr;
    auto links = home ? OM_ask_referrers<EXTRACT_link>(home, "link_source_part")
                      : OM_ask_referrers<EXTRACT_link>(GetPart(), "part");
    std::erase_if(links, [this](const EXTRACT_link* other) {
        if (other == this) return false;
        return other->m_kind != m_kind || other->IsSuppressed() || other->m_source_part != m_source_part ||
               !other->m_xform || !other->m_xform->IsSameAs(*m_xform) || other->m_mirror.get() != m_mirror.get() ||
               other->m_fixed_mirror.get().has_value() != m_fixed_mirror.get().has_value();
    });
    std::ranges::sort(links, FREC_earlier());
    return {links.begin(), links.end()};
}

// The piece that was linked first goes on, unless somebody has more than a piece.
EXTRACT_link::Copied EXTRACT_link::find_joined(const std::string& source) const {
    const auto own = m_present->find(source);
    if (!m_xform || own == m_present->end() || !own->second.is_joined) return {};
    Copied first;
    for (const EXTRACT_link* link : ask_links_beside())
        for (const auto& [other, present] : link->m_present.get()) {
            if (!std::ranges::count(present.ids, own->second.ids.front())) continue;
            if (!present.is_joined) return {link, other};
            if (!first.link) first = {link, other};
        }
    return first.source == source ? Copied() : first;
}

bool EXTRACT_link::IsJoined() const {
    return !m_present->empty() &&
           std::ranges::all_of(m_present.get(), [this](const auto& one) { return find_joined(one.first).link; });
}

tag_t EXTRACT_link::find_output(const std::string& key) const {
    const auto id = m_ids->find(key);
    if (id == m_ids->end()) return NULL_TAG;
    for (const RM_entity* entity : RM_ask_entities_of_feature(tag()))
        if (entity->GetId() == id->second) return entity->tag();
    return NULL_TAG;
}

tag_t EXTRACT_link::GetJoined(tag_t output) const {
    const auto* entity = TAG_ask<RM_entity>(output);
    if (!entity || std::ranges::none_of(m_present.get(), [](const auto& one) { return one.second.is_joined; }))
        return NULL_TAG;
    const auto copied =
        std::ranges::find(m_ids.get(), entity->GetId(), &std::pair<const std::string, std::string>::second);
    if (copied == m_ids->end()) return NULL_TAG;
    const std::string& key = copied->first;
    const std::string source = EXTRACT_whole(key);
    const bool is_source = m_present->contains(source);  // else an edge of a linked face
    for (const auto& [other, present] : m_present.get()) {
        if (is_source && other != source) continue;
        const Copied joined = find_joined(other);
        if (!joined.link) continue;
        const std::string piece = is_source ? joined.source + key.substr(source.size()) : key;
        const tag_t counted = joined.link->find_output(piece);
        if (counted || !is_source) return counted;
        return joined.link->find_output(joined.source);
    }
    return NULL_TAG;
}

tag_t EXTRACT_ask_counted(tag_t output) {
    const EXTRACT_link* link = EXTRACT_ask_link(output);
    const tag_t joined = link ? link->GetJoined(OCC_ask_original(output)) : NULL_TAG;
    return joined ? PX_ask_beside(output, joined) : output;
}

[[maybe_unused]] static const bool hands_over = MODL_hand_over_doubled([](const RM_entity& output) {
    const EXTRACT_link* link = EXTRACT_ask_link(output.tag());
    return link && (link->IsJoined() || link->GetJoined(output.tag()));
});
