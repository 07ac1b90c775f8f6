/*
 * Works out which rows of a list are in sight, from its size and the top row kept among its
 * attributes. The top row is stored as given and fitted to the list whenever it is read, so it may
 * be set before the rows change.
 */
#include "widgetry/dialogs/mt_scroll.h"

#include <algorithm>

static constexpr int most_rows_on_screen = 100;
static constexpr int top_row_code = -1;  // an attribute that only this file sets

MT_row_range_s MT_ask_rows_in_sight(const MT_item_s& list) {
    const int size = static_cast<int>(list.rows.size());
    const auto top = std::ranges::find(list.attributes, top_row_code, &MT_attribute::code);
    const auto most = std::ranges::find(list.attributes, int{MT_MOST_ROWS}, &MT_attribute::code);
    const bool is_positioned = top != list.attributes.end();
    const bool is_limited = is_positioned && most != list.attributes.end();
    const int count = std::min({is_limited ? most->values.at(0) : most_rows_on_screen, most_rows_on_screen, size});
    // With 50 rows and 10 in sight, a top row of 45 becomes 40.
    const int first = std::clamp(is_positioned ? top->values.at(0) : 0, 0, size - count);
    return {first, first + count};
}

void mtSetListPosition(DLG_cb_data_s* dialog, int item, int top_row) {
    auto& attributes = dialog->item(item).attributes;
    std::erase_if(attributes, [](const MT_attribute& attribute) { return attribute.code == top_row_code; });
    attributes.emplace_back(top_row_code, top_row);
}

void MT_scroll_to_rows(DLG_cb_data_s* dialog, int item, int first, int last) {
    const MT_row_range_s sight = MT_ask_rows_in_sight(dialog->item(item));
    // With rows 20 to 29 in sight, asking for 28 to 32 moves the top to 23, and asking for 5 to 6
    // moves it to 5.
    mtSetListPosition(dialog, item, std::min(first, sight.first + std::max(0, last + 1 - sight.end)));
}
