#include "widgetry/dialogs/mt_tree.h"

#include <algorithm>

#include "corebase/error.h"
#include "widgetry/dialogs/mt_internal.h"

QDS::TL_tree_list* MT_find_tree(const DLG_cb_data_s* dialog) {
    const auto is_tree = [](const MT_item_s& item) { return item.kind == MT_TREE; };
    if (std::ranges::count_if(dialog->items, is_tree) != 1) ERROR_internal(MT__source, __LINE__, "Not one tree");
    return std::ranges::find_if(dialog->items, is_tree)->tree.get();
}
