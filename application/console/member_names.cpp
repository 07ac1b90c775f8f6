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

using Members = std::vector<const PART_member*>;

// In the order of lists.
static Members join(const auto&... kinds) {
    Members members;
    (members.insert(members.end(), kinds.begin(), kinds.end()), ...);
    return members;
}
static Members ask_members(tag_t part) {
    return join(FREC_ask_features_of_part(part), EXP_ask_sorted_exps(part), RM_ask_entities_of_part(part));
}
static Members ask_members(const std::set<tag_t>& among) {
    std::vector<FEATURE_RECORD*> features;
    std::vector<EXP_generic*> expressions;
    std::vector<RM_entity*> entities;
    for (const tag_t tag : among) {
        if (auto* feature = OM_cast_tag<FEATURE_RECORD>(tag)) features.push_back(feature);
        if (auto* expression = OM_cast_tag<EXP_generic>(tag)) expressions.push_back(expression);
        if (auto* entity = OM_cast_tag<RM_entity>(tag); entity && entity->IsListed()) entities.push_back(entity);
    }
    std::ranges::sort(features, FREC_earlier());
    EXP_sort(expressions, EXP_by_name);
    return join(features, expressions, entities);
}

static void add(UI_names<tag_t>& names, const PART_member& member) {
    const bool is_second = RM_is_entity(member.tag());  // a datum is named as its feature, which is meant
    names.add(member.GetUserObjectName(), member.tag(), is_second);
}
void name_members(UI_names<tag_t>& names) {
    for (const PART_member* member : ask_members(CONTEXT_ask_work_part())) add(names, *member);
}

// ---- On demand ----
namespace {
// Who bears a name, in small letters, or did so once: undo brings names back without a word. So whoever finds a member
// here asks it.
struct Bearers {
    std::unordered_map<std::string, std::set<tag_t>> by_name;  // empty until somebody looks
    std::size_t longest = 0;
    void note(const PART_member& member) {
        const std::string name = UI_fold(member.GetUserObjectName());
        longest = std::max(longest, name.size());
        by_name[name].insert(member.tag());
    }
};
}  // namespace
static auto& known = *new PART_table<Bearers>;

static const Bearers& ask_bearers(tag_t part) {
    Bearers& bearers = known[part];
    if (bearers.by_name.empty())
        for (const PART_member* member : ask_members(part)) bearers.note(*member);
    return bearers;
}

// Faces go by the names of features, and pieces by that of the face that was divided. So after a change of such a name
// all are asked again.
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

void name_members_on_demand(UI_names<tag_t>& names) {
    const tag_t part = CONTEXT_ask_work_part();
    UPDATE_for_each_waiting(note);
    names.add_on_demand(ask_bearers(part).longest, [&names, part](const std::string& name) {
        const Bearers& bearers = ask_bearers(part);
        const auto found = bearers.by_name.find(name);
        if (found == bearers.by_name.end()) return;
        for (const PART_member* member : ask_members(found->second))
            if (UI_fold(member->GetUserObjectName()) == name) add(names, *member);
    });
}
