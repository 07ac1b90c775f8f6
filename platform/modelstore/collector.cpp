#include "modelstore/collector.h"

namespace QDS {

static const OM::Class<SC_collector, PART_member> collector_class{"QDS::SC_collector", "QDS::SC", 1};

tag_t SC_create_collector(tag_t part, const std::vector<tag_t>& members) {
    auto* collector = OM_create_object<SC_collector>();
    collector->SetPart(TAG_ask<PART_part>(part));
    SC_set_members(collector->tag(), members);
    return collector->tag();
}

void SC_set_members(tag_t tag, const std::vector<tag_t>& members) {
    auto* collector = TAG_ask<SC_collector>(tag);
    if (!collector || SC_ask_members(tag) == members) return;
    collector->m_members.clear();
    for (const tag_t member : members) collector->m_members.add(TAG_ask_pointer_of_tag(member));
}

std::vector<tag_t> SC_ask_members(tag_t tag) {
    std::vector<tag_t> members;
    if (const auto* collector = TAG_ask<SC_collector>(tag))
        for (const OM::Object* member : collector->AskQdEids()) members.push_back(member->tag());
    return members;
}

}  // namespace QDS
