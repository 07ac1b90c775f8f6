#include "qdutilsint/palettes/edited_table.h"

#include <algorithm>

#include "corebase/error.h"

using Item = PAL_edited_item_s;
using Table = PAL_edited_table_s;
constexpr char source[] = "pal_edit";

Table* PAL_create_empty_edited_table() { return new Table; }

Item* PAL_create_edited_item(const char* name, const char* label, PAL_edited_item_type_t type) {
    return new Item{name ? name : "", label ? label : "", type};
}

int PAL_insert_edited_item(Table* table, Item* item, int index) {
    if (!ERROR_check(table, source, "table != NULL") || !ERROR_check(item, source, "item != NULL")) return -1;
    const int count = static_cast<int>(table->item_list.size());
    const int place = index == -1 ? count : index;
    if (place < 0 || place > count) return -1;
    table->item_list.emplace(table->item_list.begin() + place, item);
    return place;
}

bool PAL_add_edited_sub_table(Table* table, const char* name, Table* sub_table) {
    if (!ERROR_check(table, source, "table != NULL") || !ERROR_check(name, source, "name != NULL") ||
        !ERROR_check(sub_table, source, "sub_table != NULL"))
        return false;
    const auto found = std::ranges::find(table->item_list, name, [](const auto& item) { return item->name; });
    if (found == table->item_list.end() || (*found)->type != PAL_EIT_SUB_TABLE) return false;
    if (!ERROR_check(!(*found)->sub_table, source, "table->item_list[index]->sub_table == NULL")) return false;
    (*found)->sub_table.reset(sub_table);
    return true;
}

Item* PAL_find_edited_item_by_name(const Table* table, const char* name) {
    if (!table || !ERROR_check(name, source, "name != NULL")) return nullptr;
    for (const auto& item : table->item_list) {
        Item* inside = item->sub_table ? PAL_find_edited_item_by_name(item->sub_table.get(), name) : nullptr;
        if (inside) return inside;
        if (item->name == name) return item.get();
    }
    return nullptr;
}
