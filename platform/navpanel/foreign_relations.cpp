#include "navpanel/foreign_relations.h"

#include "corebase/facts.h"

static QDS::Facts<PN_relations_s> relations;
PN_relations_s& PN_relations(tag_t object) { return relations[object]; }
const PN_relations_s& PN_ask_relations(tag_t object) { return relations.ask(object); }

std::vector<tag_t> GROUP_ask_all_groups_scoped_to_entity(tag_t sketch) {
    std::vector<tag_t> groups;
    for (const auto& [object, known] : relations.all())
        if (sketch && known.scope == sketch) groups.push_back(object);
    return groups;
}

int& SH_rendering_engine() {
    static int engine = 0;
    return engine;
}
