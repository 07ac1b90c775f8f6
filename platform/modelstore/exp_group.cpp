/*
 * Keeps the expressions of a part in a tree of named groups. The tree is stored only as a link
 * from each group to its parent, and siblings are ordered by a rank. A settings object for each
 * part lists the groups, the active one and the highest rank given out, while the default group
 * has no member list and stands for whatever no other group holds. Lookups by name go through an
 * index that may be out of date, so its hits are checked against the groups themselves. Functions
 * that can fail return a code, with 0 for success.
 */
#include "modelstore/exp_group.h"

#include <algorithm>
#include <limits>
#include <map>
#include <unordered_map>

#include "corebase/text.h"
#include "modelstore/exp_editor.h"

namespace QDS::ExpJq {

namespace {

// The one member of its class that a part may have. Undo brings objects back, so whoever looks one up checks.
template <class T> class OnePerPart {
public:
    // The part is the key, so the member must have been put into its part before this call.
    static void add(const T* member) { tags().emplace(EXP_part_of(member), member->tag()); }
    // Entries are not removed when a member goes, so several may stand under one part. The first
    // whose tag still leads to a T counts.
    static T* find(const PART_part* part) {
        for (auto [entry, end] = tags().equal_range(OM_ask_object_tag(part)); entry != end; ++entry)
            if (T* member = TAG_ask<T>(entry->second)) return member;
        return nullptr;
    }

private:
    static auto& tags() {
        // Allocated and not freed, so the map can still be used while other statics are destroyed
        // at exit.
        static auto& tags = *new std::multimap<tag_t, tag_t>;
        return tags;
    }
};

// What a part says about its groups. It has none of these until that is anything.
struct GroupSettings final : PART_member {
    // Makes the settings if the part has none, so code that only reads should call find instead. A
    // new object is registered by calling loaded() by hand, after SetPart, because the part is its
    // key.
    static GroupSettings& Edit(PART_part* part) {
        if (GroupSettings* found = OnePerPart<GroupSettings>::find(part)) return *found;
        auto* settings = OM_create_object<GroupSettings>();
        settings->SetPart(part);
        settings->loaded();
        return *settings;
    }
    void loaded() override {
        // Refusing the upper half of the range leaves TakeNextRank over a billion steps before the
        // int could overflow.
        if (last_rank < 0 || last_rank > std::numeric_limits<int>::max() / 2)
            OM::Archive::refuse("the groups of expressions have no order");
        OnePerPart<GroupSettings>::add(this);
    }

