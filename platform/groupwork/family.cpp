/*
 * Holds the members of each family in one table for the session and answers from it: a member's
 * name by its index, the template by a member's open part, a member's part by its name. Callers
 * fill the table through the reference that they get for a family.
 */
#include "groupwork/family.h"

#include <algorithm>
#include <map>

#include "corebase/error_texts.h"
#include "modelstore/part_file.h"

static const ERROR_texts texts{{FAM_no_such_member, "The family has no such member"},
                               {FAM_name_in_use, "The name of the part is in use"}};

static std::map<tag_t, std::vector<FAM_member_s>>& families() {
    // Never destroyed, so code that runs while the process ends can still use it.
    static auto& families = *new std::map<tag_t, std::vector<FAM_member_s>>;
    return families;
}
// Asking makes an empty entry for an unknown family, so there is always a list to fill.
std::vector<FAM_member_s>& FAM_members(tag_t family) { return families()[family]; }

tag_t FAM_ask_template_of_member(tag_t part) {
    // Entries aren't removed here when a template goes, so the key must still be a part.
    for (const auto& [family, members] : families())
        for (const FAM_member_s& member : members)
            if (TAG_ask<PART_part>(family) && PART_ask_part_of_filename(member.file) == part) return family;
    return NULL_TAG;
}

int PART_ask_families(tag_t part, std::vector<tag_t>* families) {
    if (!TAG_ask<PART_part>(part)) return PART_not_found;
    families->assign(FAM_members(part).empty() ? 0 : 1, part);
    return 0;
}

int FAM_ask_name_of_member(tag_t family, int index, std::string* name) {
    if (index < 0 || index >= std::ssize(FAM_members(family))) return FAM_no_such_member;
    *name = FAM_members(family)[index].name;
    return 0;
}

int FAM_establish_member(tag_t family, const std::string& name, std::string* file) {
    const auto member = std::ranges::find(FAM_members(family), name, &FAM_member_s::name);
    if (member == FAM_members(family).end()) return FAM_no_such_member;
    *file = member->file;
    // The file name has been handed out by now, even if loading fails.
    const int error = PART_load(*file, nullptr, nullptr);
    return error && PART_is_part_loaded(*file) ? FAM_name_in_use : error;
}
