/*
 * Sets and looks up attributes in an item's list; setting one replaces all earlier ones of its
 * code.
 */
#include "widgetry/dialogs/mt_layout.h"

#include <algorithm>

void MT_set_attribute(DLG_cb_data_s* dialog, int item, MT_attribute attribute) {
    auto& attributes = dialog->item(item).attributes;
    std::erase_if(attributes, [&](const MT_attribute& old) { return old.code == attribute.code; });
    attributes.push_back(std::move(attribute));
}

std::optional<int> MT_ask_attribute(DLG_cb_data_s* dialog, int item, int code) {
    const auto& attributes = dialog->item(item).attributes;
    const auto found = std::ranges::find(attributes, code, &MT_attribute::code);
    // An attribute that holds only a text has no values and counts as absent.
    if (found == attributes.end() || found->values.empty()) return std::nullopt;
    return found->values.front();
}
