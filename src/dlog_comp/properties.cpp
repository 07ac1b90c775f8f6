// The properties of an expression field, and the functions that its dialog calls.
#include <algorithm>

#include "corebase/error.h"
#include "corebase/sm.h"
#include "src/dlog_comp/expression_field.h"

using QDS::Part::Unit::MeasureRef;
using ui_data_t = DLOG__comp_ui_data_t;

// ---- What a dialog designer offers to choose from ----
const MT_property_option_s DLOG__measures[] = {{"MEASURE_ACCELERATION", MEASURE_ACCELERATION},
                                               {"MEASURE_ANGLE", MEASURE_ANGLE},
                                               {"MEASURE_ANGULAR_ACCELERATION", MEASURE_ANGULAR_ACCELERATION},
                                               {"MEASURE_ANGULAR_VELOCITY", MEASURE_ANGULAR_VELOCITY},
                                               {"MEASURE_AREA", MEASURE_AREA},
                                               {"MEASURE_CONVECTION_COEFF", MEASURE_CONVECTION_COEFF},
                                               {"MEASURE_FATIGUE_LIFE", MEASURE_FATIGUE_LIFE},
                                               {"MEASURE_FATIGUE_STRENGTH_COEFF", MEASURE_FATIGUE_STRENGTH_COEFF},
                                               {"MEASURE_FORCE", MEASURE_FORCE},
                                               {"MEASURE_FORCE_PER_AREA", MEASURE_FORCE_PER_AREA},
                                               {"MEASURE_FORCE_PER_LENGTH", MEASURE_FORCE_PER_LENGTH},
                                               {"MEASURE_HEAT_FLUX", MEASURE_HEAT_FLUX},
                                               {"MEASURE_HEAT_FLOW", MEASURE_HEAT_FLOW},
                                               {"MEASURE_THERMAL_ENERGY", MEASURE_THERMAL_ENERGY},
                                               {"MEASURE_LENGTH", MEASURE_LENGTH},
                                               {"MEASURE_MASS", MEASURE_MASS},
                                               {"MEASURE_MASS_DENSITY", MEASURE_MASS_DENSITY},
                                               {"MEASURE_MOMENT", MEASURE_MOMENT},
                                               {"MEASURE_SPECIFIC_HEAT", MEASURE_SPECIFIC_HEAT},
                                               {"MEASURE_STRAIN", MEASURE_STRAIN},
                                               {"MEASURE_STRAIN_ENERGY", MEASURE_STRAIN_ENERGY},
                                               {"MEASURE_STRAIN_ENERGY_DENSITY", MEASURE_STRAIN_ENERGY_DENSITY},
                                               {"MEASURE_STRESS", MEASURE_STRESS},
                                               {"MEASURE_TEMPERATURE", MEASURE_TEMPERATURE},
                                               {"MEASURE_THERMAL_CONDUCTIVITY", MEASURE_THERMAL_CONDUCTIVITY},
                                               {"MEASURE_THERMAL_EXPANSION_COEFF", MEASURE_THERMAL_EXPANSION_COEFF},
                                               {"MEASURE_TIME", MEASURE_TIME},
                                               {"MEASURE_UNITLESS", MEASURE_UNITLESS},
                                               {"MEASURE_VELOCITY", MEASURE_VELOCITY},
                                               {"MEASURE_VOLUME", MEASURE_VOLUME},
                                               {nullptr, 0}};
static const MT_property_option_s measurement_states[] = {{"MEASUREMENT_ACTIVE", MEASUREMENT_ACTIVE},
                                                          {"MEASUREMENT_WARNING", MEASUREMENT_WARNING},
                                                          {"MEASUREMENT_DISABLED", MEASUREMENT_DISABLED},
                                                          {nullptr, 0}};
// ApplicationControlled is missing on purpose of the setter below: it needs a tooltip, bitmap and
// edit flag with it, so DLOG_comp_set_application_state is the way to it.
static const MT_property_option_s display_states[] = {{"USER_STRING_DISPLAY", USER_STRING_DISPLAY},
                                                      {"LOCKED_FORMULA_DISPLAY", LOCKED_FORMULA_DISPLAY},
                                                      {"LOCKED_MEASURE_DISPLAY", LOCKED_MEASURE_DISPLAY},
                                                      {"LOCKED_JQ_DISPLAY", LOCKED_JQ_DISPLAY},
                                                      {"LOCKED_EXP_DISPLAY", LOCKED_EXP_DISPLAY},
                                                      {"UNLOCKED_FORMULA_DISPLAY", UNLOCKED_FORMULA_DISPLAY},
                                                      {"TABLE_LOCKED_EXP_DISPLAY", TABLE_LOCKED_EXP_DISPLAY},
                                                      {nullptr, 0}};

