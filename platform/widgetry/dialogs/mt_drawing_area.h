// An item that its owner paints. The dialog's text says how many lines it shows; "snapshot" makes a picture of them.
#pragma once
#include "rasterdrive/aw2d.h"
#include "widgetry/dialogs/mt_dialog.h"

inline constexpr int MT_DRAWING_AREA = 40;  // a kind
inline constexpr int MT_EXPOSED = 60;       // a reason: it has come to the front. A press is MT_ACTIVATED.

MT_item_s MT_make_drawing_area(int width, int height, std::vector<MT_on> callbacks);
AW2D_window_s* MT_ask_widget_id(DLG_cb_data_s* dialog, int item);  // it lives as long as the dialog
// Of a dialog that has one; none, or a second one, is an internal error.
AW2D_window_s* MT_find_drawing_area(DLG_cb_data_s* dialog);
