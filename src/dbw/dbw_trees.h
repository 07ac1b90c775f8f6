// What the trees of both kinds of dialogs have in common.
#pragma once
#include "widgetry/trees/qdtl.h"

// What the row stands for; null for folders and the like.
QDS::OM::Object* DBW__ask_object_of_item(QDS::TL_tree_list* tree, TL_item_s* item);

// "Children" before "Parents"; other rows as their nodes say, or by their texts.
int DBW__compare_nodes(QDS::TL_tree_list* tree, long column, TL_item_s* first, TL_item_s* second);

// The background menu: two exports, whose commands have successive numbers.
TL_menu_entry_s* DBW__make_export_menu(int first_command);
bool DBW__run_export_command(QDS::TL_tree_list* tree, int command, int first_command, const char* title);
