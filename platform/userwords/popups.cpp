/*
 * Carries out the verb "popup" and lists what Tab can offer for it. The first words name the owner
 * of a menu and the rest an entry in it; for an item, no rest means that its menu is shown.
 * Running the verb and offering entries both try items with a menu before rows and headers, so the
 * same words lead to the same owner, and that order has to be kept alike in both.
 */
#include "userwords/popups.h"

#include "userwords/gestures.h"
#include "userwords/rows.h"
#include "userwords/thumbnails.h"

// The constant initializer takes effect before any constructor at file level runs, so a
// UI_popup_of_graphics in another file can set this early and it isn't reset afterwards.
static bool (*popup_of_graphics)(const UI_words&) = nullptr;
UI_popup_of_graphics::UI_popup_of_graphics(bool (*popup)(const UI_words&)) { popup_of_graphics = popup; }

static void popup(const UI_dialogs& dialogs, const UI_words& words) {
    const UI_names<UI_spot> items = UI_name_items(dialogs, UI_has_menu, "item with a menu");
    const auto item = items.match(words);
    if (!item) {
        const UI_names<UI_row> rows = UI_name_rows_and_headers(dialogs);
        // The graphics window is asked only if no row or header bears the name; when its function
        // answers false, the search goes on.
        if (!rows.match(words) && popup_of_graphics && popup_of_graphics(words)) return;
        if (UI_popup_thumbnail(dialogs, words, rows)) return;
        // With no rows at all, the refusal speaks of items. Otherwise take finds the row or
        // refuses with the names of rows.
        if (!rows.match(words) && rows.all().empty()) items.refuse(words);
        const auto [row, length] = rows.take(words);
        return UI_popup_of_row(row, words.rest(length));
    }
    UI_need_sensitive(item->thing);
    const auto menu = MT_open_popup_menu(item->thing.dialog, item->thing.index);
    if (!menu) throw UI_refused("It has no menu.");
    UI_choose_in(UI_read_menu(*menu), words.rest(item->length));
}

static std::vector<std::string> offer_owners(const UI_dialogs& dialogs) {
    std::vector<std::string> names = UI_name_rows_and_headers(dialogs).all();
    for (const std::string& name : UI_name_items(dialogs, UI_has_menu, "").all()) names.push_back(name);
    for (const std::string& name : UI_name_thumbnails(dialogs).all()) names.push_back(name);
    return names;
}

static void list_entries(const UI_menu& menu, const std::string& before, std::vector<std::string>& offers) {
    for (const UI_menu_entry& entry : menu) {
        // This leaves out the whole cascade of an insensitive entry too.
        if (!entry.sensitive) continue;
        if (entry.choose) offers.push_back(before + entry.label);
        list_entries(entry.cascade, before + entry.label + " > ", offers);
    }
}

std::vector<std::string> UI_offer_entries(const UI_dialogs& dialogs, const UI_words& words) try {
    std::vector<std::string> offers;
    const auto offer = [&](std::size_t length, const UI_menu& menu) {
        std::string owner;
        // The owner is repeated as it was typed, not as it is spelt in the dialog, so that an
        // offer such as "height Make Constant" continues the user's words.
        for (std::size_t i = 0; i < length; ++i) owner += words.words()[i] + " ";
        list_entries(menu, owner, offers);
    };
    if (const auto item = UI_name_items(dialogs, UI_has_menu, "").match(words)) {
        // An insensitive item gives no offers, and rows of the same name aren't tried instead.
        const auto menu = item->thing.sensitive ? MT_open_popup_menu(item->thing.dialog, item->thing.index) : nullptr;
        if (menu) offer(item->length, UI_read_menu(*menu));
    } else if (const auto row = UI_name_rows_and_headers(dialogs).match(words)) {
        UI_use_menu(row->thing.tree, {row->thing.row, row->thing.column},
                    [&](const UI_menu& menu) { offer(row->length, menu); });
    } else {
        UI_look_into_menu(dialogs, words, offer);
    }
    return offers;
} catch (const UI_refused&) { return {}; }  // an ambiguous name

static const UI_verb popup_verb{{.name = "popup",
                                 .usage = "ITEM|ROW|COLUMN|HANDLE [ENTRY]",
                                 .help = "Shows the menu of a field, row, column or handle, or chooses in it.",
                                 .more = "popup height\npopup height Make Constant",
                                 .run = popup,
                                 .offers = offer_owners}};