    OM::LinkSet<ExpGroup> groups{1, "groups"};  // but the default group
    OM::Ref<ExpGroup> active{2, "active"};      // null for the default group
    OM::String default_name{3, "default_name"};
    OM::Value<int> last_rank{4, "last_rank"};  // no group has a higher one
};

// Made when it is first asked for, which is no change. So it keeps nothing of its own.
struct DefaultGroup final : ExpGroup {
    static DefaultGroup* Of(PART_part* part) {
        if (DefaultGroup* found = OnePerPart<DefaultGroup>::find(part)) return found;
        auto* group = OM_create_object<DefaultGroup>();
        group->SetPart(part);
        OnePerPart<DefaultGroup>::add(group);
        OM::made_on_demand(*group);
        return group;
    }
    // The name is kept in the settings of the part, so that renaming the default group doesn't
    // touch this object.
    std::string GetExpGroupName() const override { return EXP__GetDefaultGroupName(EXP_part_of(this)); }
    bool IsDefault() const override { return true; }
    bool outlives_undo() override { return GetPart(); }
    void loaded() override {
        if (GetParent()) OM::Archive::refuse("the default group of expressions is inside another");
        OnePerPart<DefaultGroup>::add(this);
    }
};

const OM::Class<ExpGroup, PART_member> group_class{"QDS::ExpJq::ExpGroup", "QDS::EXP", 2};
const OM::Class<DefaultGroup, ExpGroup> default_class{"QDS::ExpJq::DefaultGroup", "QDS::EXP", 3,
                                                      OM::ordinary | OM::on_demand};
const OM::Class<GroupSettings, PART_member> settings_class{"QDS::ExpJq::GroupSettings", "QDS::EXP", 4};

ExpGroupCollection collection_of(const PART_member* member) { return ExpGroupCollection(EXP_part_of(member)); }

// Maps a part and a lower-case name to tags. Nothing here takes an entry out, so a renamed group
// also stays under its former name.
auto& named = *new EXP_name_index;
std::string folded(const std::string& name) { return UString(name).to_lower().to_locale(); }
void note_name(const ExpGroup* group) { named.add(EXP_part_of(group), folded(group->GetExpGroupName()), group->tag()); }

// Names must differ by more than case within a part. Passing the group itself as own lets it go
// from "legs" to "Legs": Find returns that same group, which is no clash.
int check_name(tag_t part, const std::string& name, const ExpGroup* own) {
    if (!EXP__IsValidExpGroupName(name)) return EXP_refuse(EXP_bad_group_name, part);
    const ExpGroup* found = ExpGroupCollection(part).Find(name);
    return found && found != own ? EXP_refuse(EXP_group_exists, part) : 0;
}

}  // namespace

// ---- One group ----
std::vector<ExpGroup*> ExpGroup::GetChildren() const {
    return ExpGroupCollection::InOrder(OM_ask_referrers<ExpGroup>(this, "parent"));
}

// The default group has to work its list out by going through all expressions of the part and
// dropping those that another group holds.
std::vector<EXP_generic*> ExpGroup::GetExpressions() const {
    if (!IsDefault()) return m_members.all();
    std::vector<EXP_generic*> expressions = EXP_ask_sorted_exps(EXP_part_of(this), EXP_oldest_first);
    std::erase_if(expressions, [this](const EXP_generic* expression) { return !Holds(expression); });
    return expressions;
}

bool ExpGroup::Holds(const EXP_generic* expression) const {
    if (!expression || expression->GetPart() != GetPart()) return false;
    return IsDefault() ? OM_ask_referrers<ExpGroup>(expression, "members").empty() : m_members.has(expression);
}

// Leaves the other groups of the expression alone, so it may be in several. For the default group
// there is nothing to store, and the call does nothing.
void ExpGroup::AddExpression(EXP_generic* expression) {
    if (!IsDefault() && expression->GetPart() == GetPart()) m_members.add(expression);
}

int ExpGroup::Rename(const std::string& name) {
    if (IsDefault()) return EXP_refuse(EXP_cannot_rename_default_group, EXP_part_of(this));
    if (const int error = check_name(EXP_part_of(this), name, this)) return error;
    m_name = name;
    // The index needs the new name, and must be told after m_name is set because it reads the name
    // from the group.
    note_name(this);
    return 0;
}

// A null parent means the top level. The checks come before any change, so a refused move leaves
// both rank and parent as they were.
int ExpGroup::MoveInto(ExpGroup* parent) {
    const tag_t part = EXP_part_of(this);
    if (parent == GetParent()) return 0;
    if (IsDefault()) return EXP_refuse(EXP_cannot_remove_default_group, part);
    if (parent && parent->GetPart() != GetPart()) return EXP_refuse(EXP_group_not_found, part);
    // The walk starts at the parent itself, so this also refuses moving a group into itself. A
    // cycle would make the loops that climb the parents run forever.
    if (EXP__IsExpGroupAncestor(this, parent)) return EXP_refuse(EXP_group_in_itself, part);
    // The old rank only had meaning among the old siblings. A fresh one is higher than all given
    // out so far, which puts the group last in its new place.
    m_rank = collection_of(this).TakeNextRank();
    m_parent = parent;
    return 0;
}

void ExpGroup::SetVisible(bool visible) {
    if (!IsDefault() && visible != m_visible) m_visible = visible;
}

void ExpGroup::SetChildOrder(const std::vector<ExpGroup*>& children) {
    ExpGroupCollection::SetOrder(GetChildren(), children);
}

void ExpGroup::loaded() {
    constexpr int deepest = 1000;
    int depth = 0;
    // The limit makes the walk end even if the stored parents form a ring. A chain of 1000 groups,
    // this one included, still passes.
    for (const ExpGroup* group = this; group; group = group->m_parent)
        if (++depth > deepest) OM::Archive::refuse("a group of expressions is inside itself");
    note_name(this);
}

// ---- The groups of a part ----
std::vector<ExpGroup*> ExpGroupCollection::InOrder(std::vector<ExpGroup*> groups) {
    std::ranges::stable_sort(groups, {}, [](const ExpGroup* group) { return group->m_rank.get(); });
    return groups;
}

// Gives the siblings new ranks in the wanted order. Groups in wanted that are not siblings have no
// effect beyond taking up a place.
void ExpGroupCollection::SetOrder(std::vector<ExpGroup*> siblings, const std::vector<ExpGroup*>& wanted) {
    std::unordered_map<const ExpGroup*, std::size_t> places;
    // A group named twice keeps its first place, as emplace doesn't overwrite.
    for (const ExpGroup* group : wanted) places.emplace(group, places.size());
    // Groups that wanted leaves out share the place after the last, and the stable sort keeps
    // their present order. With siblings A, B, C and only C wanted, the result is C, A, B.
    const auto place_of = [&](ExpGroup* group) { return places.contains(group) ? places.at(group) : places.size(); };
    std::ranges::stable_sort(siblings, {}, place_of);
    const auto fixed = std::ranges::find_if(siblings, &ExpGroup::IsDefault);
    // Counting starts so that the default group gets rank 0, and groups before it get negative
    // ranks. For A, default, B the start is 0 - 1 = -1, which gives -1, 0, 1. Siblings without the
    // default group count from 1.
    int rank = fixed == siblings.end() ? 1 : static_cast<int>(siblings.begin() - fixed);
    for (ExpGroup* group : siblings) {
        // Written only where it differs, so groups that keep their rank are not changed.
        if (group->m_rank != rank) group->m_rank = rank;
        ++rank;
    }
}

int ExpGroupCollection::TakeNextRank() {
    GroupSettings& settings = GroupSettings::Edit(m_part);
    settings.last_rank = settings.last_rank + 1;
    return settings.last_rank;
}

std::vector<ExpGroup*> ExpGroupCollection::GetGroups() const {
    if (!m_part) return {};
    const GroupSettings* settings = OnePerPart<GroupSettings>::find(m_part);
    std::vector<ExpGroup*> groups = settings ? settings->groups.all() : std::vector<ExpGroup*>();
    // The default group isn't in the stored set. Put in front, it also comes first among equal
    // ranks, because InOrder sorts stably.
    groups.insert(groups.begin(), GetDefault());
    // Ranks are comparable only among siblings, so in this list groups from different parents may
    // be mixed.
    return InOrder(groups);
}

std::vector<ExpGroup*> ExpGroupCollection::GetTopLevelGroups() const {
    std::vector<ExpGroup*> groups = GetGroups();
    std::erase_if(groups, std::mem_fn(&ExpGroup::GetParent));
    return groups;
}

ExpGroup* ExpGroupCollection::Find(const std::string& name) const {
    if (STR_compare_i(GetDefaultName(), name) == 0) return GetDefault();
    // The index only proposes candidates. A group renamed from "Legs" to "Feet" is still listed
    // under "legs", and the second comparison drops it; a deleted one fails at TAG_ask.
    for (const tag_t tag : named.find(OM_ask_object_tag(m_part), folded(name)))
        if (auto* group = TAG_ask<ExpGroup>(tag); group && STR_compare_i(group->GetExpGroupName(), name) == 0)
            return group;
    return nullptr;
}

std::vector<ExpGroup*> ExpGroupCollection::GetGroupsOf(const EXP_generic* expression) const {
    if (!m_part || !expression || expression->GetPart() != m_part) return {};
    const std::vector<ExpGroup*> groups = OM_ask_referrers<ExpGroup>(expression, "members");
    // An expression of this part thus gets at least one group, which EXP__GetGroupOfExp relies on
    // when it takes the front.
    return groups.empty() ? std::vector{GetDefault()} : groups;
}

ExpGroup* ExpGroupCollection::GetDefault() const { return m_part ? DefaultGroup::Of(m_part) : nullptr; }

std::string ExpGroupCollection::GetDefaultName() const {
    const GroupSettings* settings = OnePerPart<GroupSettings>::find(m_part);
    // An empty stored name counts as none.
    return settings && !settings->default_name->empty() ? settings->default_name.get() : nat110("Default Group");
}

ExpGroup* ExpGroupCollection::GetActive() const {
    const GroupSettings* settings = OnePerPart<GroupSettings>::find(m_part);
    return settings && settings->active ? settings->active.get() : GetDefault();
}

int ExpGroupCollection::Create(const std::string& name, ExpGroup** made) {
    *made = nullptr;
    if (!m_part) return EXP_refuse(EXP_no_part);
    // Checked before a rank is taken or a group made, so a bad or taken name leaves no half-made
    // group, and made stays null.
    if (const int error = check_name(m_part->tag(), name, nullptr)) return error;
    const int rank = TakeNextRank();
    ExpGroup* group = *made = OM_create_object<ExpGroup>();
    group->SetPart(m_part);
    group->m_name = name;
    group->m_rank = rank;
    // Part and name must both be set by now, since the index entry is built from them.
    note_name(group);
    GroupSettings::Edit(m_part).groups.add(group);
    return 0;
}

// Deletes the group but not its contents: its subgroups and expressions go up one level. This must
// happen before OM_delete_object, as both are found through the group.
int ExpGroupCollection::Delete(ExpGroup* group) {
    if (!group || group->GetPart() != m_part) return EXP_refuse(EXP_group_not_found, OM_ask_object_tag(m_part));
    if (group->IsDefault()) return EXP_refuse(EXP_cannot_remove_default_group, m_part->tag());
    ExpGroup* parent = group->GetParent();
    // The children come in order and each takes the next rank, so they keep their order and follow
    // the groups already there.
    for (ExpGroup* child : group->GetChildren())
        if (const int error = child->MoveInto(parent)) return error;
    // Without a parent nothing needs moving, because expressions that are in no other group count
    // as the default group's.
    if (parent)
        for (EXP_generic* expression : group->GetExpressions()) parent->AddExpression(expression);
    OM_delete_object(group);
    return 0;
}

void ExpGroupCollection::SetActive(ExpGroup* group) {
    if (!group || group->GetPart() != m_part || group == GetActive()) return;
    // The default group is stored as null, which GetActive turns back into it.
    GroupSettings::Edit(m_part).active = group->IsDefault() ? nullptr : group;
}

void ExpGroupCollection::SetDefaultName(const std::string& name) {
    // Comparing with the name in effect avoids making settings just to store the standard name.
    if (m_part && name != GetDefaultName()) GroupSettings::Edit(m_part).default_name = name;
}

void ExpGroupCollection::SetTopLevelOrder(const std::vector<ExpGroup*>& groups) {
    // The default group is always at the top level, so this is the call in which SetOrder counts
    // around it.
    SetOrder(GetTopLevelGroups(), groups);
}

// Reads the settings directly, since GetActive could create the default group, and adding to that
// does nothing anyway.
void ExpGroupCollection::JoinActive(EXP_generic* expression) {
    if (const GroupSettings* settings = OnePerPart<GroupSettings>::find(m_part); settings && settings->active)
        settings->active->AddExpression(expression);
}

}  // namespace QDS::ExpJq

