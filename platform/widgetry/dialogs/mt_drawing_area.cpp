/*
 * Builds the item for an area that its owner paints, and keeps one window for each dialog and item
 * number, made at the first request and sized from the item's attributes. The window's painted
 * callback rewrites the item's label with the current line count.
 */
#include "widgetry/dialogs/mt_drawing_area.h"

#include <map>

#include "widgetry/dialogs/mt_internal.h"

static std::string describe(std::size_t lines) { return "Drawing area: " + std::to_string(lines) + " lines"; }

MT_item_s MT_make_drawing_area(int width, int height, std::vector<MT_on> callbacks) {
    MT_item_s item{MT_DRAWING_AREA, describe(0)};
    item.attributes = {{MT_WIDTH, width}, {MT_HEIGHT, height}};
    item.callbacks = std::move(callbacks);
    return item;
}

AW2D_window_s* MT_ask_widget_id(DLG_cb_data_s* dialog, int number) {
    // Keys are compared by owner, so an entry keeps its place after its dialog is gone and can
    // still be erased. Map nodes don't move, so windows handed out earlier stay valid.
    static std::map<std::weak_ptr<DLG_cb_data_s>, std::map<int, AW2D_window_s>, std::owner_less<>> windows;
    std::erase_if(windows, [](const auto& entry) { return entry.first.expired(); });
    MT_item_s& item = dialog->item(number);
    AW2D_window_s& window = windows[dialog->weak_from_this()][number];
    for (const MT_attribute& attribute : item.attributes) {
        if (attribute.code == MT_WIDTH) window.width = attribute.values.at(0);
        if (attribute.code == MT_HEIGHT) window.height = attribute.values.at(0);
    }
    window.painted = [&item, &window] { item.label = describe(window.lines.size()); };
    return &window;
}

AW2D_window_s* MT_find_drawing_area(DLG_cb_data_s* dialog) {
    return MT_ask_widget_id(dialog, MT__find_only(dialog, MT_DRAWING_AREA));
}
