// A row of buttons as one item, which takes the place of the dialog's own buttons. Its callbacks hear MT_ROW_SET_UP
// before the dialog starts, and MT_ACTIVATED with the number of the button as `inner_item`.
#pragma once
#include "widgetry/dialogs/mt_dialog.h"

constexpr int MT_ROW_SET_UP = 4;

MT_item_s MT_make_button_row(const MT_rows& labels);
void MT_change_button_sensitivity(DLG_cb_data_s* dialog, int row, int button, bool sensitive);
void MT_change_button_label(DLG_cb_data_s* dialog, int row, int button, const std::string& label);
