// Persistent dialogs that have a place and a size, and the graphics window that such a dialog may hold.
#pragma once
#include "widgetry/dialogs/mt_dialog.h"

// The item that fills its dialog with a graphics window. Its callbacks get the window's number as the integer, and hear
// of its getting the focus as MT_ENTERED.
constexpr int MT_GRAPHICS_WINDOW = 57;
enum { MT_WINDOW_RESIZED = 28, MT_WINDOW_CREATED = 43 };

enum { MT_at_coordinates = 0, MT_at_usual_place = 3 };
struct MT_placement_s {
    int origin = MT_at_usual_place;
    int x = 0, y = 0, width = 300, height = 300;  // in pixels
};
void MT_show_persistent_dialog(DLG_cb_data_s* dialog, const MT_placement_s& placement);  // opens its window, once
MT_placement_s MT_ask_dialog_placement(DLG_cb_data_s* dialog);
void MT_set_dialog_size(DLG_cb_data_s* dialog, int width, int height);

void MT__close_window(DLG_cb_data_s* dialog);  // for the toolkit, when the dialog is deleted
