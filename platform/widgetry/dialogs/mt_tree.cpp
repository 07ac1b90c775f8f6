#include "widgetry/dialogs/mt_tree.h"

#include "widgetry/dialogs/mt_internal.h"

// Finds the tree by its item's kind; the caller doesn't own it.
QDS::TL_tree_list* MT_find_tree(const DLG_cb_data_s* dialog) {
    return dialog->items[MT__find_only(dialog, MT_TREE)].tree.get();
}
