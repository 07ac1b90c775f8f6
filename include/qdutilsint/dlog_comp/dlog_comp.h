// The expression field, a component that other dialogs are built from. Text fields and buttons are in
// qdutilsint/text_fields/text_fields.h.
//
//   std::string formula = "width / 2";
//   DLOG_data_t depth{.show_units = true, .text = &formula};
//   if (mtDialogExtended("", "Slot", {{DLOG_EXPRESSION, "Depth", &depth}}) == MT_OK) cut(formula, depth.unit_type);
//
// The record is the caller's and must live as long as the dialog. What the user has typed is in it before a callback
// runs, and its bare numbers are in `unit_type`.
#pragma once
#include "modelstore/exp.h"
#include "modelstore/unit.h"
#include "qdutilsint/export.h"
#include "qdutilsint/text_fields/text_fields.h"
#include "widgetry/menus/dyn_pop.h"

QDUTILSINT_EXPORT void DLOG_register_ui_component();  // and those; once, before the first dialog
extern QDUTILSINT_EXPORT MT_TYPE DLOG_EXPRESSION;

constexpr int MAX_EXP_BUFSIZE = 3073;  // bytes

struct DLOG_data_t {
    char* formula = nullptr;  // of MAX_EXP_BUFSIZE bytes; the field refuses what doesn't fit
    bool show_units = false;  // the unit stands beside the field; DLOG_comp_set_unit_menu lets the user choose another
    int units_name_size = 0;  // how many characters of a unit are shown; 0 for all
    QDS::Part::Unit::MeasureRef dimensionality = MEASURE_LENGTH;
    QDS::Part::Unit::Type* unit_type = nullptr;  // null: that of the expression, else what the part prefers
    const char* name = nullptr;                  // of the field, for its identifier and for generated code
    QDS::EXP_generic* expression = nullptr;      // what is edited, if there is one already
    int (*text_cb)(DLG_cb_data_s* dialog, void* data, QDUI_value_cb_s* value) = nullptr;
    void* text_cb_data = nullptr;
    bool formula_in_field = false;  // a formula stays in sight to be edited, in place of its value
    const char* type = "Number";    // of the value: "Number", "String", "Integer" or "Boolean"
    bool formatted_allowed = false;
    void* sid_data = nullptr;
    bool sid_flag = false;
    DLOG_sid_compute_cb_t sid_compute_cb = nullptr;
    std::string* text = nullptr;  // in place of `formula`, for one of any length
};
QDUTILSINT_EXPORT void DLOG_comp_init_comp_data(DLOG_data_t* data);

enum DLOG_display_state_t {
    USER_STRING_DISPLAY = 0,       // what the user typed
    LOCKED_FORMULA_DISPLAY = 1,    // the value of a formula
    LOCKED_MEASURE_DISPLAY = 2,    // the value of a measurement
    LOCKED_JQ_DISPLAY = 3,         // an expression that a rule decides about
    ApplicationControlled = 4,     // see DLOG_comp_set_application_state
    LOCKED_EXP_DISPLAY = 5,        // an expression that is locked
    UNLOCKED_FORMULA_DISPLAY = 6,  // a formula, to be edited in the field
    DLOG_no_display_state = 7,     // there is no such field
    TABLE_LOCKED_EXP_DISPLAY = 8   // an expression that a parameter table decides about
};
enum DLOG_measurement_state_t { MEASUREMENT_ACTIVE = 0, MEASUREMENT_WARNING = 1, MEASUREMENT_DISABLED = 2 };

// A null dialog or an item that is no component is left alone.
QDUTILSINT_EXPORT void DLOG_comp_set_comp_data(DLG_cb_data_s* dialog, int item, DLOG_data_t* data);
QDUTILSINT_EXPORT void DLOG_comp_set_formula(DLG_cb_data_s* dialog, int item, const char* formula);
QDUTILSINT_EXPORT void DLOG_comp_set_dimensionality(DLG_cb_data_s* dialog, int item,
                                                    QDS::Part::Unit::MeasureRef measure);
QDUTILSINT_EXPORT QDS::Part::Unit::MeasureRef DLOG_comp_ask_dimensionality(DLG_cb_data_s* dialog, int item);
QDUTILSINT_EXPORT void DLOG_comp_set_unit_type(DLG_cb_data_s* dialog, int item, tag_t unit);
QDUTILSINT_EXPORT tag_t DLOG_comp_ask_unit_type(DLG_cb_data_s* dialog, int item);
QDUTILSINT_EXPORT void DLOG_comp_set_unit_menu(DLG_cb_data_s* dialog, int item, bool enabled);
QDUTILSINT_EXPORT void DLOG_comp_set_unit_name_size(DLG_cb_data_s* dialog, int item, int size);
// Whether the dialog hears of another unit as it does of another value.
QDUTILSINT_EXPORT void DLOG_comp_set_units_activate_cb(DLG_cb_data_s* dialog, int item, bool on);
QDUTILSINT_EXPORT void DLOG_comp_set_display_state(DLG_cb_data_s* dialog, int item, DLOG_display_state_t state);
QDUTILSINT_EXPORT DLOG_display_state_t DLOG_comp_ask_display_state(DLG_cb_data_s* dialog, int item);
// The application shows what it likes. The state is its own number; texts may be null.
QDUTILSINT_EXPORT void DLOG_comp_set_application_state(DLG_cb_data_s* dialog, int item, int state, const char* tooltip,
                                                       const char* bitmap, bool allow_edit);
QDUTILSINT_EXPORT bool DLOG_comp_ask_application_state(DLG_cb_data_s* dialog, int item, int* state,
                                                       const char** tooltip, const char** bitmap, bool* allow_edit);
QDUTILSINT_EXPORT void DLOG_comp_insert_into_formula_field(DLG_cb_data_s* dialog, int item, QDS::UString text);
QDUTILSINT_EXPORT bool DLOG_comp_formula_is_complex(const QDS::UString& text);  // more than a constant
QDUTILSINT_EXPORT void DLOG_comp_sync(DLG_cb_data_s* from, int from_item, DLG_cb_data_s* to, int to_item);
QDUTILSINT_EXPORT void DLOG_update_comp_string_indentifier(DLG_cb_data_s* dialog, int item, const char* text,
                                                           const char* identifier);

// An application may put a menu of its own in place of the standard one, or add to that.
using DLOG_popup_menu_cb_t = DYN_POP_manager_list_s* (*)(DLG_cb_data_s* dialog, int item, void* data);
QDUTILSINT_EXPORT void DLOG_comp_set_popup_menu_cb(DLG_cb_data_s* dialog, int item, DLOG_popup_menu_cb_t callback,
                                                   void* data);
QDUTILSINT_EXPORT DYN_POP_manager_list_s* DLOG_comp_ask_default_menu(DLG_cb_data_s* dialog, int item);