using QDS::ExpJq::ExpGroup;
using QDS::ExpJq::ExpGroupCollection;

// A "//" would be taken for the start of the comment in an "@group" line of the expressions file,
// and a control character such as a line feed would break the line.
bool EXP__IsValidExpGroupName(const std::string& name) {
    // The unsigned type matters: where char is signed, bytes above 127 are negative and letters
    // outside ASCII would pass for control characters.
    const auto is_control = [](unsigned char letter) { return letter < ' '; };
    return !name.empty() && name.front() != ' ' && name.back() != ' ' && name.find("//") == std::string::npos &&
           std::ranges::none_of(name, is_control);
}

ExpGroup* EXP__GetDefaultGroup(tag_t part) { return ExpGroupCollection(part).GetDefault(); }
std::string EXP__GetDefaultGroupName(tag_t part) { return ExpGroupCollection(part).GetDefaultName(); }
ExpGroup* EXP__GetActiveGroup(tag_t part) { return ExpGroupCollection(part).GetActive(); }
void EXP__SetActiveGroup(tag_t part, ExpGroup* group) { ExpGroupCollection(part).SetActive(group); }

ExpGroup* EXP__GetGroupOfExp(const QDS::EXP_generic* expression) {
    if (!expression || !expression->GetPart()) return nullptr;
    // Of several groups only the first is given.
    return ExpGroupCollection(EXP_part_of(expression)).GetGroupsOf(expression).front();
}

// The nearest comes first, and a group at the top level has none.
std::vector<ExpGroup*> EXP__GetExpGroupAncestors(const ExpGroup* group) {
    std::vector<ExpGroup*> ancestors;
    for (ExpGroup* above = group ? group->GetParent() : nullptr; above; above = above->GetParent())
        ancestors.push_back(above);
    return ancestors;
}

// A group counts as its own ancestor here, unlike in EXP__GetExpGroupAncestors. If either argument
// is null the answer is false.
bool EXP__IsExpGroupAncestor(const ExpGroup* ancestor, const ExpGroup* group) {
    while (group && group != ancestor) group = group->GetParent();
    return group;
}

int EXP__MoveGroupToGroup(ExpGroup* group, ExpGroup* parent) {
    return group ? group->MoveInto(parent) : EXP_refuse(EXP_group_not_found);
}
