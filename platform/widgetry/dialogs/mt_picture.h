// An area of a dialog that shows a picture. The console tells its size.
#pragma once
#include "pixelio/image.h"
#include "widgetry/dialogs/mt_component.h"

inline constexpr char MT_picture_class[] = "{FE69CCEB-F35C-4360-84B0-8598AC34A439}";  // for MT_ask_component_type

struct MT_picture_s {  // for mtSetItemValue; the item keeps a copy
    int width = 0, height = 0;
    const unsigned char* pixels = nullptr;  // red, green, blue, by rows; null: nothing is shown
};
const QDS::Pixelio::Image& MT_ask_picture(DLG_cb_data_s* dialog, int item);
