// The open parts by name, and what a typed name means.
#pragma once
#include <string>
#include <vector>

#include "qdutilsint/menus/menu_select_part.h"

struct MENU_part_list_s {
    std::vector<std::string> names;
    std::vector<tag_t> tags;  // parts, or components
};
bool MENU__lists_components();  // see MENU_set_use_part_occs
MENU_part_list_s MENU__list_parts(MENU_part_filter_t filter, void* filter_data, bool use_part_occs = false);
tag_t MENU__ask_part_of_entry(tag_t part_or_component);
std::vector<std::string> MENU__label_entries(const MENU_part_list_s& list);  // with folders where parts share a name

// Whether the text names a part file that may be used. The outputs may be null.
bool MENU__validate_part_name(const std::string& text, std::string* file, bool report, int* file_type = nullptr);

// The listed parts of that name; where it has a folder, the one in there.
std::vector<tag_t> MENU__find_parts_called(const MENU_part_list_s& list, const std::string& text);

enum { MENU_no_match = -1, MENU_is_displayed_part = -2, MENU_is_unlisted_part = -3 };
struct MENU_match_s {
    tag_t occurrence = NULL_TAG;
    int index = MENU_no_match;  // in the list, or one of the above
};
MENU_match_s MENU__resolve_part_name(const std::string& text, const std::string& file, bool report,
                                     const MENU_part_list_s& list, tag_t preferred_occurrence = NULL_TAG);
