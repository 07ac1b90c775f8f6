/*
 * Makes groups within a part, finds them by name or owner and lists their members. A group holds
 * links to its members, while the way back, from a part to its groups or from a member to its
 * owners, is found through the referrers of those links. No separate list has to be kept in step.
 */
#include "groupwork/group.h"

#include <algorithm>
#include <set>

#include "corebase/om_referrers.h"
#include "modelstore/displayable.h"

using namespace QDS;

namespace {

class Group final : public RM_object {
public:
    std::string GetUserObjectName() const override { return name; }
    RM_kind_s GetEntityKind() const override { return {RM_group}; }
    using RM_object::SetPart;

    OM::String name{1, "name"};
    OM::LinkSet<PART_member> members{2, "members"};
};
const OM::Class<Group, RM_object> group_class{"QDS::GROUP_group", "QDS::GROUP", 1};

}  // namespace

tag_t GROUP_create(tag_t part, const std::string& stem, const std::vector<tag_t>& members) {
    std::set<std::string> taken;
    for (const tag_t other : GROUP_ask_groups_of_part(part)) taken.insert(OM_ask_user_name(other));
    std::string name = stem;
    // With "A" and "A_1" taken, "A" is tried first, then "A_1", and "A_2" is used.
    for (int suffix = 0; taken.contains(name);) name = stem + "_" + std::to_string(++suffix);

    auto* group = OM_create_object<Group>();
    // Must come before the members: adding one compares its part with the group's.
    group->SetPart(TAG_ask<PART_part>(part));
    group->name = name;
    for (const tag_t member : members) GROUP_add_member_without_refresh(group->tag(), member);
    return group->tag();
}

void GROUP_add_member_without_refresh(tag_t tag, tag_t member) {
    auto* group = TAG_ask<Group>(tag);
    // A member of another part is left out without an error.
    if (group && PART_ask_part_of_object(member) == group->GetPart()->tag())
        group->members.add(TAG_ask<PART_member>(member));
}

tag_t GROUP_find_by_name(tag_t part, const std::string& name) {
    for (const tag_t group : GROUP_ask_groups_of_part(part))
        if (OM_ask_user_name(group) == name) return group;
    return NULL_TAG;
}

std::vector<tag_t> GROUP_ask_groups_of_part(tag_t part) {
    std::vector<tag_t> groups;
    OM_for_each_referrer<Group>(TAG_ask_pointer_of_tag(part), "part",
                                [&](const Group* group) { groups.push_back(group->tag()); });
    // Sorted by tag, which settles what the first group of a name is.
    std::ranges::sort(groups);
    return groups;
}

std::vector<tag_t> GROUP_ask_members(tag_t tag) {
    std::vector<tag_t> members;
    if (const auto* group = TAG_ask<Group>(tag))
        for (const PART_member* member : group->members.all()) members.push_back(member->tag());
    return members;
}

std::vector<tag_t> GROUP_ask_all_owning_groups(tag_t member) {
    std::set<tag_t> groups;
    // Climbs from the member to its groups and from these to theirs. Only a group that is new to
    // the set is followed further, so groups that contain each other don't keep this going for
    // ever.
    for (std::vector waiting{member}; !waiting.empty();) {
        const std::vector<Group*> owners = OM_ask_referrers<Group>(TAG_ask_pointer_of_tag(waiting.back()), "members");
        waiting.pop_back();
        for (const Group* owner : owners)
            if (groups.insert(owner->tag()).second) waiting.push_back(owner->tag());
    }
    return {groups.begin(), groups.end()};
}
