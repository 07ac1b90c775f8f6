#include "application/console/member_names.h"

#include <algorithm>
#include <set>

#include "corebase/om_cast.h"
#include "featurecore/frec.h"
#include "modelstore/exp_queries.h"
#include "modelstore/part_table.h"
#include "modelstore/solid.h"
#include "modelstore/update.h"
#include "modelstore/update_undone.h"

using QDS::EXP_generic;
using QDS::RM_entity;

namespace {
struct Members {
    std::vector<FEATURE_RECORD*> features;
    std::vector<EXP_generic*> expressions;
    std::vector<RM_entity*> entities;
};

// Who bears a name, in small letters, or did so once: undo brings names back without a word. So whoever finds a member
// here asks it. Empty where nobody has looked yet.
struct Bearers {
    std::unordered_map<std::string, std::set<tag_t>> by_name;
    std::size_t longest = 0;
    void note(const PART_member& member) {
        const std::string name = UI_fold(member.GetUserObjectName());
        longest = std::max(longest, name.size());
        by_name[name].insert(member.tag());
    }
};
}  // namespace
static auto& known = *new PART_table<Bearers>;

// As they are listed.
static Members ask_members(tag_t part) {
    return {FREC_ask_features_of_part(part), EXP_ask_sorted_exps(part), RM_ask_entities_of_part(part)};
}
static Members ask_members(const std::vector<tag_t>& among) {
    Members members;
    for (const tag_t tag : among) {
        if (auto* feature = OM_cast_tag<FEATURE_RECORD>(tag)) members.features.push_back(feature);
        if (auto* expression = OM_cast_tag<EXP_generic>(tag)) members.expressions.push_back(expression);
        if (auto* entity = OM_cast_tag<RM_entity>(tag); entity && entity->IsListed())
            members.entities.push_back(entity);
    }
    std::ranges::sort(members.features, FREC_earlier());
    EXP_sort(members.expressions, EXP_by_name);
    return members;
}

static void for_each(const Members& members, const std::function<void(const PART_member&, int rank)>& call) {
    for (const FEATURE_RECORD* feature : members.features) call(*feature, 0);
    for (const EXP_generic* expression : members.expressions) call(*expression, 0);
    for (const RM_entity* entity : members.entities)
        call(*entity, 1);  // a datum is named as its feature, which is meant
}

void name_members(UI_names<tag_t>& names) {
    for_each(ask_members(CONTEXT_ask_work_part()),
             [&](const PART_member& member, int rank) { names.add(member.GetUserObjectName(), member.tag(), rank); });
}

// ---- On demand ----
// Faces go by the names of features, and pieces by that of the face that was divided: after such a change, all are
// asked again.
static void note(tag_t tag, QDS::OM::ChangedFlags changes) {
    const auto* member = OM_cast_tag<PART_member>(tag);
    const tag_t part = member ? OM_ask_object_tag(member->GetPart()) : NULL_TAG;
    if (!known.find(part) || known[part].by_name.empty()) return;
    if (changes.HasAnyOfTheseFlags(QDS::OM::ChangedFlags(UPDATE_name_change)))
        known[part] = {};
    else
        known[part].note(*member);
}
static void* note_changes(int, void*, void*) {
    for (const tag_t tag : UPDATE_ask_logged_objects()) note(tag, UPDATE_ask_changed_flags(tag));
    return nullptr;
}
[[maybe_unused]] static const auto* notes_changes = UPDATE_add_end_cb(note_changes, nullptr);

static Bearers& ask_bearers(tag_t part) {
    Bearers& bearers = known[part];
    if (bearers.by_name.empty())
        for_each(ask_members(part), [&](const PART_member& member, int) { bearers.note(member); });
    return bearers;
}

void name_members_on_demand(UI_names<tag_t>& names) {
    const tag_t part = CONTEXT_ask_work_part();
    UPDATE_for_each_waiting(note);
    names.add_on_demand(ask_bearers(part).longest, [&names, part](const std::string& wanted) {
        const std::set<tag_t>& those = ask_bearers(part).by_name[wanted];
        for_each(ask_members({those.begin(), those.end()}), [&](const PART_member& member, int rank) {
            const std::string name = member.GetUserObjectName();
            if (UI_fold(name) == wanted) names.add(name, member.tag(), rank);
        });
    });
}
