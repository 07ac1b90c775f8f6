#include "gaugework/rules.h"

#include <algorithm>
#include <functional>
#include <set>

#include "gaugework/inputs.h"
#include "modelaid/neighbours.h"
#include "modelstore/collector.h"
#include "modelstore/context.h"
#include "modelstore/solid.h"
#include "occtree/as_shown.h"
#include "spacework/so_method.h"

using Tags = std::vector<tag_t>;
using Rules = std::vector<SCALAR_rule_s>;

static Tags& objects_of(SCALAR_definition_s& definition, int set) {
    return set ? definition.objects2 : definition.objects;
}

// One that is divided is taken off with its pieces, and a piece with what it has grown together to.
static Tags with_pieces(Tags objects) {
    for (std::size_t i = 0, count = objects.size(); i < count; ++i)
        if (auto* piece = PART_ask_shown<QDS::RM_entity>(objects[i]))
            for (const QDS::RM_entity* present : RM_ask_present(piece))
                if (const tag_t there = PX_ask_beside(objects[i], present->tag()); !std::ranges::count(objects, there))
                    objects.push_back(there);
    return objects;
}

// What was picked may have gone, as an edge does that is blended.
static void find_successor(SCALAR_rule_s& rule) {
    if (MEASURE_is_live(rule.pick.picked) || !INTENT_is_meant_by_each(rule.pick)) return;
    const auto live = std::ranges::find_if(rule.members, MEASURE_is_live);
    if (live != rule.members.end()) rule.pick.picked = *live;
}

static Tags ask_members(const SCALAR_rule_s& rule) {
    if (!MEASURE_is_live(rule.pick.picked)) return rule.members;
    Tags members = INTENT_ask_members(rule.pick).objects;
    const std::set<tag_t> taken_off(rule.taken_off.begin(), rule.taken_off.end());
    std::erase_if(members, [&](tag_t member) { return taken_off.contains(member); });
    return members;
}

static void choose(SCALAR_definition_s& definition, int set) {
    std::set<tag_t> former, present;
    Tags added;
    for (SCALAR_rule_s& rule : definition.rules) {
        if (rule.set != set) continue;
        former.insert(rule.members.begin(), rule.members.end());
        find_successor(rule);
        rule.taken_off = with_pieces(std::move(rule.taken_off));
        rule.members = ask_members(rule);
        for (const tag_t member : rule.members)
            if (present.insert(member).second) added.push_back(member);
    }
    Tags& objects = objects_of(definition, set);
    std::erase_if(objects, [&](tag_t object) { return former.contains(object) && !present.contains(object); });
    const std::set<tag_t> kept(objects.begin(), objects.end());
    std::ranges::copy_if(added, back_inserter(objects), [&](tag_t member) { return !kept.contains(member); });
}

SCALAR_definition_s MEASURE_choose_again(const SCALAR_so* scalar) {
    const CONTEXT_quiet_scope context;
    CONTEXT_set_root_part_quiet(scalar->GetPart()->tag());
    SCALAR_definition_s definition = scalar->GetDefinition();
    for (const int set : {0, 1}) {
        if (!std::ranges::count(definition.rules, set, &SCALAR_rule_s::set)) continue;
        const tag_t collector = definition.collectors[set];
        if (collector) objects_of(definition, set) = QDS::SC_ask_members(collector);
        choose(definition, set);
        QDS::SC_set_members(collector, objects_of(definition, set));
    }
    return definition;
}

// ---- For the dialog ----
static void translate(Rules& rules, tag_t (*there)(tag_t)) {
    SO_tag_visitor{[there](tag_t& tag) { tag = there(tag); }}(rules);
}

Rules MEASURE_ask_rules(const SCALAR_so* scalar) {
    Rules rules = scalar->GetDefinition().rules;
    translate(rules, JAUTL_MEASURE_MANAGER_ask_occurrence);
    return rules;
}

void MEASURE_set_rules(SCALAR_so* scalar, Rules rules) {
    translate(rules, JAUTL_MEASURE_MANAGER_map_possible_occurrence);
    SCALAR_definition_s definition = scalar->GetDefinition();
    for (SCALAR_rule_s& rule : rules) {
        if (definition.objects2.empty()) rule.set = 0;
        const Tags& objects = objects_of(definition, rule.set);
        const std::set<tag_t> measured(objects.begin(), objects.end());
        const auto is_measured = [&](tag_t object) { return measured.contains(object); };
        std::erase_if(rule.taken_off, is_measured);
        std::ranges::copy_if(rule.members, back_inserter(rule.taken_off), std::not_fn(is_measured));
        std::erase_if(rule.members, std::not_fn(is_measured));
    }
    std::erase_if(rules, [](const SCALAR_rule_s& rule) { return rule.members.empty(); });
    definition.rules = std::move(rules);
    scalar->SetDefinition(std::move(definition));
}
