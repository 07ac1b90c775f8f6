// Part families. Another application makes them; for the session, a template is known by its members' names and files.
// A template has one family, which goes by the template's tag.
#pragma once
#include <string>
#include <vector>

#include "corebase/om.h"

constexpr int FAM_no_such_member = 960004;
constexpr int FAM_name_in_use = 641069;  // by another open part, so that the member can't be made anew

struct FAM_member_s {
    std::string name, file;
};
std::vector<FAM_member_s>& FAM_members(tag_t family);

struct KQ_FAM_intent_data_s {  // which member is meant
    tag_t family;
    int member_index;
};
inline void FAM_init_intent_data(KQ_FAM_intent_data_s* intent) { *intent = {NULL_TAG, -1}; }

// These answer 0, or an error code.
[[nodiscard]] int PART_ask_families(tag_t part, std::vector<tag_t>* families);  // none without members
[[nodiscard]] int FAM_ask_name_of_member(tag_t family, int index, std::string* name);
tag_t FAM_ask_template_of_member(tag_t part);  // none for a part that is no member
[[nodiscard]] int FAM_establish_member(tag_t family, const std::string& name, std::string* file);  // opens it
