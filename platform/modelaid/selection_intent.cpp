#include "modelaid/selection_intent.h"

#include <set>

#include "modelaid/neighbours.h"
#include "modelstore/solid.h"
#include "modelstore/solid_kinds.h"
#include "occtree/original.h"

using Tags = std::vector<tag_t>;

static std::set<tag_t> ask_telling_objects(const SC_rule_s& rule) {
    constexpr int last_of_edges = 12, last_of_curves = 37;
    const bool tell = (rule.type >= SC_edges_rule && rule.type <= last_of_edges) ||
                      (rule.type >= SC_curves_rule && rule.type <= last_of_curves);
    return tell ? std::set(rule.input.objects.begin(), rule.input.objects.end()) : std::set<tag_t>();
}
bool SC_are_rules_equal(const SC_rule_s& a, const SC_rule_s& b) {
    return a.type == b.type && ask_telling_objects(a) == ask_telling_objects(b);
}

static Tags ask_made(tag_t object) {
    if (RM_ask_entity_type(object) != RM_feature) return {object};
    Tags made;
    for (const QDS::RM_entity* entity : RM_ask_entities_of_feature(OCC_ask_original(object)))
        if (!entity->GetWhole()) made.push_back(PX_ask_beside(object, entity->tag()));
    return made;
}

static Tags collect(const std::vector<SC_rule_s>& rules, Tags (*members_of)(tag_t)) {
    Tags members;
    std::set<tag_t> seen;
    for (const SC_rule_s& rule : rules)
        for (const tag_t named : rule.input.objects)
            for (const tag_t object : ask_made(named))
                for (const tag_t member : members_of(object))
                    if (seen.insert(member).second) members.push_back(member);
    return members;
}

Tags SC_collect_curves(const std::vector<SC_rule_s>& rules) {
    return collect(rules, [](tag_t object) {
        return RM_is_solid(object, RM_body) || RM_is_solid(object, RM_face) ? pxgted({object}) : Tags{object};
    });
}
Tags SC_collect_faces(const std::vector<SC_rule_s>& rules) {
    return collect(rules, [](tag_t object) { return RM_is_solid(object, RM_body) ? pxgtfa({object}) : Tags{object}; });
}
Tags SC_collect_bodies(const std::vector<SC_rule_s>& rules) {
    return collect(rules, [](tag_t object) { return Tags{object}; });
}
