// Components: items that hold items. This is how they are used; mt_component_type.h tells how a type is written.
#pragma once
#include "widgetry/dialogs/mt_dialog.h"

using MT_TYPE = int;

// Their texts and options are static data.
enum MT_property_type {
    MT_prop_end = 0,
    MT_prop_text = 1,  // asking gives a copy for SM_free, or null; setting takes the characters
    // These four go by the address of the value.
    MT_prop_integer = 2,
    MT_prop_real = 3,
    MT_prop_logical = 4,
    MT_prop_choice = 5,  // the value of one of the options
    MT_prop_pointer = 6,
    MT_prop_bits = 7,  // of the options' values
    MT_prop_texts = 8
};
struct MT_property_option_s {  // a list of them ends with a null name
    const char* name;
    int value;
};
struct MT_component_property_s {  // as a dialog designer shows it
    int id;
    const char *name, *category;
    MT_property_type type;
    char flag = 0;
    const MT_property_option_s* options = nullptr;
};
inline constexpr MT_component_property_s MT_no_more_properties{-1, nullptr, nullptr, MT_prop_end};

MT_TYPE MT_ask_component_type(const std::string& class_id);                     // 0 when none is registered
const MT_component_property_s* MT_ask_component_type_properties(MT_TYPE type);  // null when it has no table
void* MT_create_component_data(MT_TYPE type);  // a value record; null when the type makes none
void MT_destroy_component_data(MT_TYPE type, void* value);

// The value record must outlive the component. One of another type than the component takes is an internal error.
MT_component_s* MT_create_component(MT_TYPE type, MT_data_t value);
void MT_destroy_component(MT_component_s* component);
void* MT_ask_component_property(MT_component_s* component, int id);
void MT_set_component_property(MT_component_s* component, int id, const void* value);

DLG_cb_data_s* MT_ask_component_dialog_data(const MT_component_s* component);  // null while no dialog shows it
MT_component_s* MT_ask_component(DLG_cb_data_s* dialog, int item);             // null when the item is none
// The dialog or part around the component, and the item there that holds it; null while no dialog shows it.
DLG_cb_data_s* MT_ask_component_parent_data(const MT_component_s* component, int* item);
int MT_ask_item_type(DLG_cb_data_s* dialog, int item);  // of a component, the type it was registered as

// Tells the item that holds the component. Where that has no such callback, the component around it tells its own.
int MT_dispatch_component_callback(MT_component_s* component, int reason, const QDUI_value_cb_s* value);
int MT_pass_on_component_callback(DLG_cb_data_s* dialog, MT_component_s* component, QDUI_value_cb_s* value);
