#include "qdutilsint/nav/nav.h"

#include <cstdlib>

#include "corebase/sm.h"
#include "corebase/text.h"
#include "modelstore/part_sil.h"
#include "widgetry/trees/easytl.h"

// ---- Exports ----
static bool may_export(const char* action, const char* button) {
    if (PART_SIL_ui_allowed_access_check(NULL_TAG, "Navigator", action, button)) return true;
    UI_PART_SIL_display_classified_data_error(PART_SIL_no_right_to_export);
    return false;
}

void NAV_output_html(QDS::TL_tree_list* tree, const char* title) {
    if (may_export("Export to browser", "QD_IP_menu_export_browser")) EASYTL_NAV_output_html(tree, title);
}
void NAV_output_spreadsheet(QDS::TL_tree_list* tree, const char* title, std::map<int, bool>& columns) {
    if (may_export("Export to spreadsheet", "QD_IP_menu_export_spreadsheet"))
        EASYTL_NAV_output_spreadsheet(tree, title, columns);
}
void NAV_output_spreadsheet(QDS::TL_tree_list* tree, const char* title) {
    std::map<int, bool> columns;
    NAV_output_spreadsheet(tree, title, columns);
}
std::string NAV_ask_html_directory() { return EASYTL_NAV_ask_html_directory(); }
void NAV_compose_html(QDS::TL_tree_list* tree, const char* text, char** html) {
    EASYTL_NAV_compose_html(tree, text, html);
}

// ---- Texts ----
char* NAV_convert_string_to_utf8(const char* text, int area) { return SM_string_copy_in_area(area, text); }
char* NAV_really_convert_string_to_utf8(const char* text, int area) {
    return text ? SM_string_copy_in_area(area, QDS::UString(text).c_str()) : nullptr;
}

// ---- The order of rows ----
int NAV_sort_alphanumeric_function(QDS::TL_tree_list* tree, long column, TL_item_s* first, TL_item_s* second) {
    return QDS::UStringAlphanumericCollation::compare(tree->GetCellText(first, column),
                                                      tree->GetCellText(second, column));
}

static double read_number(const std::string& text) {
    const std::size_t start = text.find_first_not_of(" \t+-");
    const bool is_word = start != std::string::npos && std::isalpha(static_cast<unsigned char>(text[start]));
    return is_word ? 0 : std::atof(text.c_str());  // which would take "Info" for infinity
}
int NAV_sort_numeric_function(QDS::TL_tree_list* tree, long column, TL_item_s* first, TL_item_s* second) {
    const double one = read_number(tree->GetCellText(first, column));
    const double other = read_number(tree->GetCellText(second, column));
    return one < other ? -1 : one > other;
}