// ---- Asking and setting ----
template <auto member> static void* ask_address(ui_data_t* ui) { return &(ui->*member); }
// The member decides the type that is read, so the caller has to pass the address of exactly that
// type, a bool for a bool and an int for an int. It only stores: a property that changes what is
// in sight needs a setter of its own that refreshes the field.
template <auto member> static void store(ui_data_t* ui, const void* value) {
    using Value = std::remove_reference_t<decltype(ui->*member)>;
    ui->*member = *static_cast<const Value*>(value);
}
// Points into the caller's record, not into the field. After DLOG_comp_set_comp_data the answer is
// another address, so it shouldn't be kept.
template <auto member> static void* ask_data_address(ui_data_t* ui) { return &(ui->comp_data->*member); }
// For texts, which are handed out as a copy instead of the address of the field's own string.
template <auto member> static void* ask_copy(ui_data_t* ui) { return DLOG__copy_property(ui->*member); }
// Stands in for properties that can only be set; asking for one gives null.
static void* ask_nothing(ui_data_t*) { return nullptr; }

// Null counts as an empty text, so setting a text property to null clears it.
static std::string to_text(const void* value) { return value ? static_cast<const char*>(value) : ""; }
// Unlike to_text this can't take null: the value has to point to a T.
template <class T> static T to(const void* value) { return *static_cast<const T*>(value); }

// Stores the formula that the field ended up with rather than the value passed in, because
// DLOG__comp_apply_text refuses a text that the caller's record has no room for.
static void set_value(ui_data_t* ui, const void* value) {
    DLOG__comp_apply_text(ui, to_text(value));
    DLOG__comp_store_formula(ui->comp_data, ui->formula);
}
// Answers from the caller's record, not from the field's own formula, and as a newly made copy.
static void* ask_value(ui_data_t* ui) { return SM_string_copy(DLOG__comp_ask_formula(ui->comp_data).c_str()); }

// The indicator has to follow at once, since it also works out the plain flag and the editability
// from the new state.
static void set_display_state(ui_data_t* ui, const void* value) {
    ui->display_state = to<DLOG_display_state_t>(value);
    DLOG__comp_update_indicator(ui);
}

// Makes this field look like another one: texts, display state, application settings and unit. Its
// own record, menu options and callbacks stay. A locked field ignores the request.
static void sync(ui_data_t* ui, const void* value) {
    const auto* source = static_cast<const ui_data_t*>(value);
    // The room is checked up front because the members are copied directly below, without the
    // check that DLOG__comp_apply_text makes. Refusing here leaves the field wholly unchanged
    // instead of half copied.
    if (!source || DLOG__comp_is_locked(ui) || !DLOG__comp_has_room(ui, source->formula)) return;
    ui->display = source->display;
    ui->value = source->value;
    ui->formula = source->formula;
    ui->value_is_stale = source->value_is_stale;
    ui->display_state = source->display_state;
    ui->application = source->application;
    DLOG__comp_show_unit(ui, source->unit);
    // Comes last, as it draws the text, indicator and tooltip from the members copied above.
    DLOG__comp_show_text(ui);
}

// The flag is a template argument so that each one gets a plain function of its own, which the
// table can hold as a pointer.
template <int which> static void* ask_completion_flag(ui_data_t* ui) {
    return DLOG__completion_flag_address(&ui->completion, which);
}
template <int which> static void set_completion_flag(ui_data_t* ui, const void* value) {
    DLOG__set_completion_flag(&ui->completion, which, static_cast<const bool*>(value));
}

// ---- The table ----
namespace {
// The toolkit's description of a property together with the two functions that carry it out. They
// are plain function pointers, so the lambdas in the table can't capture anything.
struct DLOG__comp_property_s : MT_component_property_s {
    void* (*ask)(ui_data_t*);
    void (*set)(ui_data_t*, const void* value);
};
}  // namespace

// A row for a bool of the field that needs nothing done when it changes. One that must update the
// dialog, such as the units menu, is written out with its own setter.
template <auto member> static DLOG__comp_property_s option(int id, const char* name, const char* category) {
    return {{id, name, category, MT_prop_logical}, ask_address<member>, store<member>};
}

