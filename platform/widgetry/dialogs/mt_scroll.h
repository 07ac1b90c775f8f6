// Long lists. One that has MT_MOST_ROWS and was given a position has only that many rows in sight, and none has more
// than a screen holds; the others can be chosen all the same.
#pragma once
#include "widgetry/dialogs/mt_dialog.h"

inline bool MT_is_list(const MT_item_s& item) { return item.kind == MT_LIST || item.kind == MT_MULTIPLE_LIST; }

struct MT_row_range_s {
    int first, end;
};
MT_row_range_s MT_ask_rows_in_sight(const MT_item_s& list);

void mtSetListPosition(DLG_cb_data_s* dialog, int item, int top_row);  // as far as the list's end allows
// Moves it no more than needed; where the rows don't all fit, the first is at the top.
void MT_scroll_to_rows(DLG_cb_data_s* dialog, int item, int first, int last);
