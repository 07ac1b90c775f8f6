// Panes, sizes and the keyboard's focus. The console has no use for them; they are kept with their items for whoever
// draws a dialog.
#pragma once
#include "widgetry/dialogs/mt_dialog.h"

enum MT_layout_kind {
    MT_CLOSE_CB = 30,  // the window is closed from outside
    MT_PANES = 76,
    MT_PANES_END = 77,
    MT_PANE = 78,
    MT_PANE_END = 79,
    MT_last_plain_kind = MT_PANE_END
};
enum MT_layout_attribute {
    MT_PANE_LAYOUT = 130,    // a text
    MT_HAS_FOCUS = 131,      // when the dialog comes up
    MT_DEFAULT_ACTION = 132  // of a row of buttons: the one that Enter presses
};

void MT_set_attribute(DLG_cb_data_s* dialog, int item, MT_attribute attribute);
std::optional<int> MT_ask_attribute(DLG_cb_data_s* dialog, int item, int code);  // its first value

// ---- A wizard whose steps stand in a tree ----
struct WIZ_wiznav_data_s {
    std::function<void(WIZ_wiznav_data_s*)> fill{};  // the owner's: puts the steps into the tree
    QDS::TL_tree_list* tree = nullptr;
    DLG_cb_data_s* dialog = nullptr;
};
inline void WIZNAV_startup(WIZ_wiznav_data_s* navigator) {
    if (navigator->fill) navigator->fill(navigator);
}
