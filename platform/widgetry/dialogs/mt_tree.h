// The tree of a dialog: no variable is bound to it that it could be found by.
#pragma once
#include "widgetry/dialogs/mt_change.h"

// Of a dialog that has one; none, or a second one, is an internal error.
QDS::TL_tree_list* MT_find_tree(const DLG_cb_data_s* dialog);
