/*
 * Builds the menu of line fonts, a label and a bitmap at the same place for each.
 */
#include "widgetry/dialogs/mt_options.h"

#include "corebase/l10n.h"

MT_options_s FONTUI_ask_menu() {
    MT_options_s menu;
    for (const char* name : {"Solid", "Dashed", "Phantom", "Centerline", "Dotted", "Long Dashed", "Dotted Dashed",
                             "Dash Two Dots", "Dash Dot", "Dash Three Dots", "Long Short Short"}) {
        menu.labels.push_back(nat110(name));
        // The label is in already, so bitmaps count from 1.
        menu.bitmaps.push_back("line_font" + std::to_string(menu.labels.size()));
    }
    return menu;
}
