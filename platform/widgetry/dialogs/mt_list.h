// The rows of a list item, from 0. These changes fire no callbacks, and a row's selection goes with it.
// A list may be long: showing it costs by the rows in sight (mt_scroll.h), and a change by the rows that it touches or
// moves. So insert and delete many at a time.
#pragma once
#include "widgetry/dialogs/mt_change.h"

inline constexpr int MT_LIST_END = -1;

void mtInsertListItems(DLG_cb_data_s* dialog, int item, int position, MT_rows rows, bool selected = false);
void mtDeleteFromListItem(DLG_cb_data_s* dialog, int item, int first, int count = 1);  // as far as there are any
void mtDeleteAllListItems(DLG_cb_data_s* dialog, int item);
void mtSelectFromListItem(DLG_cb_data_s* dialog, int item, int row);  // in a single list, in place of the other
void mtDeselectFromListItem(DLG_cb_data_s* dialog, int item, int row);
void mtSelectAllListItems(DLG_cb_data_s* dialog, int item);
void mtDeselectAllListItems(DLG_cb_data_s* dialog, int item);

// As the user does it: selects only this row, and then tells of MT_DOUBLE_CLICK.
void MT_double_click_row(DLG_cb_data_s* dialog, int item, int row);
