#include "src/palettes/palette_menu.h"

#include <algorithm>

#include "corebase/error.h"

using Menu = UICOM_thumbnail_popup_menu_s;
using Item = UICOM_thumbnail_popup_menu_item_s;
constexpr char source[] = "palette_menu";

static std::string text_of(const char* text) { return text ? text : ""; }

// ---- Making ----
Menu* PAL_create_empty_menu() { return new Menu; }
void PAL_free_menu(Menu* menu) {
    if (menu) menu->item_list.clear();
}
Item* PAL_create_menu_item(const char* command, const char* label, const char* bitmap, int type, unsigned flags) {
    return new Item{text_of(command), text_of(label), text_of(bitmap), type, flags};
}

int PAL_insert_menu_item(Menu* menu, Item* item, int index) {
    if (!ERROR_check(menu && item, source, "menu != NULL && item != NULL")) return -1;
    const int count = static_cast<int>(menu->item_list.size()), place = index == -1 ? count : index;
    if (place < 0 || place > count) return -1;
    menu->item_list.emplace(menu->item_list.begin() + place, item);
    return place;
}
int PAL_insert_menu_separator(Menu* menu, int index) {
    PAL__menu_item separator(PAL_create_menu_item(nullptr, nullptr, nullptr, UICOM_menu_separator, 0));
    const int place = PAL_insert_menu_item(menu, separator.get(), index);
    if (place >= 0) static_cast<void>(separator.release());  // the menu has it now
    return place;
}

bool PAL_add_sub_menu(Menu* menu, const char* name, Menu* submenu) {
    if (!ERROR_check(menu && name && submenu, source, "menu != NULL && name != NULL && submenu != NULL")) return false;
    const int place = PAL__find_menu_item(*menu, name);
    if (place < 0 || menu->item_list[place]->type != UICOM_menu_cascade) return false;
    ERROR_check(!menu->item_list[place]->subitems, source, "item->subitems == NULL");
    menu->item_list[place]->subitems.reset(submenu);
    return true;
}

PAL__menu_item PAL__copy_menu_item(const Item& item) {
    auto copy = std::make_unique<Item>(Item{item.command, item.label, item.bitmap, item.type, item.flags});
    if (!item.subitems) return copy;
    copy->subitems = std::make_unique<Menu>();
    PAL__insert_menu(copy->subitems.get(), *item.subitems, 0);
    return copy;
}
int PAL__insert_menu(Menu* menu, const Menu& added, int index) {
    int last = -1;
    for (const PAL__menu_item& item : added.item_list) {
        PAL__menu_item copy = PAL__copy_menu_item(*item);
        const int place = PAL_insert_menu_item(menu, copy.get(), last < 0 ? index : last + 1);
        if (place < 0) return -1;
        static_cast<void>(copy.release());
        last = place;
    }
    return last;
}

// ---- Finding and changing ----
int PAL__find_menu_item(const Menu& menu, const std::string& name) {
    const auto has_name = [&](const PAL__menu_item& item) { return item->command == name; };
    const auto found = std::ranges::find_if(menu.item_list, has_name);
    return found == menu.item_list.end() ? -1 : static_cast<int>(found - menu.item_list.begin());
}

int PAL_remove_menu_item_by_command_name(Menu* menu, const char* name) {
    if (!menu || text_of(name).empty()) return 0;  // separators have no name
    int count = 0;
    for (const PAL__menu_item& item : menu->item_list)
        count += PAL_remove_menu_item_by_command_name(item->subitems.get(), name);
    return count +
           static_cast<int>(std::erase_if(menu->item_list, [&](const auto& item) { return item->command == name; }));
}

template <class Change> static int change_items(Menu* menu, const Change& change) {
    int count = 0;
    if (!menu) return count;
    for (const PAL__menu_item& item : menu->item_list)
        count += change_items(item->subitems.get(), change) + change(*item);
    return count;
}
template <class Change> static int change_named(Menu* menu, const std::string& name, const Change& change) {
    return change_items(menu, [&](Item& item) {
        if (item.command != name || name.empty()) return false;
        change(item);
        return true;
    });
}

int PAL_set_menu_item_sensitivity_by_command_name(Menu* menu, const char* name, bool sensitive) {
    return change_named(menu, text_of(name), [&](Item& item) {
        item.flags = sensitive ? item.flags & ~UICOM_menu_insensitive : item.flags | UICOM_menu_insensitive;
    });
}
int PAL__prefix_menu_commands(Menu* menu, const std::string& prefix) {
    return change_items(menu, [&](Item& item) {
        if (item.command.empty()) return false;
        item.command = prefix + item.command;
        return true;
    });
}
int PAL__set_menu_label(Menu* menu, const std::string& name, const std::string& label) {
    return change_named(menu, name, [&](Item& item) { item.label = label; });
}
int PAL__set_menu_bitmap(Menu* menu, const std::string& name, const std::string& bitmap) {
    return change_named(menu, name, [&](Item& item) { item.bitmap = bitmap; });
}

void PAL__clean_menu_separators(Menu* menu) {
    auto& items = menu->item_list;
    for (const PAL__menu_item& item : items)
        if (item->subitems) PAL__clean_menu_separators(item->subitems.get());
    const auto is_separator = [](const PAL__menu_item& item) { return item->type == UICOM_menu_separator; };
    items.erase(items.begin(), std::ranges::find_if_not(items, is_separator));
    for (std::size_t i = items.size(); i-- > 0;)
        if (is_separator(items[i]) && (i + 1 == items.size() || is_separator(items[i + 1])))
            items.erase(items.begin() + static_cast<std::ptrdiff_t>(i));
}
