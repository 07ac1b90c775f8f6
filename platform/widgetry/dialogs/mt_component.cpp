#include "widgetry/dialogs/mt_component.h"

#include "corebase/error.h"
#include "widgetry/dialogs/mt_internal.h"

void* MT_create_component_data(MT_TYPE type) {
    return reinterpret_cast<void*>(MT_call_component_function(type, MT_fn_create_data).value_or(0));
}
void MT_destroy_component_data(MT_TYPE type, void* value) {
    if (value) MT_call_component_function(type, MT_fn_destroy_data, {reinterpret_cast<MT_word_t>(value)});
}

MT_component_s* MT_create_component(MT_TYPE type, MT_data_t value) {
    if (!MT__takes_value(type, value)) ERROR_internal(MT__source, __LINE__, "The component takes another value record");
    const auto address = reinterpret_cast<MT_word_t>(MT_ask_address(value));
    auto* component =
        reinterpret_cast<MT_component_s*>(MT_call_component_function(type, MT_fn_create, {address}).value());
    component->header.type = type;
    return component;
}
void MT_destroy_component(MT_component_s* component) {
    if (component) MT__call(component, MT_fn_destroy);
}

void* MT_ask_component_property(MT_component_s* component, int id) {
    return reinterpret_cast<void*>(MT__call(component, MT_fn_ask_property, id).value_or(0));
}
void MT_set_component_property(MT_component_s* component, int id, const void* value) {
    MT__call(component, MT_fn_set_property, id, value);
}

DLG_cb_data_s* MT_ask_component_dialog_data(const MT_component_s* component) {
    return component ? component->dialog() : nullptr;
}
MT_component_s* MT_ask_component(DLG_cb_data_s* dialog, int item) {
    const auto& part = dialog->item(item).part;
    return part ? part->component : nullptr;
}
DLG_cb_data_s* MT_ask_component_parent_data(const MT_component_s* component, int* item) {
    const DLG_cb_data_s* part = MT_ask_component_dialog_data(component);
    if (!part) return nullptr;
    if (item) *item = part->owner_item;
    return part->owner;
}
int MT_ask_item_type(DLG_cb_data_s* dialog, int item) {
    const MT_component_s* component = MT_ask_component(dialog, item);
    return component ? component->header.type : dialog->item(item).kind;
}

int MT_dispatch_component_callback(MT_component_s* component, int reason, const QDUI_value_cb_s* value) {
    const DLG_cb_data_s* part = MT_ask_component_dialog_data(component);
    if (!part) return 0;
    MT__call(component, MT_fn_store);
    QDUI_value_cb_s told = value ? *value : QDUI_value_cb_s();
    told.reason = reason;
    told.inner_item = told.item;
    if (const auto answer = MT_run_callbacks(part->owner, part->owner_item, &told)) return *answer;
    return part->owner->component ? MT_dispatch_component_callback(part->owner->component, reason, &told) : 0;
}
int MT_pass_on_component_callback(DLG_cb_data_s*, MT_component_s* component, QDUI_value_cb_s* value) {
    return MT_dispatch_component_callback(component, value->reason, value);
}
