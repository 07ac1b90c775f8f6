// Text fields of dialogs. Positions are in bytes, between characters.
#pragma once
#include "widgetry/dialogs/mt_dialog.h"

std::size_t MT_ask_text_insert_position(DLG_cb_data_s* dialog, int item);
void MT_text_set_selection(DLG_cb_data_s* dialog, int item, std::size_t start, std::size_t end);
void MT_insert_text(DLG_cb_data_s* dialog, int item, const std::string& text);  // over the selection, as if typed
// The list under the field; no texts close it. A choice is told by MT_COMPLETION_CHOSEN.
void MT_show_autocomplete_options(DLG_cb_data_s* dialog, int item, const MT_rows& texts);
