// Text fields that offer words while the user types, and two buttons: components that dialogs are built from.
// DLOG_register_ui_component (qdutilsint/dlog_comp/dlog_comp.h) registers them.
#pragma once
#include "qdutilsint/autocomplete/dictionary.h"
#include "qdutilsint/export.h"
#include "widgetry/dialogs/mt.h"

QDUTILSINT_EXPORT bool DLOG_allow_component();  // unless QDUI_DISABLE_DL_COMPONENTS was set at the first call
extern QDUTILSINT_EXPORT MT_TYPE DLOG_STRING, DLOG_STRING_ITI, DLOG_BUTTON, DLOG_CLOSE_BUTTON;

// Tells fields apart in recorded macros. Writes the text for the given data, and returns it.
using DLOG_sid_compute_cb_t = QDS::UString* (*)(QDS::UString* text, void* data);

enum DLOG_comp_property_t {  // for MT_ask_component_property and MT_set_component_property
    DLOG_comp_functions = 1,
    DLOG_comp_highlight = 2,
    DLOG_comp_label = 3,
    DLOG_comp_dimensionality = 4,
    DLOG_comp_value = 5,
    DLOG_comp_units_menu = 6,
    DLOG_comp_display_mode = 7,
    DLOG_comp_sync_with = 8,
    DLOG_comp_formula_menu = 9,
    DLOG_comp_function_menu = 10,
    DLOG_comp_simple_measures = 11,
    DLOG_comp_measurement = 12,
    DLOG_comp_message = 13,
    DLOG_comp_filter_function = 14,
    DLOG_comp_units_name_size = 15,
    DLOG_comp_units_cb = 16,
    DLOG_comp_unit_type = 17,
    DLOG_comp_activate = 18,  // of text fields
    DLOG_comp_measurement_data = 19,
    DLOG_comp_show_extended = 20,
    DLOG_comp_show_reference = 21
};

// ---- Text fields ----
constexpr int DLOG_string_size = 3469;  // bytes

struct DLOG_string_data_t {
    union {
        char* buffer = nullptr;  // of DLOG_STRING: DLOG_string_size bytes
        TEXT_s* text;            // of DLOG_STRING_ITI; where there is none, the field makes one, which the caller frees
    };
    DLOG__completion_tree* words = nullptr;  // of the field's own, beside those of the dictionaries
    DLOG__completion_tree* unit_words = nullptr;
    bool wide = false;
    QDS::GatewayUI::Autocomplete::AutocompleteOptions* options = nullptr;  // null: expressions, functions and units
    void* sid_data = nullptr;
    DLOG_sid_compute_cb_t sid_compute_cb = nullptr;
};

// Who shows the field, for recorded macros: a name that outlives it.
template <class Data> void DLOG_name_owner(Data* data, const char* name) {
    data->sid_data = const_cast<char*>(name);
    data->sid_compute_cb = [](QDS::UString* text, void* owner) { return &(*text = static_cast<const char*>(owner)); };
}

// The caller keeps the options, which must live as long as the field.
QDUTILSINT_EXPORT void DLOG_string_hijack_autocomplete_options(
    DLG_cb_data_s* dialog, int item, QDS::GatewayUI::Autocomplete::AutocompleteOptions* options);
// A chosen word activates the field at once.
QDUTILSINT_EXPORT void DLOG_string_set_allow_activate(DLG_cb_data_s* dialog, int item, bool on);

// ---- Buttons. Pressing one activates its item ----
struct DLOG_button_data_t {  // of DLOG_BUTTON, which shows or hides what stands beside it
    int unused[3] = {};
    bool shown = false;
};
