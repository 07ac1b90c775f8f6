// The working record of an expression field, and what the files of the component do with it:
//   expression_field.cpp  its life and its items     indicator.cpp       how it looks: button, tooltip, locks
//   value_entry.cpp       what its text means        units_menu.cpp      the unit that its value is in
//   popup_menu.cpp        other ways to fill it      properties.cpp      what its dialog can ask and set
//   designer.cpp          what dialog designers ask  references.cpp      the ways that lead to expressions
//   feature_parameter.cpp the way to a parameter of a picked feature
#pragma once
#include "qdutilsint/autocomplete/dlog_tools.h"
#include "qdutilsint/dlog_comp/dlog_comp.h"
#include "src/text_fields/components.h"

extern const MT_property_option_s DLOG__measures[];

struct DLOG__comp_ui_data_t final : MT_component_s {
    using Value = DLOG_data_t;
    explicit DLOG__comp_ui_data_t(DLOG_data_t* data);
    ~DLOG__comp_ui_data_t() override;
    void describe(MT_item_s* item) override;
    MT_items items() override;
    void refresh() override;
    void store() override;
    void* ask_property(int id) override;
    void set_property(int id, const void* value) override;
    bool ask_flag() override { return false; }
    int main_item() override;
    const char* ask_text() override;
    void set_value(const MT_data_t& from) override;
    void change_label(const char* text) override;
    void change_sensitivity(bool on) override;
    void change_editability(bool on) override;

    DLOG_data_t* comp_data = nullptr;

    std::string label, identifier = "CurrentParm";
    std::string formula;          // as it was typed or inserted
    std::string value;            // what parsing made of it
    std::string display;          // what stands in the text item: one of the two
    bool value_is_stale = false;  // typing doesn't parse

    QDS::GatewayUI::Autocomplete::AutocompleteOptions options;
    DLOG__completion_data_t completion{};

    KQ_UNIT_MEASURE_TYPE_e measure = MEASURE_UNKNOWN;  // until a part has told the units
    QDS::Part::Unit::TypeRef unit;                     // that the value is in; none without a measure
    QDS::Part::Unit::TypeRefVector units;
    int unit_index = 0;  // in the menu
    int units_name_size = 0;

    DLOG_display_state_t display_state = USER_STRING_DISPLAY;
    bool plain = true;  // neither a measurement nor the application's
    bool tooltip_from_formula = false;
    struct {
        int state = 0;
        std::optional<std::string> tooltip, bitmap;
        bool allow_edit = false;
    } application;

    bool sensitive = true, editable = true;  // as far as the toolkit is concerned
    bool completes = true;                   // not while a program fills the field
    bool units_menu = false, units_cb = false, formula_menu = true, function_menu = true, simple_measures = false;
    bool show_extended = true, show_reference = true;
    int measurement = MEASUREMENT_ACTIVE;
    std::string measurement_message;
    const void *filter_function = nullptr, *measurement_data = nullptr;
    DLOG_popup_menu_cb_t popup_menu_cb = nullptr;
    void* popup_menu_data = nullptr;

    bool show_units = false;  // as long as the field lives, whatever its record says later
    int item_flag = 1, width = 0;
};

// ---- Its items ----
enum { DLOG_indicator_item = 1, DLOG_units_item = 2 };  // then the text item, or in place of the units
int DLOG__comp_ask_text_item(const DLOG__comp_ui_data_t* ui);
tag_t DLOG__comp_ask_part(const DLOG__comp_ui_data_t* ui);  // that formulas are evaluated in
inline KQ_UNIT_MEASURE_TYPE_e DLOG__comp_ask_measure(const DLOG__comp_ui_data_t* ui) {
    return ui->comp_data->dimensionality.GetKqUnitMeasureType();
}
// Null unless the item is an expression field.
DLOG__comp_ui_data_t* DLOG__comp_ask_ui_data(DLG_cb_data_s* dialog, int item);
void DLOG__comp_set_label(DLOG__comp_ui_data_t* ui, const std::string& label);

