// Combo boxes whose list changes while the dialog runs, and is in the user's sight.
#pragma once
#include "widgetry/dialogs/mt_dialog.h"

void MT_change_combo_list(DLG_cb_data_s* dialog, int item, const MT_rows& rows);  // no rows take the list away
void MT_set_combo_editable(DLG_cb_data_s* dialog, int item, bool editable);       // else it takes only its rows

bool MT_shows_combo_list(const MT_item_s& item);
bool MT_takes_only_combo_list(const MT_item_s& item);
