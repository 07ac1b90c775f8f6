#include "featurecore/fset.h"

#include "corebase/error_texts.h"

static const ERROR_texts texts{{FSET_member_of_other_group, "These members belong to other groups too:"}};

std::vector<FEATURE_RECORD*> FSET_ask_group_members(const FEATURE_RECORD* group) {
    std::vector<FEATURE_RECORD*> members;
    for (const tag_t tag : FREC_facts(group).members)
        if (auto* member = TAG_ask<FEATURE_RECORD>(tag)) members.push_back(member);
    return members;
}

std::vector<FEATURE_RECORD*> FSET_frec_ask_groups_of_member(const FEATURE_RECORD* member) {
    QDS::OM::Set groups;
    for (const auto& [group, facts] : FREC_ask_all_facts())
        if (std::ranges::count(facts.members, member->tag())) groups.insert(group);
    return groups.all<FEATURE_RECORD>();
}

void FSET_GetAllMembersOfFeatureSet(const FEATURE_RECORD* group, QDS::OM::Set* members) {
    for (const FEATURE_RECORD* member : FSET_ask_group_members(group))
        if (members->insert(member->tag()).second) FSET_GetAllMembersOfFeatureSet(member, members);
}

static bool sequential_groups = true;
bool FSET_AllowMakeTimestampedFGSequential() { return sequential_groups; }
void FSET_SetAllowMakeTimestampedFGSequential(bool allow) { sequential_groups = allow; }

static auto& ships = *new std::map<tag_t, QDS::Ship::ModuleRoot>;
QDS::Ship::ModuleRoot& QDS::Part::MakeShipModuleRoot(tag_t part) { return ships[part]; }
QDS::Ship::ModuleRoot* QDS::Part::AskShipModuleRoot(tag_t part) {
    return ships.contains(part) ? &ships[part] : nullptr;
}
