/*
 * Carries out the automation calls on groups of expressions by turning tags into ExpGroup objects
 * and passing the work to the part's group collection. Results go out through pointer arguments,
 * while the return value is 0 or an error code. Setting the active group and exporting first check
 * that a group belongs to the given part.
 */
#include "scriptrec/expression_group.h"

#include <set>

#include "modelstore/exp_file.h"
#include "modelstore/exp_queries.h"
#include "undoledger/undo.h"

namespace OrvaneOpen {

using QDS::ExpJq::ExpGroup, QDS::ExpJq::ExpGroupCollection, QDS::ExpJq::ExpGroupTagToPtr;
using Tags = std::vector<tag_t>;

static int hand_out(const std::vector<ExpGroup*>& groups, Tags* tags) {
    tags->clear();
    for (const ExpGroup* group : groups) tags->push_back(group->tag());
    return 0;
}

// A group of another part comes back as null, just like a tag that is no group, so callers need
// one test for both.
static ExpGroup* group_of(tag_t part, tag_t group) {
    return PART_ask_part_of_object(group) == part ? ExpGroupTagToPtr(group) : nullptr;
}

const ExpressionGroupClass ExpressionGroup{
    {"OrvaneOpen.ExpressionGroup.MoveInto",
     [](tag_t group, tag_t parent) {
         // A null parent means the top level, so a tag that is given but names no group is refused
         // here. Passed on as null, it would move the group to the top level instead.
         if (parent && !ExpGroupTagToPtr(parent)) return EXP_refuse(EXP_group_not_found);
         return EXP__MoveGroupToGroup(ExpGroupTagToPtr(group), ExpGroupTagToPtr(parent));
     }},
    {"OrvaneOpen.ExpressionGroup.GetChildren",
     [](tag_t group, Tags* children) {
         const ExpGroup* found = ExpGroupTagToPtr(group);
         return found ? hand_out(found->GetChildren(), children) : EXP_refuse(EXP_group_not_found);
     }},
};

static int create(tag_t part, const std::string& name, tag_t* made) {
    ExpGroup* group = nullptr;
    const int error = ExpGroupCollection(part).Create(name, &group);
    *made = OM_ask_object_tag(group);
    return error;
}

static int delete_groups(tag_t part, const Tags& groups) {
    // Each early return below leaves before keep(), so a failure at the third group also brings
    // back the first two.
    UNDO_change change("", UNDO_hidden);
    for (const tag_t group : groups)
        if (const int error = ExpGroupCollection(part).Delete(ExpGroupTagToPtr(group))) return error;
    change.keep();
    return 0;
}

static int set_active(tag_t part, tag_t group) {
    if (!group_of(part, group)) return EXP_refuse(EXP_group_not_found, part);
    EXP__SetActiveGroup(part, group_of(part, group));
    return 0;
}

static int export_to_file(tag_t part, const Tags& groups, const std::string& file, int order) {
    std::vector<const ExpGroup*> waiting;
    for (const tag_t group : groups) waiting.push_back(group_of(part, group));
    std::vector<QDS::EXP_generic*> expressions;
    std::set<const QDS::EXP_generic*> seen;
    // The list grows while it is walked, hence the index: push-backs would invalidate an iterator.
    // Given A and B, with C inside A, the order is A, B, C.
    for (std::size_t i = 0; i < waiting.size(); ++i) {
        if (!waiting[i]) return EXP_refuse(EXP_group_not_found, part);
        std::vector<QDS::EXP_generic*> own = waiting[i]->GetExpressions();
        // Sorting is done group by group, so the order holds within a group and not across the
        // whole file.
        EXP_sort(own, static_cast<EXP_sort_t>(order));
        // An expression met again, as when a group is given together with its parent, keeps its
        // first place and is written once.
        for (QDS::EXP_generic* expression : own)
            if (seen.insert(expression).second) expressions.push_back(expression);
        std::ranges::copy(waiting[i]->GetChildren(), back_inserter(waiting));
    }
    // Reached only when every group was found, so a refusal writes no file. The minus sign tells
    // file errors from the refusals above.
    return -EXP_write_file(file, part, expressions);
}

const ExpressionGroupCollectionClass ExpressionGroupCollection{
    {"OrvaneOpen.ExpressionGroupCollection.CheckName",
     [](tag_t, const std::string& name, bool* valid) {
         *valid = EXP__IsValidExpGroupName(name);
         return 0;
     }},
    {"OrvaneOpen.ExpressionGroupCollection.Create", create},
    {"OrvaneOpen.ExpressionGroupCollection.Delete", delete_groups},
    {"OrvaneOpen.ExpressionGroupCollection.GetActive",
     [](tag_t part, tag_t* group) {
         *group = OM_ask_object_tag(EXP__GetActiveGroup(part));
         return *group ? 0 : EXP_refuse(EXP_no_part);
     }},
    {"OrvaneOpen.ExpressionGroupCollection.SetActive", set_active},
    {"OrvaneOpen.ExpressionGroupCollection.MakeAllVisible",
     [](tag_t part) {
         for (ExpGroup* group : ExpGroupCollection(part).GetGroups()) group->SetVisible(true);
         return 0;
     }},
    {"OrvaneOpen.ExpressionGroupCollection.GetTopLevelGroups",
     [](tag_t part, Tags* groups) { return hand_out(ExpGroupCollection(part).GetTopLevelGroups(), groups); }},
    {"OrvaneOpen.ExpressionGroupCollection.ExportToFile", export_to_file},
};

}  // namespace OrvaneOpen
