// What a menu offers.
#pragma once
#include "widgetry/dialogs/mt_item.h"

struct MT_options_s {  // the rows of a menu, each with its bitmap
    MT_rows labels, bitmaps;
};

constexpr int MT_OPTION_STYLE = 133;  // an attribute of a menu: how its rows are drawn

MT_options_s FONTUI_ask_menu();  // the line fonts, in the order of GetRealLineFontOptions
