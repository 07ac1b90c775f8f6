#include "widgetry/dialogs/mt_change.h"

#include <algorithm>

#include "corebase/error.h"
#include "widgetry/dialogs/mt_internal.h"
#include "widgetry/trees/tl.h"

int MT_find_item(const DLG_cb_data_s* dialog, const void* data) {
    const auto address = [](const MT_item_s& item) { return MT_ask_address(item.data); };
    const auto found = std::ranges::find(dialog->items, data, address);
    if (found == dialog->items.end()) ERROR_internal(MT__source, __LINE__, "No item is bound to that");
    return static_cast<int>(found - dialog->items.begin());
}

int MT__find_only(const DLG_cb_data_s* dialog, int kind) {
    const MT_items& items = dialog->items;
    if (std::ranges::count(items, kind, &MT_item_s::kind) != 1)
        ERROR_internal(MT__source, __LINE__, "Not one item of kind %d", kind);
    return static_cast<int>(std::ranges::find(items, kind, &MT_item_s::kind) - items.begin());
}

static int ask_main_item(MT_component_s* component) {
    if (const auto named = MT__call(component, MT_fn_main_item)) return static_cast<int>(*named);
    const MT_items& items = component->dialog()->items;
    const auto valued = std::ranges::find_if(items, MT_has_data, &MT_item_s::data);
    return valued == items.end() ? 0 : static_cast<int>(valued - items.begin());
}

static MT_item_s& find_main_item(DLG_cb_data_s* dialog, int item) {
    const auto& part = dialog->item(item).part;
    return part ? find_main_item(part.get(), ask_main_item(part->component)) : dialog->item(item);
}

bool mtAskItemValue(DLG_cb_data_s* dialog, int item, MT_data_t into) {
    const MT_item_s& source = dialog->item(item);
    if (MT_has_data(into) && !ERROR_check(MT_is_variable(into), MT__source, "MT_is_variable(into)")) return false;
    if (MT__find_complaint(source)) return false;
    if (!source.part) return MT_write(MT_has_data(into) ? into : source.data, source.shown);
    MT_component_s* component = source.part->component;
    if (!MT_has_data(into)) {
        MT__call(component, MT_fn_store);
        return true;
    }
    if (const auto text = MT__call(component, MT_fn_ask_text))
        return MT_write(into, reinterpret_cast<const char*>(*text));
    return mtAskItemValue(source.part.get(), ask_main_item(component), into);
}

static bool show_value(MT_item_s& item, const MT_data_t& from) {
    if (MT_has_data(from) && !MT_is_variable(from)) return false;
    std::string text = MT_read(MT_has_data(from) ? from : item.data);
    if (MT_has_data(from) && !MT_write(item.data, text)) return false;
    item.editing.insert_position = text.size();
    item.shown = std::move(text);
    item.complaint.clear();
    return true;
}

void mtSetItemValue(DLG_cb_data_s* dialog, int item, MT_data_t from, bool notify) {
    MT_item_s& target = dialog->item(item);
    if (!target.part) {
        if (!ERROR_check(show_value(target, from), MT__source, "the value suits the item")) return;
    } else if (!MT__call(target.part->component, MT_has_data(from) ? MT_fn_set_value : MT_fn_refresh, &from)) {
        mtSetItemValue(target.part.get(), ask_main_item(target.part->component), from);
    }
    if (notify) MT__tell(dialog, item, MT_CHANGED);
}

void MT_show_values(DLG_cb_data_s* dialog) {
    for (MT_item_s& item : dialog->items)
        if (!item.part && MT_is_variable(item.data)) show_value(item, nullptr);
}

void mtChangeItemLabel(DLG_cb_data_s* dialog, int item, const std::string& label) {
    MT_item_s& target = dialog->item(item);
    target.label = label;
    if (target.caption) target.caption->label = label;
    if (target.part && !MT__call(target.part->component, MT_fn_label, label.c_str()))
        mtChangeItemLabel(target.part.get(), ask_main_item(target.part->component), label);
}
void mtChangeItemVisibility(DLG_cb_data_s* dialog, int item, bool visible) { dialog->item(item).visible = visible; }
void mtChangeItemSensitivity(DLG_cb_data_s* dialog, int item, bool sensitive) {
    dialog->item(item).sensitive = sensitive;
    if (dialog->item(item).part) MT__call(dialog->item(item).part->component, MT_fn_sensitivity, sensitive);
}
void mtChangeItemEditability(DLG_cb_data_s* dialog, int item, bool editable) {
    dialog->item(item).editable = editable;
    const auto part = dialog->item(item).part;
    if (part && !MT__call(part->component, MT_fn_editability, editable))
        mtChangeItemEditability(part.get(), ask_main_item(part->component), editable);
}
void MT_change_opt_menu_visibility(DLG_cb_data_s* dialog, int item, int row, bool visible) {
    auto& hidden = dialog->item(item).hidden_rows;
    if (visible)
        hidden.erase(row);
    else
        hidden.insert(row);
}
void mtChangeSensWithinItem(DLG_cb_data_s* dialog, int item, int row, bool sensitive) {
    auto& insensitive = find_main_item(dialog, item).insensitive_rows;
    if (sensitive)
        insensitive.erase(row);
    else
        insensitive.insert(row);
}
void MT_change_item_visual_style(DLG_cb_data_s* dialog, int item, MT_visual_style style) {
    dialog->item(item).visual_style = style;
}
std::vector<int> mtQueryList(DLG_cb_data_s* dialog, int item) {
    const MT_item_s& list = find_main_item(dialog, item);
    if (list.kind == MT_MULTIPLE_LIST) return {list.selected_rows.begin(), list.selected_rows.end()};
    int row = -1;
    MT_write(&row, list.shown);
    return row >= 0 && row < std::ssize(list.rows) ? std::vector{row} : std::vector<int>();
}
void mtChangeItemRows(DLG_cb_data_s* dialog, int item, const MT_rows& rows) {
    MT_item_s& list = find_main_item(dialog, item);
    list.rows = rows;
    list.selected_rows.clear();
}
void mtChangeNavButtonSensitivity(DLG_cb_data_s* dialog, MT_nav_button button, bool on) {
    MT_ask_whole_dialog(dialog)->buttons.at(button) = on;
}
QDS::TL_tree_list* MT_ask_tree_control(DLG_cb_data_s* dialog, int item) { return dialog->item(item).tree.get(); }
QDS::TL_tree_list* MT_recreate_tree_control(DLG_cb_data_s* dialog, int item) {
    dialog->item(item).tree = std::make_shared<QDS::TL_tree_list>();
    return MT_ask_tree_control(dialog, item);
}

static bool macro_in_action = false;
bool MT_is_macro_in_action() { return macro_in_action; }
void MT_set_macro_in_action(bool on) { macro_in_action = on; }
static bool visual_assist_content = false;
bool HasVisualAssistContent() { return visual_assist_content; }
void MT_set_visual_assist_content(bool present) { visual_assist_content = present; }
void MT_set_string_identifier(DLG_cb_data_s* dialog, int item, const std::string& identifier, const std::string& text) {
    dialog->item(item).identifier = identifier + "/" + text;
}

void MT_set_text_tooltip(DLG_cb_data_s* dialog, int item, const std::string& text) {
    dialog->item(item).tooltip = text;
}
void MT_change_pixmap(DLG_cb_data_s* dialog, int item, const std::string& bitmap) {
    dialog->item(item).bitmap = bitmap;
}
