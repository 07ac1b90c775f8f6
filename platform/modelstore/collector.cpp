#include "modelstore/collector.h"

namespace QDS {

static const OM::Class<SC_collector, PART_member> collector_class{"QDS::SC_collector", "QDS::SC", 1};

tag_t SC_create_collector(tag_t part, const std::vector<tag_t>& members) {
    auto* collector = OM_create_object<SC_collector>();
    collector->SetPart(TAG_ask<PART_part>(part));
    for (const tag_t member : members) collector->m_members.add(TAG_ask_pointer_of_tag(member));
    return collector->tag();
}

}  // namespace QDS
