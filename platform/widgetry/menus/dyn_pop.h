// Popup menus that are put together each time they are asked for.
#pragma once
#include <functional>
#include <string>

enum { DYN_POP_command = 1, DYN_POP_separator = 2, DYN_POP_cascade = 3 };  // 0 is a command as well
enum {
    DYN_POP_checked = 0x1,
    DYN_POP_unchecked = 0x2,
    DYN_POP_insensitive = 0x4,
    DYN_POP_overridden = 0x8,
    DYN_POP_translated = 0x10,  // the label is in the user's language
    DYN_POP_default = 0x20
};
struct DYN_POP_manager_list_s;

struct DYN_POP_item_s {
    int kind = DYN_POP_command;
    int flags = 0;
    int id = 0;
    bool menu_bar = false;  // the id is that of a button of the menu bar, which lends its label and bitmap
    std::string label{}, bitmap{};
    std::function<void(int id)> callback{};
    DYN_POP_manager_list_s* cascade = nullptr;
    DYN_POP_item_s* next = nullptr;
};

// From the memory manager, since whoever takes a list over may free it alone and keep the items.
struct DYN_POP_manager_list_s {
    DYN_POP_item_s* first;
};
DYN_POP_manager_list_s* DYN_POP_init_list();
DYN_POP_item_s* DYN_POP_add_item(DYN_POP_manager_list_s* list, DYN_POP_item_s item, int place = -1);  // -1: at the end
std::string DYN_POP_ask_label(const DYN_POP_item_s& item);  // in the user's language
void DYN_POP_free_list(DYN_POP_manager_list_s* list);       // with its items and their cascades
