/*
 * Builds, trims and translates menus held as arrays of entries that run up to one of kind
 * TL_menu_end. A cascade points to the array of its submenu, and the end entry of that submenu
 * uses the same field to lead back to the entry after the cascade. TL_menu_load is called once an
 * array stands at its final address, with that way back, or null for a top menu. Hiding only sets
 * a flag, and a cascade that shows nothing still counts as something between separators, so empty
 * cascades have to be hidden before separators are tidied.
 */
#include "qdutilsint/nav/nav_menu.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/sm.h"
#include "qdutilsint/nav/nav.h"
#include "widgetry/menus/mb.h"

constexpr const char* source = "nav";

static int count(const TL_menu_entry_s* menu) {  // with the end entry
    int entries = 1;
    while (menu++->kind != TL_menu_end) ++entries;
    return entries;
}
static bool has_label(const TL_menu_entry_s& entry) {
    return entry.kind == TL_menu_command || entry.kind == TL_menu_cascade;
}
static bool is_visible(const TL_menu_entry_s& entry) { return !(entry.flags & TL_menu_hidden); }

// ---- Appending ----
static int append(bool translate, const TL_menu_entry_s* from, TL_menu_entry_s** to, int area) {
    // The first new entry overwrites the old end, and the end of from closes the joined menu. With
    // two entries present and three to add, size is 2 + 4 = 6 and slots 2 to 5 are filled.
    const int present = *to ? count(*to) - 1 : 0, size = present + count(from);
    // The old end holds the way back to the menu above, so it is read before its slot is reused.
    TL_menu_entry_s* back = *to ? (*to)[present].submenu : nullptr;
    *to = static_cast<TL_menu_entry_s*>(SM_realloc_in_area(area, *to, size * sizeof(TL_menu_entry_s)));
    for (TL_menu_entry_s* entry = *to + present; entry != *to + size; ++entry, ++from) {
        *entry = *from;
        const char* label = !has_label(*from) ? nullptr : translate ? nat110(from->label) : from->label;
        entry->label = NAV_convert_string_to_utf8(label, area);
        entry->bitmap = SM_string_copy_persistent(from->bitmap);
        // After the plain copy these two still point into the source menu, so they are dropped; a
        // submenu is then built anew, starting from null.
        entry->second_text = nullptr;
        entry->submenu = nullptr;
        if (from->kind == TL_menu_cascade && from->submenu) append(translate, from->submenu, &entry->submenu, area);
    }
    TL_menu_load(*to, back);
    return size;
}

int NAV_tl_menu_append(bool translate, TL_menu_entry_s* from, TL_menu_entry_s** to) {
    if (!ERROR_check(to, source, "to_menu != NULL") || !ERROR_check(*to, source, "*to_menu != NULL") || !from) return 0;
    // The menu has to come from SM, because it is grown by reallocation in its own area, and *to
    // may change with that.
    if (!ERROR_check(SM_ask_type(*to) != SM_type_invalid, source, "sm_type != SM_type_invalid")) return 0;
    return append(translate, from, to, SM_ask_area(*to));
}

// ---- Hiding ----
void NAV_tl_menu_fixup_separators(TL_menu_entry_s* menu) {
    // Separators at the start, at the end and right after another are hidden. For separator, A,
    // separator, separator, B, separator, the first and third are hidden in the loop and the last
    // one after it, so the one between A and B stays.
    TL_menu_entry_s* separator = nullptr;  // the last that is shown
    bool needed = false;                   // something stands since then, or since the start
    for (; menu && menu->kind != TL_menu_end; ++menu) {
        if (!is_visible(*menu)) continue;
        if (menu->kind == TL_menu_cascade) NAV_tl_menu_fixup_separators(menu->submenu);
        if (menu->kind != TL_menu_separator)
            needed = true;
        else if (std::exchange(needed, false))
            separator = menu;
        else
            menu->flags |= TL_menu_hidden;
    }
    if (separator && !needed) separator->flags |= TL_menu_hidden;
}

// Works from the bottom up: a cascade whose submenu has nothing to show but separators is hidden,
// which may in turn empty the menu above. A null submenu counts as empty.
static bool hide_empty_cascades(TL_menu_entry_s* menu) {  // false when the menu shows nothing
    bool shows = false;
    for (; menu && menu->kind != TL_menu_end; ++menu) {
        if (!is_visible(*menu) || menu->kind == TL_menu_separator) continue;
        if (menu->kind != TL_menu_cascade || hide_empty_cascades(menu->submenu))
            shows = true;
        else
            menu->flags |= TL_menu_hidden;
    }
    return shows;
}
void NAV_tl_menu_hide_empty_cascades(TL_menu_entry_s* menu) { hide_empty_cascades(menu); }

