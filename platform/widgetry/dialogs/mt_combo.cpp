#include "widgetry/dialogs/mt_combo.h"

#include <algorithm>

enum { list_shown = 140, list_only = 141 };  // attributes that an item has or hasn't

static bool has(const MT_item_s& item, int code) {
    return std::ranges::count(item.attributes, code, &MT_attribute::code);
}
static void set(MT_item_s& item, int code, bool on) {
    std::erase_if(item.attributes, [&](const MT_attribute& attribute) { return attribute.code == code; });
    if (on) item.attributes.emplace_back(code);
}

void MT_change_combo_list(DLG_cb_data_s* dialog, int item, const MT_rows& rows) {
    dialog->item(item).rows = rows;
    set(dialog->item(item), list_shown, !rows.empty());
}
void MT_set_combo_editable(DLG_cb_data_s* dialog, int item, bool editable) {
    set(dialog->item(item), list_only, !editable);
}

bool MT_shows_combo_list(const MT_item_s& item) { return has(item, list_shown); }
bool MT_takes_only_combo_list(const MT_item_s& item) { return has(item, list_shown) && has(item, list_only); }
