#include "widgetry/dyn_pop.h"

#include <utility>

#include "corebase/sm.h"

DYN_POP_manager_list_s* DYN_POP_init_list() {
    auto* list = SM_alloc_array<DYN_POP_manager_list_s>(1);
    *list = {};
    return list;
}

DYN_POP_item_s* DYN_POP_add_item(DYN_POP_manager_list_s* list, DYN_POP_item_s item, int place) {
    DYN_POP_item_s** link = &list->first;
    while (*link && place-- != 0) link = &(*link)->next;
    item.next = *link;
    return *link = new DYN_POP_item_s(std::move(item));
}

void DYN_POP_free_list(DYN_POP_manager_list_s* list) {
    if (!list) return;
    while (DYN_POP_item_s* item = list->first) {
        list->first = item->next;
        DYN_POP_free_list(item->cascade);
        delete item;
    }
    SM_free(list);
}
