// What the menus of widths and of fonts share.
#pragma once
#include "widgetry/dialogs/mt_options.h"

inline MT_item_s make_line_menu(const auto& menu, int* value, const char* title, int attachment,
                                MT_options_s& options) {
    menu.GetOptions(options);
    MT_item_s item(MT_OPTION_MENU, title ? title : "", value, options.labels,
                   MT_attribute(MT_OPTION_STYLE, menu.GetStyle()), MT_attribute(MT_ATTACH_TO_FORM, attachment));
    item.row_bitmaps = options.bitmaps;
    return item;
}
