/*
 * Builds popup menus as singly linked lists whose head comes from the memory manager and whose
 * items come from new.
 */
#include "widgetry/menus/dyn_pop.h"

#include <utility>

#include "corebase/l10n.h"
#include "corebase/sm.h"
#include "widgetry/menus/mb.h"

DYN_POP_manager_list_s* DYN_POP_init_list() {
    auto* list = SM_alloc_array<DYN_POP_manager_list_s>(1);
    *list = {};
    return list;
}

DYN_POP_item_s* DYN_POP_add_item(DYN_POP_manager_list_s* list, DYN_POP_item_s item, int place) {
    // A place of -1 never counts down to 0, so the walk runs to the end; place 1 steps over one
    // item, and the new one becomes the second.
    DYN_POP_item_s** link = &list->first;
    while (*link && place-- != 0) link = &(*link)->next;
    item.next = *link;
    return *link = new DYN_POP_item_s(std::move(item));
}

std::string DYN_POP_ask_label(const DYN_POP_item_s& item) {
    if (!item.label.empty()) return item.flags & DYN_POP_translated ? item.label : nat110(item.label.c_str(), true);
    const char* label = item.menu_bar ? MB_ask_popup_label(MB_ask_main_menubar(), item.id) : nullptr;
    return label ? label : "";
}

void DYN_POP_free_list(DYN_POP_manager_list_s* list) {
    if (!list) return;
    while (DYN_POP_item_s* item = list->first) {
        list->first = item->next;
        // Without a cascade this passes null, which returns at once.
        DYN_POP_free_list(item->cascade);
        delete item;
    }
    SM_free(list);
}
