#include "widgetry/user_popups.h"

#include <algorithm>

#include "widgetry/dyn_pop.h"
#include "widgetry/qdtl.h"
#include "widgetry/user_gestures.h"
#include "widgetry/user_rows.h"

UI_menu UI_read_menu(const TL_menu_entry_s* menu, const std::function<void(const TL_menu_entry_s&)>& choose) {
    UI_menu entries;
    for (; menu->kind != TL_menu_end; ++menu) {
        if (menu->flags & TL_menu_hidden) continue;
        entries.push_back({menu->kind == TL_menu_separator || !menu->label ? "" : UI_plain(menu->label),
                           !!(menu->flags & TL_menu_checked), !(menu->flags & TL_menu_insensitive)});
        if (menu->kind == TL_menu_cascade && menu->submenu)
            entries.back().cascade = UI_read_menu(menu->submenu, choose);
        if (menu->kind == TL_menu_command) entries.back().choose = [choose, menu] { choose(*menu); };
    }
    return entries;
}

UI_menu UI_read_menu(const DYN_POP_manager_list_s& menu) {
    UI_menu entries;
    for (const DYN_POP_item_s* item = menu.first; item; item = item->next) {
        entries.push_back({item->kind == DYN_POP_separator ? "" : UI_plain(DYN_POP_ask_label(*item)),
                           !!(item->flags & DYN_POP_checked), !(item->flags & DYN_POP_insensitive)});
        if (item->cascade) entries.back().cascade = UI_read_menu(*item->cascade);
        if (item->callback) entries.back().choose = std::bind(item->callback, item->id);
    }
    return entries;
}

static std::string describe(const UI_menu& menu, const std::string& indent = "  ") {
    std::string text;
    for (const UI_menu_entry& entry : menu) {
        text += indent + (entry.checked ? "[x] " : "") + (entry.label.empty() ? "--" : entry.label) +
                (entry.sensitive ? "\n" : "  (not now)\n") + describe(entry.cascade, indent + "  ");
    }
    return text;
}

// An entry of a cascade goes by its label, or by its path. The dots that promise a dialog may be left out.
static void name_entries(const UI_menu& menu, const std::string& above, UI_names<const UI_menu_entry*>& names) {
    for (const UI_menu_entry& entry : menu) {
        const std::string path = above + entry.label;
        name_entries(entry.cascade, path + " > ", names);
        if (!entry.choose) continue;
        names.add(path, &entry);
        if (!above.empty()) names.add(entry.label, &entry, 1, path);
        if (entry.label.ends_with("...")) names.add(entry.label.substr(0, entry.label.size() - 3), &entry, 2, path);
    }
}

void UI_choose_in(const UI_menu& menu, const UI_words& command) {
    if (command.empty()) return UI_print(describe(menu));
    UI_names<const UI_menu_entry*> names("entry", "Leave it out to see the menu.");
    name_entries(menu, "", names);
    const UI_menu_entry* entry = names.find(command);
    if (!entry->sensitive) throw UI_refused(UI_quote(entry->label) + " can't be used now.");
    entry->choose();
}

static bool has_menu(const MT_item_s& item) {
    return item.kind == MT_PULLDOWN || std::ranges::count(item.callbacks, MT_MENU_REQUESTED, &MT_on::reason);
}

std::string UI_advise_on_locked(const UI_spot& field) {
    const std::string unlock = UI_plain("Make Constant"), words = "popup " + UI_name_of(field.item());
    const auto menu = has_menu(field.item()) ? MT_open_popup_menu(field.dialog, field.index) : nullptr;
    if (!menu) return "";
    for (const UI_menu_entry& entry : UI_read_menu(*menu))
        if (entry.label == unlock && entry.sensitive) return " " + UI_quote(words + " " + unlock) + " frees it.";
    return " " + UI_quote(words) + " shows what can be done.";
}

static bool (*popup_of_graphics)(const UI_words&) = nullptr;
UI_popup_of_graphics::UI_popup_of_graphics(bool (*popup)(const UI_words&)) { popup_of_graphics = popup; }

static void popup(const UI_dialogs& dialogs, const UI_words& words) {
    const UI_names<UI_spot> items = UI_name_items(dialogs, has_menu, "item with a menu");
    const auto item = items.match(words);
    if (!item) {
        const UI_names<UI_row> rows = UI_name_rows_and_headers(dialogs);
        if (!rows.match(words) && popup_of_graphics && popup_of_graphics(words)) return;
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
    for (const std::string& name : UI_name_items(dialogs, has_menu, "").all()) names.push_back(name);
    return names;
}

static void list_entries(const UI_menu& menu, const std::string& before, std::vector<std::string>& offers) {
    for (const UI_menu_entry& entry : menu) {
        if (!entry.sensitive) continue;
        if (entry.choose) offers.push_back(before + entry.label);
        list_entries(entry.cascade, before + entry.label + " > ", offers);
    }
}

std::vector<std::string> UI_offer_entries(const UI_dialogs& dialogs, const UI_words& words) try {
    std::vector<std::string> offers;
    const auto offer = [&](std::size_t length, const UI_menu& menu) {
        std::string owner;
        for (std::size_t i = 0; i < length; ++i) owner += words.words()[i] + " ";
        list_entries(menu, owner, offers);
    };
    if (const auto item = UI_name_items(dialogs, has_menu, "").match(words)) {
        const auto menu = item->thing.sensitive ? MT_open_popup_menu(item->thing.dialog, item->thing.index) : nullptr;
        if (menu) offer(item->length, UI_read_menu(*menu));
    } else if (const auto row = UI_name_rows_and_headers(dialogs).match(words)) {
        UI_use_menu(row->thing.tree, {row->thing.row, row->thing.column},
                    [&](const UI_menu& menu) { offer(row->length, menu); });
    }
    return offers;
} catch (const UI_refused&) { return {}; }  // an ambiguous name

static const UI_verb popup_verb{{.name = "popup",
                                 .usage = "ITEM|ROW|COLUMN|HANDLE [ENTRY]",
                                 .help = "Shows the menu of a field, row, column or handle, or chooses in it.",
                                 .more = "popup height\npopup height Make Constant",
                                 .run = popup,
                                 .offers = offer_owners}};
