/*
 * Carries out "scroll", which brings a row to the top of a list in a dialog or, if no such list is
 * meant, of a palette.
 */
#include <algorithm>
#include <iterator>

#include "userwords/items.h"
#include "userwords/thumbnails.h"
#include "widgetry/dialogs/mt_scroll.h"

static bool is_long(const MT_item_s& item) {
    // The end is the row behind the last in sight. A list that fits whole can't be scrolled, and
    // so isn't named.
    const auto [first, end] = MT_ask_rows_in_sight(item);
    return end - first < std::ssize(item.rows);
}

static void scroll(const UI_dialogs& dialogs, const UI_words& words) {
    const UI_names<UI_spot> lists = UI_name_items(dialogs, is_long, "long list");
    // Here match only asks. When no palette fits either, take below deals with the words.
    if (!lists.match(words) && UI_scroll_thumbnails(dialogs, words)) return;
    const auto [list, length] = lists.take(words);
    int row = 0;
    if (!MT_write(&row, words.after(length)) || row < 1) throw UI_refused("To which row? The first is 1.");
    // The user counts from 1, the list from 0.
    mtSetListPosition(list.dialog, list.index, row - 1);
}

static std::vector<std::string> offer_lists(const UI_dialogs& dialogs) {
    std::vector<std::string> names = UI_name_items(dialogs, is_long, "").all();
    std::ranges::copy(UI_offer_thumbnail_lists(dialogs), std::back_inserter(names));
    return names;
}

static const UI_verb verb{{.name = "scroll",
                           .usage = "LIST ROW",
                           .help = "Brings a row of a long list, or of a palette, to the top.",
                           .run = scroll,
                           .offers = offer_lists}};
