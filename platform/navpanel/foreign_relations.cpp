#include "navpanel/foreign_relations.h"

#include <algorithm>

static auto& relations = *new std::map<tag_t, PN_relations_s>;

PN_relations_s& PN_relations(tag_t object) { return relations[object]; }
const PN_relations_s& PN_ask_relations(tag_t object) {
    static const PN_relations_s none;
    const auto found = relations.find(object);
    return found == relations.end() ? none : found->second;
}

std::vector<tag_t> GROUP_ask_all_groups_scoped_to_entity(tag_t sketch) {
    std::vector<tag_t> groups;
    for (const auto& [object, known] : relations)
        if (sketch && known.scope == sketch) groups.push_back(object);
    return groups;
}

int& SH_rendering_engine() {
    static int engine = 0;
    return engine;
}
