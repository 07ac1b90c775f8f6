/*
 * Keeps the objects of a measure in step with the rules they were picked by, and carries those
 * rules to the dialog and back. MEASURE_choose_again takes the two object sets in turn: choose
 * sends the rules of one set through follow, which finds what stands for the pick now and asks for
 * its members, and then merges the difference into the object list. The new definition is
 * returned, while MEASURE_set_pick_rules stores its own in the measure.
 */
#include "gaugework/rules.h"

#include <algorithm>
#include <set>

#include "gaugework/inputs.h"
#include "modelaid/neighbours.h"
#include "modelstore/collector.h"
#include "modelstore/context.h"
#include "spacework/so_method.h"

using Tags = std::vector<tag_t>;
using Rules = std::vector<SCALAR_rule_s>;

static Tags& objects_of(SCALAR_definition_s& definition, int set) {
    return set ? definition.objects2 : definition.objects;
}

// One that is divided is taken off with its pieces, and a piece with what it has grown together to.
static Tags with_pieces(Tags objects) {
    for (const tag_t present : MEASURE_ask_present(objects))
        if (!std::ranges::count(objects, present)) objects.push_back(present);
    return objects;
}

// A loose curve that is suppressed stays in its chain, since no body would tell when it comes back.
static Tags ask_members(const SCALAR_rule_s& rule, const Tags& taken) {
    if (!MEASURE_is_live(rule.pick.picked)) return rule.members;
    Tags members = INTENT_ask_members(rule.pick, taken).objects;
    if (!es7009(rule.pick.picked)) std::ranges::copy_if(taken, back_inserter(members), RM_ask_sleep_state);
    // This has to come last: taken holds the taken-off objects too, so the step before may have
    // put sleeping ones among them back.
    const std::set<tag_t> taken_off(rule.taken_off.begin(), rule.taken_off.end());
    std::erase_if(members, [&](tag_t member) { return taken_off.contains(member); });
    return members;
}

// What was picked may have gone, as an edge does that is blended, and with it what held the others together, as a bore
// does into which they open. Then each of them goes on, also when they are joined for a while.
static Tags ask_picks(const SCALAR_rule_s& rule) {
    Tags live;
    if (!MEASURE_is_live(rule.pick.picked) && INTENT_is_meant_by_each(rule.pick))
        std::ranges::copy_if(rule.members, back_inserter(live), MEASURE_is_live);
    // The dead pick is handed on rather than nothing, since follow makes its rules from these
    // picks and would otherwise lose this one.
    return live.empty() ? Tags{rule.pick.picked} : live;
}

// Whether a rule for this pick would only repeat the other one. The picked objects are made equal
// first, so that the comparison is about the rest of the pick.
static bool is_covered(const SCALAR_rule_s& rule, const SCALAR_rule_s& other) {
    INTENT_pick_s pick = rule.pick;
    pick.picked = other.pick.picked;
    return INTENT_is_meant_by_each(pick) && pick == other.pick && rule.set == other.set &&
           rule.taken_off == other.taken_off && std::ranges::count(other.members, rule.pick.picked);
}

// One rule can become several. If edge 5 is gone and its members 6 and 7 live on, 6 gets a rule
// first; where that one takes in 7 as well, 7 gets none of its own.
static void follow(SCALAR_rule_s rule, Rules& chosen) {
    rule.taken_off = with_pieces(std::move(rule.taken_off));
    const auto covers = [&rule](const SCALAR_rule_s& other) { return is_covered(rule, other); };
    const tag_t former = rule.pick.picked;
    // Gathered before the loop, because each round overwrites rule.members and the next pick must
    // start from the same objects.
    Tags taken = rule.members;
    std::ranges::copy(rule.taken_off, back_inserter(taken));  // the chain goes on beyond these
    for (const tag_t picked : ask_picks(rule)) {
        rule.pick.picked = picked;
        if (picked != former && std::ranges::any_of(chosen, covers)) continue;
        rule.members = ask_members(rule, taken);
        chosen.push_back(rule);
    }
}

// Objects {1, 2, 9} and a rule that took {1, 2} and now takes {2, 3} give {2, 9, 3}: 1 was the
// rule's and goes, 9 was no rule's and stays, 3 is appended.
static void choose(SCALAR_definition_s& definition, int set) {
    std::set<tag_t> former, present;
    Tags added;
    Rules chosen;
    for (const SCALAR_rule_s& rule : definition.rules) {
        if (rule.set != set) {
            chosen.push_back(rule);
            continue;
        }
        former.insert(rule.members.begin(), rule.members.end());
        follow(rule, chosen);
    }
    definition.rules = std::move(chosen);
    // A dead member counts for a rule only while the pick is dead too. What two rules share is
    // added once.
    for (const SCALAR_rule_s& rule : definition.rules)
        for (const tag_t member : rule.members)
            if (rule.set == set && (MEASURE_is_live(member) || !MEASURE_is_live(rule.pick.picked)) &&
                present.insert(member).second)
                added.push_back(member);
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
        // A collector's list replaces the definition's own before the rules are applied, and gets
        // the result back below, although the measure itself is const.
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

Rules MEASURE_ask_pick_rules(const SCALAR_so* scalar) {
    Rules rules = scalar->GetDefinition().rules;
    translate(rules, JAUTL_MEASURE_MANAGER_ask_occurrence);
    return rules;
}

// With members {1, 2, 3}, taken off {2} and measured objects {1, 2}, all live, the rule ends with
// members {1, 2} and taken off {3}.
void MEASURE_set_pick_rules(SCALAR_so* scalar, Rules rules) {
    translate(rules, JAUTL_MEASURE_MANAGER_map_possible_occurrence);
    SCALAR_definition_s definition = scalar->GetDefinition();
    for (SCALAR_rule_s& rule : rules) {
        if (definition.objects2.empty()) rule.set = 0;
        const Tags& objects = objects_of(definition, rule.set);
        const std::set<tag_t> measured(objects.begin(), objects.end());
        const auto is_measured = [&](tag_t object) { return measured.contains(object); };
        std::erase_if(rule.taken_off, is_measured);
        // A dead member stays with its rule even when it isn't measured, since its absence doesn't
        // show that the user took it off.
        const auto is_off = [&](tag_t member) { return !is_measured(member) && MEASURE_is_live(member); };
        std::ranges::copy_if(rule.members, back_inserter(rule.taken_off), is_off);
        std::erase_if(rule.members, is_off);
    }
    std::erase_if(rules, [](const SCALAR_rule_s& rule) { return rule.members.empty(); });
    definition.rules = std::move(rules);
    scalar->SetDefinition(std::move(definition));
}
