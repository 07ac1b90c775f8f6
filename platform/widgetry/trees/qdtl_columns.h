// The widths of a tree's columns, kept in the user's registry hive.
#pragma once
#include "widgetry/trees/tl.h"

// In pixels. Empty where none are stored, or something else is.
std::vector<int> QDTL_ask_registry_column_widths(const std::string& key, const std::string& name);
void QDTL_write_registry_column_widths(const QDS::TL_tree_list* tree, const std::string& key, const std::string& name);
