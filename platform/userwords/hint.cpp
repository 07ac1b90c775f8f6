/*
 * Adds the verb "hint", which finds an item by name among those that have a callback for tooltip
 * requests, and prints the text that MT_request_tooltip returns.
 */
#include <algorithm>

#include "userwords/items.h"
#include "widgetry/dialogs/mt_tooltip.h"

static bool answers_requests(const MT_item_s& item) {
    return std::ranges::count(item.callbacks, MT_TOOLTIP_REQUESTED, &MT_on::reason);
}

static void hint(const UI_dialogs& dialogs, const UI_words& words) {
    const UI_spot spot = UI_name_items(dialogs, answers_requests, "item with a tooltip").find(words);
    const auto tell = [&](int place) {
        if (const std::string text = MT_request_tooltip(spot.dialog, spot.index, place); !text.empty()) UI_print(text);
    };
    // An item with rows is asked twice, first for itself and then for one row. That is row 0 of a
    // combo box, and otherwise the row whose number is in shown: "3" asks for row 3.
    if (spot.item().rows.empty()) return tell(MT_ON_PLAIN_ITEM);
    tell(MT_ON_ITEM_WITH_ROWS);
    tell(spot.item().kind == MT_COMBO_BOX ? 0 : std::atoi(spot.item().shown.c_str()));
}

static const UI_verb verb{{.name = "hint",
                           .usage = "ITEM",
                           .help = "Rests the pointer on an item of a dialog, and tells its tooltip.",
                           .run = hint}};
