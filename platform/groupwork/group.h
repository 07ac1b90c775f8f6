// Groups: objects of one part that are kept together under a name. Deleting a member leaves the others in it.
#pragma once
#include <string>
#include <vector>

#include "corebase/om.h"

tag_t GROUP_create(tag_t part, const std::string& name, const std::vector<tag_t>& members);  // "NAME", "NAME_1"
std::vector<tag_t> GROUP_ask_groups_of_part(tag_t part);
tag_t GROUP_find_by_name(tag_t part, const std::string& name);     // the first, or none
void GROUP_add_member_without_refresh(tag_t group, tag_t member);  // of the group's part, or nothing happens
std::vector<tag_t> GROUP_ask_members(tag_t group);
std::vector<tag_t> GROUP_ask_all_owning_groups(tag_t member);  // and the groups that those are in
