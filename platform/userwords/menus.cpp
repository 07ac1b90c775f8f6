/*
 * Turns two kinds of widget menu, an array with an end mark and a linked list, into one tree of
 * UI_menu_entry, then prints that tree or finds an entry in it by the user's words and runs its
 * function. Reading, printing and naming all go down into cascades by recursion. The names hold
 * pointers into the tree, so it has to stay alive and unchanged until the chosen function has been
 * called.
 */
#include "userwords/menus.h"

#include <algorithm>

#include "corebase/quote.h"
#include "userwords/names.h"
#include "widgetry/dialogs/mt_input.h"
#include "widgetry/menus/dyn_pop.h"
#include "widgetry/trees/qdtl.h"

UI_menu UI_read_menu(const TL_menu_entry_s* menu, const std::function<void(const TL_menu_entry_s&)>& choose) {
    UI_menu entries;
    for (; menu->kind != TL_menu_end; ++menu) {
        if (menu->flags & TL_menu_hidden) continue;
        entries.push_back({menu->kind == TL_menu_separator || !menu->label ? "" : UI_plain(menu->label),
                           !!(menu->flags & TL_menu_checked), !(menu->flags & TL_menu_insensitive)});
        if (menu->kind == TL_menu_cascade && menu->submenu)
            entries.back().cascade = UI_read_menu(menu->submenu, choose);
        // The function holds a copy of choose but just the address of the menu entry, so the array
        // must outlive the UI_menu that was read from it.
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
        // std::bind copies the callback and the id, so choosing doesn't go through the list item
        // again.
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
        // The path has rank 0, the bare label 1, the label without dots 2. So "Delete..." in the
        // cascade "Edit" answers to "Edit > Delete...", "Delete..." and "Delete", but a plain
        // "Delete" at the top level has rank 0 and wins that name.
        names.add(path, &entry);
        if (!above.empty()) names.add(entry.label, &entry, 1, path);
        if (entry.label.ends_with("...")) names.add(entry.label.substr(0, entry.label.size() - 3), &entry, 2, path);
    }
}

void UI_choose_in(const UI_menu& menu, const UI_words& command) {
    if (command.empty()) return UI_print(describe(menu));
    UI_names<const UI_menu_entry*> names("entry", "Leave it out to see the menu.");
    name_entries(menu, "", names);
    // Insensitive entries were named as well, so that they are refused for what they are and not
    // as unknown.
    const UI_menu_entry* entry = names.find(command);
    if (!entry->sensitive) throw UI_refused(STR_quote(entry->label) + " can't be used now.");
    entry->choose();
}

bool UI_has_menu(const MT_item_s& item) {
    return item.kind == MT_PULLDOWN || std::ranges::count(item.callbacks, MT_MENU_REQUESTED, &MT_on::reason);
}

// The label sought goes through UI_plain like those read from the menu, so that the two can be
// equal. Cascades aren't searched.
std::string UI_advise_on_locked(const UI_spot& field) {
    const std::string unlock = UI_plain("Make Constant"), words = "popup " + UI_name_of(field.item());
    const auto menu = UI_has_menu(field.item()) ? MT_open_popup_menu(field.dialog, field.index) : nullptr;
    if (!menu) return "";
    for (const UI_menu_entry& entry : UI_read_menu(*menu))
        if (entry.label == unlock && entry.sensitive) return " " + STR_quote(words + " " + unlock) + " frees it.";
    return " " + STR_quote(words) + " shows what can be done.";
}
