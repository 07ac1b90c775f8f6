#include "application/console/member_names.h"

#include <algorithm>
#include <set>

#include "corebase/om_cast.h"
#include "featurecore/frec.h"
#include "modelstore/exp_queries.h"
#include "modelstore/solid.h"
#include "modelstore/update.h"
#include "undoledger/undo.h"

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
struct Known {
    tag_t part = NULL_TAG;                                     // none until somebody looks for a name
    std::unordered_map<std::string, std::set<tag_t>> bearers;  // of each name in small letters, now or once
    std::size_t longest = 0;
    std::set<std::uint64_t> revisions;  // of the part, whose names are all here
};
}  // namespace
static auto& known = *new Known;

static std::uint64_t ask_revision() { return TAG_ask<PART_part>(known.part)->GetRevision(); }
static void note(const PART_member& member) {
    const std::string name = UI_fold(member.GetUserObjectName());
    known.longest = std::max(known.longest, name.size());
    known.bearers[name].insert(member.tag());
}

// Faces go by the names of features, and pieces by that of the face that was divided. So once somebody has renamed one,
// all are asked again.
static void* note_changes(int, void*, void*) {
    if (!TAG_ask_pointer_of_tag(known.part)) return nullptr;
    for (const tag_t tag : UPDATE_ask_logged_objects()) {
        const auto* member = OM_cast_tag<PART_member>(tag);
        if (!member || OM_ask_object_tag(member->GetPart()) != known.part) continue;
        if (UPDATE_ask_changed_flags(tag).HasAnyOfTheseFlags(QDS::OM::ChangedFlags(UPDATE_name_change))) {
            known = {};
            return nullptr;
        }
        note(*member);
    }
    known.revisions.insert(ask_revision());
    return nullptr;
}
static int follow_undo(int, void*) {
    if (TAG_ask_pointer_of_tag(known.part) && !known.revisions.contains(ask_revision())) known = {};
    return 0;
}
[[maybe_unused]] static const bool follows = [] {
    UPDATE_add_end_cb(note_changes, nullptr);
    int id = 0;
    UNDO_QD_register_misc_cb(UNDO_after_undo, UNDO_any_mark, UNDO_any_visibility, follow_undo, nullptr, &id);
    return true;
}();

static void need_all(tag_t part) {
    if (known.part == part && known.revisions.contains(ask_revision())) return;
    known = {.part = part};
    for (const PART_member* member : ask_members(part)) note(*member);
    known.revisions.insert(ask_revision());
}

void name_members_on_demand(UI_names<tag_t>& names) {
    const tag_t part = CONTEXT_ask_work_part();
    if (!part) return;
    need_all(part);
    names.add_on_demand(known.longest, [&names, part](const std::string& name) {
        need_all(part);
        const auto found = known.bearers.find(name);
        if (found == known.bearers.end()) return;
        for (const PART_member* member : ask_members(found->second))
            if (UI_fold(member->GetUserObjectName()) == name) add(names, *member);
    });
}
