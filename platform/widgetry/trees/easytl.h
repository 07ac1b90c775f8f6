// Trees as files: a page for the browser, a table for a spreadsheet. They hold the rows in expanded branches. Where rows
// have requirements, a last column says in words how these stand.
#pragma once
#include <map>
#include <string>

#include "corebase/listeners.h"
#include "widgetry/trees/tl.h"

// The file is named after the title, and told to the user in the status area. A page replaces the one before, a table
// gets a number.
void EASYTL_NAV_output_html(QDS::TL_tree_list* tree, const char* title);
// Writes hidden columns too, but none whose flag is false.
void EASYTL_NAV_output_spreadsheet(QDS::TL_tree_list* tree, const char* title, const std::map<int, bool>& columns);

QDS::Listeners<std::function<void()>>& EASYTL_when_written();  // either of them

void EASYTL_NAV_compose_html(QDS::TL_tree_list* tree, const char* title, char** html);  // the caller frees it
std::string EASYTL_NAV_ask_html_directory();                                            // empty when there is none

// As the row's picture tells: "passed", "failed", "out of date", ...; empty where it has no requirement.
std::string EASYTL_ask_requirement(QDS::TL_tree_list* tree, TL_item_s* item);

void UI_PART_SIL_display_classified_data_error(int error);
