// Pages with tabs. Once one is made the active page, the others show their tabs alone.
#pragma once
#include "widgetry/dialogs/mt_dialog.h"

enum { MT_TABS = 55, MT_TABS_END = 56 };  // around the pages

inline void MT_set_active_property_page(DLG_cb_data_s* dialog, int page) {
    for (MT_item_s& item : dialog->items)
        if (item.kind == MT_TAB_PAGE) item.shown = &item == &dialog->item(page) ? "1" : "0";
}
