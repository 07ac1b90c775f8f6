// What navigators share besides their nodes and menus: exports of their trees, texts, and the order of rows.
#pragma once
#include <map>
#include <string>

#include "qdutilsint/export.h"
#include "widgetry/trees/tl.h"

// ---- Exports. A user without the right to them gets a message instead ----
QDUTILSINT_EXPORT void NAV_output_html(QDS::TL_tree_list* tree, const char* title);
// The flags decide about single columns of the tree list. Without a flag a column is written.
QDUTILSINT_EXPORT void NAV_output_spreadsheet(QDS::TL_tree_list* tree, const char* title, std::map<int, bool>& columns);
QDUTILSINT_EXPORT void NAV_output_spreadsheet(QDS::TL_tree_list* tree, const char* title);
QDUTILSINT_EXPORT std::string NAV_ask_html_directory();
QDUTILSINT_EXPORT void NAV_compose_html(QDS::TL_tree_list* tree, const char* text, char** html);  // the caller frees it

// ---- Copies of texts in a memory area; null for a null text ----
QDUTILSINT_EXPORT char* NAV_convert_string_to_utf8(const char* text, int area);         // which is UTF-8 already
QDUTILSINT_EXPORT char* NAV_really_convert_string_to_utf8(const char* text, int area);  // in the locale's encoding

// ---- Compare functions for columns ----
QDUTILSINT_EXPORT int NAV_sort_alphanumeric_function(QDS::TL_tree_list* tree, long column, TL_item_s* first,
                                                     TL_item_s* second);
QDUTILSINT_EXPORT int NAV_sort_numeric_function(QDS::TL_tree_list* tree, long column, TL_item_s* first,
                                                TL_item_s* second);
