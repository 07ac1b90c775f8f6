/*
 * Changes the rows of a list item while the selection stays with the rows it was on. Inserting,
 * deleting and choosing single rows read the selection as row numbers, shift or edit these
 * numbers, and hand them to select_only. That is the one place here that writes a selection back,
 * for single and multiple lists alike.
 */
#include "widgetry/dialogs/mt_list.h"

#include <algorithm>
#include <iterator>
#include <numeric>

#include "widgetry/dialogs/mt_input.h"
#include "widgetry/dialogs/mt_internal.h"

// A multiple list takes all of `rows`; the item's value is the last of them, or -1 for none. So a
// single list keeps just the row that the caller put at the back.
static void select_only(DLG_cb_data_s* dialog, int item, const std::vector<int>& rows) {
    MT_item_s& list = dialog->item(item);
    if (list.kind == MT_MULTIPLE_LIST) list.selected_rows = {rows.begin(), rows.end()};
    const int row = rows.empty() ? -1 : rows.back();
    mtSetItemValue(dialog, item, &row);
}

void mtInsertListItems(DLG_cb_data_s* dialog, int item, int position, MT_rows rows, bool selected) {
    MT_rows& all = dialog->item(item).rows;
    const int size = static_cast<int>(all.size()), count = static_cast<int>(rows.size());
    if (position < 0 || position > size) position = size;
    std::vector<int> selection = mtQueryList(dialog, item);
    // Two rows inserted at 1 turn a selection of 0 and 1 into 0 and 3.
    for (int& row : selection) row += row >= position ? count : 0;
    for (int i = 0; selected && i < count; ++i) selection.push_back(position + i);
    all.insert(all.begin() + position, std::move_iterator(rows.begin()), std::move_iterator(rows.end()));
    select_only(dialog, item, selection);
}

void mtDeleteFromListItem(DLG_cb_data_s* dialog, int item, int first, int count) {
    MT_rows& all = dialog->item(item).rows;
    if (first < 0 || first >= std::ssize(all) || count <= 0) return;
    count = std::min(count, static_cast<int>(all.size()) - first);
    std::vector<int> selection = mtQueryList(dialog, item);
    std::erase_if(selection, [&](int row) { return row >= first && row < first + count; });
    // The deleted rows have left the selection by now, so what is at `first` or later lay behind
    // them. Deleting two rows from 1 turns 0, 1 and 4 into 0 and 2.
    for (int& row : selection) row -= row >= first ? count : 0;
    all.erase(all.begin() + first, all.begin() + first + count);
    select_only(dialog, item, selection);
}
void mtDeleteAllListItems(DLG_cb_data_s* dialog, int item) {
    dialog->item(item).rows.clear();
    mtDeselectAllListItems(dialog, item);
}

void mtSelectFromListItem(DLG_cb_data_s* dialog, int item, int row) {
    if (row < 0 || row >= std::ssize(dialog->item(item).rows)) return;
    std::vector<int> selection = mtQueryList(dialog, item);
    selection.push_back(row);
    select_only(dialog, item, selection);
}
void mtDeselectFromListItem(DLG_cb_data_s* dialog, int item, int row) {
    std::vector<int> selection = mtQueryList(dialog, item);
    std::erase(selection, row);
    select_only(dialog, item, selection);
}
void mtSelectAllListItems(DLG_cb_data_s* dialog, int item) {
    std::vector<int> all(dialog->item(item).rows.size());
    std::iota(all.begin(), all.end(), 0);
    select_only(dialog, item, all);
}
void mtDeselectAllListItems(DLG_cb_data_s* dialog, int item) { select_only(dialog, item, {}); }

void MT_double_click_row(DLG_cb_data_s* dialog, int item, int row) {
    if (dialog->item(item).kind == MT_MULTIPLE_LIST)
        MT_select_rows(dialog, item, {row});
    else
        MT_enter(dialog, item, std::to_string(row));
    // Choosing the row may already have answered the dialog; the double click is then not told.
    if (!MT_ask_whole_dialog(dialog)->response) MT__tell(dialog, item, MT_DOUBLE_CLICK);
}
