// What a class of entries offers of its data in the Edit Entry dialog: a small tree of named values. The class fills
// the table in its `edit_data`, and in `apply_edit_data` finds the values by their names:
//     bool edit_data(void* table, XERCES_DOM_node* data, const char*) {
//         PAL_edited_item_s* depth = PAL_create_edited_item("depth", "Depth", PAL_EIT_REAL);
//         depth->real = ask_depth(data);
//         return PAL_insert_edited_item(static_cast<PAL_edited_table_s*>(table), depth, -1) >= 0;
//     }
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "qdutilsint/export.h"

enum PAL_edited_item_type_t {  // and where the value is
    PAL_EIT_SUB_TABLE = 0,     // none; the item may have a table of its own
    PAL_EIT_STRING = 1,        // text
    PAL_EIT_INTEGER = 2,       // integer
    PAL_EIT_REAL = 3,          // real
    PAL_EIT_FILE_STRING = 4,   // text
    PAL_EIT_TOGGLE = 5,        // integer: 0 or 1
    PAL_EIT_OPTION_MENU = 6,   // integer: the number of the option
    PAL_EIT_COMBO_BOX = 7,     // text
    PAL_EIT_COLOR = 8          // none
};

struct PAL_edited_table_s;
struct PAL_edited_item_s {
    std::string name, label;  // the user sees the label; without one, the name
    PAL_edited_item_type_t type = PAL_EIT_SUB_TABLE;
    std::string text{};
    int integer = 0;
    double real = 0;
    std::vector<std::string> options{}, bitmaps{};  // of an option menu or a combo box; no bitmaps: none
    std::string browse_title{}, browse_prompt{};    // of a file string
    std::vector<std::string> browse_patterns{};     // "*.prt"; none: all files
    std::unique_ptr<PAL_edited_table_s> sub_table{};
};
struct PAL_edited_table_s {
    std::vector<std::unique_ptr<PAL_edited_item_s>> item_list;
};

QDUTILSINT_EXPORT PAL_edited_table_s* PAL_create_empty_edited_table();  // the caller deletes it
QDUTILSINT_EXPORT PAL_edited_item_s* PAL_create_edited_item(const char* name, const char* label,
                                                            PAL_edited_item_type_t type);
// The table takes the item over. -1 appends; answers the index, or -1 where there is no such place.
QDUTILSINT_EXPORT int PAL_insert_edited_item(PAL_edited_table_s* table, PAL_edited_item_s* item, int index);
// False, with the sub-table still the caller's, unless the first item of that name can have one.
QDUTILSINT_EXPORT bool PAL_add_edited_sub_table(PAL_edited_table_s* table, const char* name,
                                                PAL_edited_table_s* sub_table);
// At every level; what is in an item's table comes before the item. Null: there is none.
QDUTILSINT_EXPORT PAL_edited_item_s* PAL_find_edited_item_by_name(const PAL_edited_table_s* table, const char* name);