// The one place where a property is defined: designers, ask_property and set_property all work
// from it. It is built on first use and never changed, so pointers to its rows stay good. What the
// value points to differs from row to row, and a setter has to match what its callers pass.
static const std::vector<DLOG__comp_property_s>& properties() {
    static const std::vector<DLOG__comp_property_s> table{
        {{DLOG_comp_label, "Label", "Presentation", MT_prop_text},
         ask_copy<&ui_data_t::label>,
         [](ui_data_t* ui, const void* value) { DLOG__comp_set_label(ui, to_text(value)); }},
        {{DLOG_comp_value, "Value", "Value", MT_prop_text}, ask_value, set_value},
        {{DLOG_comp_dimensionality, "Dimensionality", "Value", MT_prop_choice, 0, DLOG__measures},
         ask_data_address<&DLOG_data_t::dimensionality>,
         [](ui_data_t* ui, const void* value) { DLOG__comp_set_dimensionality(ui, to<MeasureRef>(value)); }},
        {{DLOG_comp_unit_type, "Unit Type", "Value", MT_prop_pointer, 1, nullptr},
         ask_data_address<&DLOG_data_t::unit_type>,
         [](ui_data_t* ui, const void* value) {
             // Here the value is the unit itself, while the dimensionality above is passed as the
             // address of a MeasureRef. Asking for the unit type gives the address of the record's
             // pointer, so it takes one more step to reach the unit.
             DLOG__comp_set_unit_type(ui, static_cast<const QDS::Part::Unit::Type*>(value));
         }},
        {{DLOG_comp_functions, "Functions?", "Options", MT_prop_logical},
         ask_completion_flag<DLOG_list_functions>,
         set_completion_flag<DLOG_list_functions>},
        {{DLOG_comp_highlight, "Highlight?", "Options", MT_prop_logical},
         ask_completion_flag<DLOG_highlight_objects>,
         set_completion_flag<DLOG_highlight_objects>},
        {{DLOG_comp_units_menu, "Units Menu?", "Options", MT_prop_logical},
         ask_address<&ui_data_t::units_menu>,
         [](ui_data_t* ui, const void* value) { DLOG__comp_set_units_menu(ui, to<bool>(value)); }},
        option<&ui_data_t::formula_menu>(DLOG_comp_formula_menu, "Formula Menu?", "Options"),
        option<&ui_data_t::function_menu>(DLOG_comp_function_menu, "Function Menu?", "Options"),
        option<&ui_data_t::units_cb>(DLOG_comp_units_cb, "Units CB?", "Options"),
        {{DLOG_comp_measurement, "Measurement?", "Measurement", MT_prop_choice, 0, measurement_states},
         ask_address<&ui_data_t::measurement>,
         store<&ui_data_t::measurement>},
        {{DLOG_comp_message, "Message", "Measurement", MT_prop_text},
         ask_copy<&ui_data_t::measurement_message>,
         [](ui_data_t* ui, const void* value) { ui->measurement_message = to_text(value); }},
        option<&ui_data_t::simple_measures>(DLOG_comp_simple_measures, "Simple Measures?", "Measurement"),
        {{DLOG_comp_display_mode, "Display Mode", "Runtime", MT_prop_choice, 0, display_states},
         ask_address<&ui_data_t::display_state>,
         set_display_state},
        {{DLOG_comp_filter_function, "Filter Function", "Runtime", MT_prop_pointer, 1, nullptr},
         ask_nothing,
         [](ui_data_t* ui, const void* value) { ui->filter_function = value; }},
        {{DLOG_comp_units_name_size, "Units name size", "Runtime", MT_prop_integer},
         ask_address<&ui_data_t::units_name_size>,
         [](ui_data_t* ui, const void* value) { DLOG__comp_set_units_name_size(ui, to<int>(value)); }},
        {{DLOG_comp_sync_with, "Sync", "Runtime", MT_prop_pointer}, ask_nothing, sync},
        option<&ui_data_t::show_extended>(DLOG_comp_show_extended, "Show Extended?", "Value"),
        option<&ui_data_t::show_reference>(DLOG_comp_show_reference, "Show Reference?", "Value"),
        {{DLOG_comp_measurement_data, nullptr, nullptr, MT_prop_pointer},  // not for designers
         ask_nothing,
         [](ui_data_t* ui, const void* value) { ui->measurement_data = value; }}};
    return table;
}

