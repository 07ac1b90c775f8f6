// Tooltips that an item is asked for when the pointer rests on it.
#pragma once
#include "widgetry/dialogs/mt_dialog.h"

// The callback finds what the pointer is on in `integer` (a row, or one of these), and answers in `text`.
inline constexpr int MT_TOOLTIP_REQUESTED = 70;
enum { MT_ON_ITEM_WITH_ROWS = -2, MT_ON_PLAIN_ITEM = -1 };

std::string MT_request_tooltip(DLG_cb_data_s* dialog, int item, int place);  // empty when it has none there