// ---- Translating ----
TL_menu_entry_s* NAV_create_translated_menu(TL_menu_entry_s* menu) {
    const int size = count(menu);
    auto* copy = static_cast<TL_menu_entry_s*>(SM_alloc_persistent(size * sizeof(TL_menu_entry_s)));
    for (int i = 0; i < size; ++i) {
        // This copies one level: the submenu pointers still lead to the submenus of the original.
        copy[i] = menu[i];
        if (has_label(menu[i])) copy[i].label = NAV_convert_string_to_utf8(nat110(menu[i].label), SM_persistent);
        copy[i].bitmap = SM_string_copy_persistent(menu[i].bitmap);
        const char* second_text = menu[i].kind == TL_menu_command ? menu[i].second_text : nullptr;
        copy[i].second_text = NAV_convert_string_to_utf8(second_text, SM_persistent);
    }
    return copy;
}

void NAV_tl_menu_load_trans(TL_menu_entry_s* menu, TL_menu_entry_s** translated) {
    // The translation is made once and kept by the caller; later calls reuse it, so menu must keep
    // the number of entries it had then.
    if (!*translated) *translated = NAV_create_translated_menu(menu);
    for (int i = count(menu); i-- > 0;) (*translated)[i].submenu = nullptr;  // the translated ones are set one by one
    TL_menu_load(*translated, nullptr);
}

// Depth first: a cascade leads into its submenu, and the end of that back to the menu above.
static TL_menu_entry_s* find(TL_menu_entry_s* entry, int command) {
    // The command is compared before stepping down, so a cascade can be found itself. With File
    // and Edit in the top menu and Open under File, a search for Edit goes File, Open, end of the
    // submenu, Edit. The end of the top menu leads to null, which stops the search.
    while (entry && (entry->kind == TL_menu_end || entry->command != command))
        entry = entry->submenu || entry->kind == TL_menu_end ? entry->submenu : entry + 1;
    return entry;
}

void NAV_tl_menu_setsubmenu_trans(TL_menu_entry_s* menu, int command, TL_menu_entry_s* submenu,
                                  TL_menu_entry_s** translated) {
    if (!*translated) *translated = NAV_create_translated_menu(submenu);
    TL_menu_entry_s* entry = find(menu, command);
    if (!entry) return;
    // The entry found is not an end entry, so there is one after it to come back to.
    TL_menu_load(*translated, entry + 1);
    entry->submenu = *translated;
}

// ---- From popup menus ----
static int convert_kind(int kind) {
    constexpr int kinds[] = {TL_menu_command, TL_menu_command, TL_menu_separator, TL_menu_cascade};
    if (kind >= 0 && kind < 4) return kinds[kind];
    if (ERROR_ask_checking_level() > 0)
        ERROR_internal(source, __LINE__, "Unknown popup type passed in.  Enhance this function, please.");
    return TL_menu_separator;
}

static int convert_flags(int flags) {
    // These two are compared as whole values, while the flags below are bits that can combine.
    if (flags == DYN_POP_insensitive || flags == DYN_POP_overridden) return TL_menu_hidden;
    return (flags & DYN_POP_checked ? TL_menu_checked : 0) | (flags & DYN_POP_unchecked ? TL_menu_unchecked : 0) |
           (flags & DYN_POP_default ? TL_menu_default : 0);
}

static const char* ask_bitmap(const DYN_POP_item_s& item) {
    if (!item.bitmap.empty()) return item.bitmap.c_str();
    return item.menu_bar ? MB_ask_button_bitmap(MB_ask_main_menubar(), item.id) : nullptr;
}

static TL_menu_entry_s* convert(const DYN_POP_manager_list_s& list) {
    // The length of the list is not known beforehand, so entries are gathered here and then copied
    // to one array of the right size.
    std::vector<TL_menu_entry_s> entries;
    for (DYN_POP_item_s* item = list.first; item; item = item->next) {
        TL_menu_entry_s entry{convert_kind(item->kind), convert_flags(item->flags), item->id, item};
        if (entry.kind != TL_menu_separator)
            entry.label = NAV_convert_string_to_utf8(DYN_POP_ask_label(*item).c_str(), SM_persistent);
        entry.bitmap = SM_string_copy_persistent(ask_bitmap(*item));
        if (entry.kind == TL_menu_cascade && item->cascade) entry.submenu = convert(*item->cascade);
        entries.push_back(entry);
    }
    // A default entry closes the menu; its kind has to be TL_menu_end, or count and the other
    // loops would run on.
    entries.emplace_back();
    auto* menu = static_cast<TL_menu_entry_s*>(SM_alloc_persistent(entries.size() * sizeof(TL_menu_entry_s)));
    std::ranges::copy(entries, menu);
    return menu;
}

void NAV_tl_menu_from_dyn_pop(DYN_POP_manager_list_s* list, TL_menu_entry_s** menu, bool free_list) {
    ERROR_check(list && menu, source, "dyn_pop_menu != NULL && translated_menu != NULL");
    if (!menu) return;
    *menu = nullptr;
    if (!list) return;
    *menu = convert(*list);
    // One call at the top is enough here, after the submenus have been built and hung in.
    TL_menu_load(*menu, nullptr);
    if (free_list) SM_free(list);
}