// The list for the toolkit, made once. Its rows are copies of the base part only, without the ask
// and set functions, because the toolkit steps through an array of plain descriptions.
const MT_component_property_s* DLOG__comp_ask_properties() {
    static const std::vector<MT_component_property_s> shown = [] {
        std::vector<MT_component_property_s> result;
        // A row without a name is dropped here, but find_property still finds it by its number.
        std::ranges::copy_if(properties(), std::back_inserter(result), &MT_component_property_s::name);
        // The array is handed out as a bare pointer, so the end marker is what tells a reader
        // where to stop.
        result.push_back(MT_no_more_properties);
        return result;
    }();
    return shown.data();
}

// Searches the whole table. An unknown number fails the check and gives null, which ask_property
// passes on and set_property ignores.
static const DLOG__comp_property_s* find_property(int id) {
    const auto found = std::ranges::find(properties(), id, &MT_component_property_s::id);
    return ERROR_check(found != properties().end(), DLOG_source, "false") ? &*found : nullptr;
}
void* ui_data_t::ask_property(int id) {
    const auto* property = find_property(id);
    return property ? property->ask(this) : nullptr;
}
void ui_data_t::set_property(int id, const void* value) {
    if (const auto* property = find_property(id)) property->set(this, value);
}

// ---- For the dialog ----
void DLOG_comp_init_comp_data(DLOG_data_t* data) { *data = {.sid_compute_cb = data->sid_compute_cb}; }

// The way in for most setters below. An item that isn't an expression field is quietly ignored.
// Values are passed as the address of the caller's argument, which lives only during the call, so
// a setter that needs one later has to copy it.
static void set(DLG_cb_data_s* dialog, int item, int property, const void* value) {
    if (ui_data_t* ui = DLOG__comp_ask_ui_data(dialog, item)) ui->set_property(property, value);
}

// Only the pointer is exchanged: the texts and units in sight stay as they are. The record has to
// live for as long as the field works with it.
void DLOG_comp_set_comp_data(DLG_cb_data_s* dialog, int item, DLOG_data_t* data) {
    if (ui_data_t* ui = DLOG__comp_ask_ui_data(dialog, item)) ui->comp_data = data;
}
// A null formula empties the field. One that is too long for the record is refused, and the record
// keeps the formula that the field had.
void DLOG_comp_set_formula(DLG_cb_data_s* dialog, int item, const char* formula) {
    set(dialog, item, DLOG_comp_value, formula);
}
void DLOG_comp_set_dimensionality(DLG_cb_data_s* dialog, int item, MeasureRef measure) {
    set(dialog, item, DLOG_comp_dimensionality, &measure);
}
// Answers an empty reference if the item isn't an expression field.
MeasureRef DLOG_comp_ask_dimensionality(DLG_cb_data_s* dialog, int item) {
    const ui_data_t* ui = DLOG__comp_ask_ui_data(dialog, item);
    return ui ? ui->comp_data->dimensionality : MeasureRef();
}
// Turns the tag into the unit and passes that pointer itself, as the property expects, not its
// address.
void DLOG_comp_set_unit_type(DLG_cb_data_s* dialog, int item, tag_t unit) {
    set(dialog, item, DLOG_comp_unit_type, TAG_ask<QDS::Part::Unit::Type>(unit));
}
// Tells the unit type in the caller's record, which need not be the unit that the menu shows.
tag_t DLOG_comp_ask_unit_type(DLG_cb_data_s* dialog, int item) {
    const ui_data_t* ui = DLOG__comp_ask_ui_data(dialog, item);
    return ui ? OM_ask_object_tag(ui->comp_data->unit_type) : NULL_TAG;
}
void DLOG_comp_set_unit_menu(DLG_cb_data_s* dialog, int item, bool enabled) {
    set(dialog, item, DLOG_comp_units_menu, &enabled);
}
void DLOG_comp_set_unit_name_size(DLG_cb_data_s* dialog, int item, int size) {
    set(dialog, item, DLOG_comp_units_name_size, &size);
}
void DLOG_comp_set_units_activate_cb(DLG_cb_data_s* dialog, int item, bool on) {
    set(dialog, item, DLOG_comp_units_cb, &on);
}

// ApplicationControlled fails the check and changes nothing, because it would come without the
// settings that belong to it.
void DLOG_comp_set_display_state(DLG_cb_data_s* dialog, int item, DLOG_display_state_t state) {
    if (ERROR_check(state != ApplicationControlled, DLOG_source, "display_state != ApplicationControlled"))
        set(dialog, item, DLOG_comp_display_mode, &state);
}
// DLOG_no_display_state tells the caller that the item is no expression field.
DLOG_display_state_t DLOG_comp_ask_display_state(DLG_cb_data_s* dialog, int item) {
    const ui_data_t* ui = DLOG__comp_ask_ui_data(dialog, item);
    return ui ? ui->display_state : DLOG_no_display_state;
}