// ---- Values ----
constexpr int DLOG_most_formula_characters = 1024;            // that the editor of extended text gives a field
std::string DLOG__comp_ask_formula(const DLOG_data_t* data);  // the caller's
void DLOG__comp_store_formula(const DLOG_data_t* data, const std::string& text);
bool DLOG__comp_has_room(const DLOG__comp_ui_data_t* ui, const std::string& text);  // false: the user was told
// None for a type of the caller's own, which is parsed as a number.
std::optional<QDS::EXP_generic::Type> DLOG__comp_ask_type(const DLOG__comp_ui_data_t* ui);
bool DLOG__comp_is_literal(QDS::EXP_generic::Type type, const std::string& text);  // rather than a formula
enum class DLOG__parsed_t { no_value, literal, formula };
// Writes the value: the text itself when it has none.
DLOG__parsed_t DLOG__comp_parse_value(DLOG__comp_ui_data_t* ui, const std::string& text);
QDS::Formula::Value DLOG__comp_evaluate(const DLOG__comp_ui_data_t* ui, const std::string& text);
void DLOG__comp_display_value(DLOG__comp_ui_data_t* ui);  // or the formula, where that stays in sight
std::optional<DLOG_display_state_t> DLOG__comp_ask_lock(const DLOG__comp_ui_data_t* ui);  // of its expression
const std::string& DLOG__comp_ask_text(const DLOG__comp_ui_data_t* ui);                   // what its caller gets
// The whole text. One that the caller has no room for is refused.
void DLOG__comp_apply_text(DLOG__comp_ui_data_t* ui, const std::string& text);
void DLOG__comp_insert_text(DLOG__comp_ui_data_t* ui, const std::string& text);   // where the cursor is, if it can be
void DLOG__comp_insert_value(DLOG__comp_ui_data_t* ui, const std::string& text);  // the same, or in place of a constant
void DLOG__comp_make_constant(DLOG__comp_ui_data_t* ui);
int DLOG__comp_notify_value(DLOG__comp_ui_data_t* ui);  // tells the dialog
int DLOG__comp_text_changed(DLG_cb_data_s* part, DLOG__comp_ui_data_t* ui, QDUI_value_cb_s* value);
void DLOG__comp_remember_value(DLOG__comp_ui_data_t* ui);

// ---- Units ----
void DLOG__comp_init_units(DLOG__comp_ui_data_t* ui);
MT_rows DLOG__comp_build_unit_list(const DLOG__comp_ui_data_t* ui);
bool DLOG__comp_has_units(const DLOG__comp_ui_data_t* ui);
void DLOG__comp_unit_changed(DLG_cb_data_s* part, DLOG__comp_ui_data_t* ui, QDUI_value_cb_s* value);
// Leaves the texts alone. Where the unit isn't in the menu, that shows its first one.
void DLOG__comp_show_unit(DLOG__comp_ui_data_t* ui, QDS::Part::Unit::TypeRef unit);
void DLOG__comp_set_dimensionality(DLOG__comp_ui_data_t* ui, QDS::Part::Unit::MeasureRef measure);
void DLOG__comp_set_unit_type(DLOG__comp_ui_data_t* ui, const QDS::Part::Unit::Type* unit);
void DLOG__comp_set_units_name_size(DLOG__comp_ui_data_t* ui, int size);
void DLOG__comp_set_units_menu(DLOG__comp_ui_data_t* ui, bool enabled);  // whether the user may choose

// ---- Looks. Nothing happens while no dialog shows the field ----
bool DLOG__comp_is_editable(const DLOG__comp_ui_data_t* ui);
bool DLOG__comp_is_locked(const DLOG__comp_ui_data_t* ui);
void DLOG__comp_refresh_text_item(DLOG__comp_ui_data_t* ui);
void DLOG__comp_update_editability(DLOG__comp_ui_data_t* ui);
void DLOG__comp_update_indicator(DLOG__comp_ui_data_t* ui);  // and the editability, from the display state
void DLOG__comp_update_tooltip(DLOG__comp_ui_data_t* ui);    // the indicator warns of a formula that can't be read
void DLOG__comp_show_text(DLOG__comp_ui_data_t* ui);         // all of these

// ---- The menu ----
DYN_POP_manager_list_s* DLOG__comp_build_menu(DLOG__comp_ui_data_t* ui);
int DLOG__comp_open_menu(DLG_cb_data_s* part, DLOG__comp_ui_data_t* ui, QDUI_value_cb_s* value);
bool DLOG__comp_may_measure(const DLOG__comp_ui_data_t* ui);
void DLOG__comp_measure(DLOG__comp_ui_data_t* ui);
void DLOG__comp_formula_editor(DLOG__comp_ui_data_t* ui);
void DLOG__comp_function_builder(DLOG__comp_ui_data_t* ui);
void DLOG__comp_extended_text(DLOG__comp_ui_data_t* ui);
void DLOG__comp_select_parameter(DLOG__comp_ui_data_t* ui);
void DLOG__comp_attribute_expression(DLOG__comp_ui_data_t* ui, bool of_object);  // else of the part
void DLOG__comp_interpart_expression(DLOG__comp_ui_data_t* ui);
void DLOG__comp_formatted_expression(DLOG__comp_ui_data_t* ui);

// ---- Tables ----
const MT_component_property_s* DLOG__comp_ask_properties();
const MT_component_functions& DLOG__comp_ask_designer_functions();
