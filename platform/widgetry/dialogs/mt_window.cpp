/*
 * Keeps the placement of each persistent dialog shown or sized here, and the graphics window made
 * for its window item. Showing a dialog records the placement, opens the window if one is needed
 * and then manages the dialog. The window's events reach the item's callbacks through tell, which
 * needs the dialog's entry in the map.
 */
#include "widgetry/dialogs/mt_window.h"

#include <algorithm>
#include <map>

#include "widgetry/windows/layui.h"

namespace {
struct Shown {
    MT_placement_s placement;
    int window = DSS_DVC_UNKNOWN_DEVICE;
};
}  // namespace
// Never deleted, so it can still be used while other static objects are destroyed.
static auto& dialogs = *new std::map<DLG_cb_data_s*, Shown>;

static int find_window_item(const DLG_cb_data_s* dialog) {
    const auto found = std::ranges::find(dialog->items, MT_GRAPHICS_WINDOW, &MT_item_s::kind);
    return found == dialog->items.end() ? -1 : static_cast<int>(found - dialog->items.begin());
}
static void tell(DLG_cb_data_s* dialog, int reason) {
    QDUI_value_cb_s value{.reason = reason, .kind = MT_GRAPHICS_WINDOW, .integer = dialogs.at(dialog).window};
    MT_run_callbacks(dialog, find_window_item(dialog), &value);
}

void MT_show_persistent_dialog(DLG_cb_data_s* dialog, const MT_placement_s& placement) {
    Shown& shown = dialogs[dialog];
    shown.placement = placement;
    if (find_window_item(dialog) >= 0 && shown.window == DSS_DVC_UNKNOWN_DEVICE) {
        shown.window = LAYUI_create_gfx_window(
            {.title = dialog->title, .width = placement.width, .height = placement.height, .in_dialog = true});
        LAYUI_ask_window(shown.window)->on_focus = [dialog] { tell(dialog, MT_ENTERED); };
        // The window's number must be in the map by now, since tell reads it from there.
        tell(dialog, MT_WINDOW_CREATED);
    }
    MT_manage_persistent_dialog(dialog);
}

MT_placement_s MT_ask_dialog_placement(DLG_cb_data_s* dialog) {
    const auto found = dialogs.find(dialog);
    return found == dialogs.end() ? MT_placement_s() : found->second.placement;
}

void MT_set_dialog_size(DLG_cb_data_s* dialog, int width, int height) {
    auto& [placement, window] = dialogs[dialog];
    // Setting the same size again tells nothing, so a callback may repeat it without an endless
    // loop.
    if (placement.width == width && placement.height == height) return;
    placement.width = width;
    placement.height = height;
    DSS_DVC_resize_window(window, width, height);
    if (DSS_DVC_is_window(window)) tell(dialog, MT_WINDOW_RESIZED);
}

void MT__close_window(DLG_cb_data_s* dialog) {
    // The entry leaves the map before its window is closed, so a second call does nothing.
    if (const auto gone = dialogs.extract(dialog)) LAYUI_close_gfx_window(gone.mapped().window);
}
