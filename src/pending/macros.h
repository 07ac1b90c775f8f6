// Who names the rows of a tree in recorded macros.
#pragma once
#include "widgetry/qdtl.h"

void QDTL_set_macro_handler(QDS::TL_tree_list* tree, QDS::QDTL_tree_list_application* application);
void QDTL_clear_macro_handler(QDS::TL_tree_list* tree, QDS::QDTL_tree_list_application* application);