// Hands the look of the field to the application: its own number, tooltip and bitmap, and whether
// typing is allowed. The number isn't interpreted here, only kept for
// DLOG_comp_ask_application_state.
void DLOG_comp_set_application_state(DLG_cb_data_s* dialog, int item, int state, const char* tooltip,
                                     const char* bitmap, bool allow_edit) {
    ui_data_t* ui = DLOG__comp_ask_ui_data(dialog, item);
    if (!ui) return;
    // This has to be asked before display_state changes, as the answer depends on the old state. A
    // field that was read-only and stays so takes what it displays as its formula: if p1*2 is
    // shown as its value 50, the formula becomes 50 too.
    if (!DLOG__comp_is_editable(ui) && !allow_edit) {
        DLOG__comp_display_value(ui);
        ui->formula = ui->display;
        DLOG__comp_refresh_text_item(ui);
    }
    ui->display_state = ApplicationControlled;
    ui->application.state = state;
    // Null and an empty text are kept apart. A null bitmap falls back to the arrow, while an empty
    // one is passed to the toolkit as it is.
    ui->application.tooltip = tooltip ? std::optional<std::string>(tooltip) : std::nullopt;
    ui->application.bitmap = bitmap ? std::optional<std::string>(bitmap) : std::nullopt;
    ui->application.allow_edit = allow_edit;
    // Brings the button, the plain flag and the editability in line with the new state, so it must
    // follow the assignments above.
    DLOG__comp_update_indicator(ui);
}
// All four results are written in every case, as zero, null or false when the field isn't under
// the application's control. The texts point into the field's own strings: they last until the
// next change of its application settings or the end of the field, so a caller that needs them
// longer must copy them.
bool DLOG_comp_ask_application_state(DLG_cb_data_s* dialog, int item, int* state, const char** tooltip,
                                     const char** bitmap, bool* allow_edit) {
    const ui_data_t* ui = DLOG__comp_ask_ui_data(dialog, item);
    const bool holds = ui && ui->display_state == ApplicationControlled;
    // Null stands for a text that the application never gave, so it can be told apart from an
    // empty one.
    const auto text = [=](const std::optional<std::string>& text) { return holds && text ? text->c_str() : nullptr; };
    *state = holds ? ui->application.state : 0;
    *tooltip = holds ? text(ui->application.tooltip) : nullptr;
    *bitmap = holds ? text(ui->application.bitmap) : nullptr;
    *allow_edit = holds && ui->application.allow_edit;
    return holds;
}

// The field works with locale text throughout, hence the conversion.
void DLOG_comp_insert_into_formula_field(DLG_cb_data_s* dialog, int item, QDS::UString text) {
    if (ui_data_t* ui = DLOG__comp_ask_ui_data(dialog, item)) DLOG__comp_insert_text(ui, text.to_locale());
}
// The target receives the source field itself as the value and copies from it during the call, so
// no lasting link arises: later changes to the source need another call. Nothing happens unless
// both items are expression fields.
void DLOG_comp_sync(DLG_cb_data_s* from, int from_item, DLG_cb_data_s* to, int to_item) {
    if (const ui_data_t* source = DLOG__comp_ask_ui_data(from, from_item))
        set(to, to_item, DLOG_comp_sync_with, source);
}
// A null callback brings the standard menu back. The data is handed to the callback untouched each
// time the menu opens, so it has to stay valid until then.
void DLOG_comp_set_popup_menu_cb(DLG_cb_data_s* dialog, int item, DLOG_popup_menu_cb_t callback, void* data) {
    ui_data_t* ui = DLOG__comp_ask_ui_data(dialog, item);
    if (!ui) return;
    ui->popup_menu_cb = callback;
    ui->popup_menu_data = data;
}
// Lets a callback of the application start from the standard entries and change them by their
// numbers. It builds the menu directly, without going through the callback, so calling it from
// there doesn't recurse.
DYN_POP_manager_list_s* DLOG_comp_ask_default_menu(DLG_cb_data_s* dialog, int item) {
    ui_data_t* ui = DLOG__comp_ask_ui_data(dialog, item);
    return ui ? DLOG__comp_build_menu(ui) : nullptr;
}
// Works on any component, not just an expression field, and puts up with a null dialog.
void DLOG_update_comp_string_indentifier(DLG_cb_data_s* dialog, int item, const char* text, const char* identifier) {
    if (dialog && MT_ask_component(dialog, item)) MT_set_string_identifier(dialog, item, identifier, text);
}
