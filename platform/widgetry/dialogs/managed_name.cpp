#include "widgetry/dialogs/managed_name.h"

#include <algorithm>
#include <utility>

static auto& browse = *new std::function<void(DLG_cb_data_s*, int)>;

void MT_browse_managed_names_by(std::function<void(DLG_cb_data_s* dialog, int item)> browser) {
    browse = std::move(browser);
}

void MT__browse_managed_name(DLG_cb_data_s* beside) {
    const auto is_managed = [](const MT_item_s& item) {
        return std::ranges::any_of(item.attributes, [](const MT_attribute& attribute) {
            return attribute.code == MT_MANAGED_NAME && attribute.values.at(0);
        });
    };
    const auto field = std::ranges::find_if(beside->items, is_managed);
    if (browse && field != beside->items.end()) browse(beside, static_cast<int>(field - beside->items.begin()));
}
