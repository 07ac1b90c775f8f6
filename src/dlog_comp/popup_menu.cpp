// The menu of an expression field: other ways to fill it than typing.
#include "corebase/l10n.h"
#include "modelstore/entry_unit.h"
#include "qdutilsint/expressions/exp_dlog_ui.h"
#include "qdutilsint/expressions/exp_ui_services.h"
#include "qdutilsint/functions/extended_text.h"
#include "qdutilsint/functions/function_builder.h"
#include "qdutilsint/measure/dlog_measure.h"
#include "spacework/scalar.h"
#include "src/dlog_comp/expression_field.h"
#include "toolshelf/ap.h"
#include "viewkit/dss_view.h"

using ui_data_t = DLOG__comp_ui_data_t;
using Action = std::function<void(ui_data_t*)>;

namespace {
// The numbers are fixed for that reason: new entries need new numbers. Recent values count up from
// the last one, so slot 2 has 1502.
enum Entry {  // applications that change the menu know its entries by these numbers
    measure_entry = 1000,
    formula_entry = 1001,
    function_entry = 1002,
    feature_parameter_entry = 1003,
    constant_entry = 1004,
    extended_text_entry = 1005,
    reference_entry = 1006,
    part_attribute_entry = 1007,
    object_attribute_entry = 1008,
    interpart_entry = 1009,
    formatted_entry = 1010,
    first_recent_entry = 1500
};
}  // namespace

// An entry with neither an action nor a submenu appears greyed out, so callers pass an empty
// Action to show that something exists but isn't possible now. The callback keeps the bare pointer
// to the field, which must therefore outlive the menu.
static void add(DYN_POP_manager_list_s* menu, ui_data_t* ui, DYN_POP_item_s item, const Action& action = {}) {
    if (action)
        item.callback = [=](int) { action(ui); };
    else if (!item.cascade)
        item.flags |= DYN_POP_insensitive;
    DYN_POP_add_item(menu, std::move(item));
}

// Wraps an action so that the flag is set before it runs. Cancelling the dialog that the action
// opens doesn't put the flag back here.
static Action plainly(Action action) {  // the value is no longer a measurement
    return [action](ui_data_t* ui) {
        ui->plain = true;
        action(ui);
    };
}

// An empty result greys the entry. A feature parameter needs only an editable field, while the
// other references also need a part to evaluate in. An overriding attribute dialog takes the
// action from the part attribute alone.
static Action find_reference_action(const ui_data_t* ui, int id, bool overridden) {
    if (id == feature_parameter_entry && DLOG__comp_is_editable(ui)) return plainly(DLOG__comp_select_parameter);
    if (!DLOG__comp_is_editable(ui) || !DLOG__comp_ask_part(ui) || (id == part_attribute_entry && overridden))
        return {};
    switch (id) {
        case part_attribute_entry:
        case object_attribute_entry:
            return plainly([id](ui_data_t* ui) { DLOG__comp_attribute_expression(ui, id == object_attribute_entry); });
        case formatted_entry:
            return plainly(DLOG__comp_formatted_expression);
        case interpart_entry:
            return plainly(DLOG__comp_interpart_expression);
    }
    return {};
}

static DYN_POP_manager_list_s* build_reference_menu(ui_data_t* ui) {
    static const struct {
        int id;
        const char *key, *label, *bitmap, *name;
    } entries[] = {
        {feature_parameter_entry, "FeatureParameterOptionLabel", "&Feature Parameter...", "ref_by_selection",
         "feature parameter"},
        {part_attribute_entry, "PartAttributeOptionLabel", "&Part Attribute...", "attribute", "part attribute"},
        {object_attribute_entry, "ObjectAttributeOptionLabel", "&Object Attribute...", "attribute_object",
         "object attribute"},
        {formatted_entry, "FormattedExpressionOptionLabel", "&Formatted Expression...", "string_open_field",
         "formatted expression"},
        {interpart_entry, "InterpartExpressionOptionLabel", "&Interpart Expression...",
         "create_single_interpart_expression", "interpart expression"}};
    // A type of the caller's own has no value here and so never equals String, which leaves the
    // formatted entry out for it.
    const bool formatted = ui->comp_data->formatted_allowed && DLOG__comp_ask_type(ui) == QDS::EXP_generic::String;
    const bool overridden = !EXP_GetOverrideAttributeDialog().empty();
    DYN_POP_manager_list_s* menu = DYN_POP_init_list();
    for (const auto& [id, key, label, bitmap, name] : entries) {
        if (id == formatted_entry && !formatted) continue;
        const auto hint = QDS::UString::format("The label for the %s menu item in the expression dropdown", name);
        // With an attribute dialog that overrides, each entry but the object attribute is flagged
        // as overridden. The flag doesn't grey an entry; that still depends on the action found
        // for it.
        add(menu, ui,
            {.flags = DYN_POP_translated | (overridden && id != object_attribute_entry ? DYN_POP_overridden : 0),
             .id = id,
             .label = QDS::System::L10N::Localize(DLOG_source, key, label, hint.c_str()).to_locale(),
             .bitmap = bitmap},
            find_reference_action(ui, id, overridden));
    }
    return menu;
}

// Lists the saved values of the record's type between two separators, and adds neither separator
// when there are no values. A record without a type has no list.
static void add_recent_values(DYN_POP_manager_list_s* menu, ui_data_t* ui) {
    const char* type = ui->comp_data->type;
    if (!type) return;
    bool found = false;
    for (int i = 0; i < DLOG_saved_value_count; ++i) {
        const std::string text = DLOG__ask_saved_value(type, &ui->measure, i);
        // An empty slot is skipped but keeps its number: with slots 0 and 2 filled, the entries
        // are 1500 and 1502.
        if (text.empty()) continue;
        // The exchange answers false just once, so the leading separator is added ahead of the
        // first value that is found.
        if (!std::exchange(found, true)) DYN_POP_add_item(menu, {.kind = DYN_POP_separator});
        add(menu, ui,
            {.flags = DYN_POP_translated,
             .id = first_recent_entry + i,
             .label = DLOG__ask_saved_value_label(type, ui->comp_data->dimensionality, i)},
            [text](ui_data_t* ui) {
                DLOG__comp_apply_text(ui, text);
                DLOG__comp_notify_value(ui);
            });
    }
    if (found) DYN_POP_add_item(menu, {.kind = DYN_POP_separator});
}

// Measuring is offered for lengths and angles alone. The first expression that the field's
// expression uses may belong to a measurement already, and one of face properties rules it out.
// Without an expression, or with one that uses no others, the lookup is made with no measurement
// object.
static bool DLOG__comp_measure_allowed(const ui_data_t* ui) {
    if (DLOG__comp_ask_measure(ui) != MEASURE_LENGTH && DLOG__comp_ask_measure(ui) != MEASURE_ANGLE) return false;
    const QDS::EXP_generic* expression = ui->comp_data->expression;
    const auto used = expression ? expression->GetUsed() : std::vector<QDS::EXP_generic*>();
    const SCALAR_so* measure = used.empty() ? nullptr : SCALAR_ask_of_expression(used[0]);
    return DLOG__find_measurement_type(nullptr, OM_ask_object_tag(measure)) != DLOG_MEASURE_FACE_PROPS;
}

// MEASUREMENT_WARNING still allows measuring; DLOG__comp_measure asks the user first.
bool DLOG__comp_may_measure(const ui_data_t* ui) {
    return ui->measurement != MEASUREMENT_DISABLED && DLOG__comp_measure_allowed(ui);
}

// Entries that make no sense for the field are left out, such as Measure for anything but a
// number, while those that are merely impossible now are greyed. The plain flag moves the default
// between Measure and Formula. The whole menu is built anew for each opening, so it reflects the
// field's present state.
DYN_POP_manager_list_s* DLOG__comp_build_menu(ui_data_t* ui) {
    const bool has_part = DLOG__comp_ask_part(ui) != NULL_TAG;
    DYN_POP_manager_list_s* menu = DYN_POP_init_list();
    if (DLOG__comp_ask_type(ui) == QDS::EXP_generic::Number)
        add(menu, ui,
            {.flags = ui->plain ? 0 : DYN_POP_default, .id = measure_entry, .label = "&Measure...", .bitmap = "ruler"},
            DLOG__comp_may_measure(ui) ? DLOG__comp_measure : Action());
    add(menu, ui,
        {.flags = ui->plain ? DYN_POP_default : 0, .id = formula_entry, .label = "&Formula...", .bitmap = "equals"},
        ui->formula_menu && has_part && !EXP__ask_in_formula_editor() ? plainly(DLOG__comp_formula_editor) : Action());
    const bool editable = DLOG__comp_is_editable(ui);
    add(menu, ui, {.id = function_entry, .label = "F&unction...", .bitmap = "function"},
        ui->function_menu && editable ? plainly(DLOG__comp_function_builder) : Action());
    if (ui->show_extended)
        add(menu, ui, {.id = extended_text_entry, .label = "&Extended Text...", .bitmap = "rename"},
            editable ? plainly(DLOG__comp_extended_text) : Action());
    if (ui->show_reference)
        add(menu, ui,
            {.kind = DYN_POP_cascade,
             .flags = DYN_POP_translated,
             .id = reference_entry,
             .label = QDS::System::L10N::Localize(DLOG_source, "ReferenceMenuLabel", "&Reference",
                                                  "The label for the reference menu in the expression dropdown")
                          .to_locale(),
             .cascade = build_reference_menu(ui)});
    add_recent_values(menu, ui);
    // Making a constant needs a part but not an editable field, so it also works on a field that
    // shows a locked formula.
    add(menu, ui, {.id = constant_entry, .label = "Make &Constant"}, has_part ? DLOG__comp_make_constant : Action());
    return menu;
}

// The application's callback replaces the whole menu. It gets the dialog and item that own the
// field, not the component's inner ones, and can start from DLOG_comp_ask_default_menu. A dialog
// must be showing the field, as its data is read here.
static DYN_POP_manager_list_s* DLOG__comp_ask_menu(ui_data_t* ui) {
    if (!ui->popup_menu_cb) return DLOG__comp_build_menu(ui);
    const DLG_cb_data_s* part = MT_ask_component_dialog_data(ui);
    return ui->popup_menu_cb(part->owner, part->owner_item, ui->popup_menu_data);
}

int DLOG__comp_open_menu(DLG_cb_data_s* part, ui_data_t* ui, QDUI_value_cb_s* value) {
    // Where the menu is refused, a request for a context menu goes on to the toolkit's usual
    // handling, and any other reason ends here with 1.
    if (!ui->editable || DLOG__comp_is_locked(ui) || AP_ask_application() == DLOG_application_without_menus)
        return value->reason == MT_MENU_REQUESTED ? MT_pass_on_component_callback(part, ui, value) : 1;
    MT_show_popup_menu(DLOG__comp_ask_menu(ui));
    return 1;
}

// ---- Functions and long texts ----
static MT_editing_s ask_editing(ui_data_t* ui) {
    return MT_ask_component_dialog_data(ui)->item(DLOG__comp_ask_text_item(ui)).editing;
}

void DLOG__comp_function_builder(ui_data_t* ui) {
    const MT_editing_s editing = ask_editing(ui);
    // A named object rather than a temporary, so that it lives until the call has been inserted.
    const QDS::Part::Unit::EntryUnit of_plain_numbers(CONTEXT_ask_work_part(), ui->unit);
    const std::string call = DLOG_ask_function_call(false, ui->formula, editing.selection_start, editing.selection_end);
    if (!call.empty()) DLOG__comp_insert_value(ui, call);
}

// Cancelling the editor gives the present formula back, so the text is applied and notified either
// way.
void DLOG__comp_extended_text(ui_data_t* ui) {
    std::string text = DLOG_edit_extended_text(ui->formula, ask_editing(ui).insert_position).value_or(ui->formula);
    // Lengths are counted in characters of a UString, not in the bytes of the locale text, which
    // can be more.
    const std::size_t characters = QDS::UString(text).size();
    const bool is_too_long =
        characters > DLOG_most_formula_characters || QDS::UString(ui->identifier + text).size() > EXP_text_characters;
    // With the limit of 1024, a formula of 1100 characters may become one of 1050, or another of
    // 1100, but not one of 1101.
    if (is_too_long && characters > QDS::UString(ui->formula).size()) {  // a long one that is there may be changed
        EXP__report_string_too_long(ui->identifier, text);
        text = ui->formula;
    }
    DLOG__comp_apply_text(ui, text);
    DLOG__comp_notify_value(ui);
}

// ---- Measuring the value ----
static bool confirm_measuring(const ui_data_t* ui) {
    const MT_rows warning = {nat110("This measurement may not show the proper value since"),
                             nat110("the timestamp is behind the currently active feature"),
                             nat110("Do you wish to continue?")};
    // A message from the application replaces all three standard lines.
    const std::string& message = ui->measurement_message;
    return mtMessage(nat110("Measurement"), message.empty() ? warning : MT_rows{message},
                     {{nat110("Continue"), MT_OK}, {nat110("Cancel"), MT_CANCEL}}) == MT_OK;
}

void DLOG__comp_measure(ui_data_t* ui) {
    if (ui->measurement == MEASUREMENT_WARNING && !confirm_measuring(ui)) return;
    const auto is_work_part = [](int type) { return AP_is_type(CONTEXT_ask_work_part(), type); };
    // Once set here, the flag stays set for the life of the field unless the property is set
    // again.
    ui->simple_measures |=
        DSS_LYT_is_drawing() || is_work_part(AP_mesh) || is_work_part(AP_simulation) || is_work_part(AP_mesh_assembly);
    const auto* filter = static_cast<void* const*>(ui->filter_function);  // a function and its data
    DLOG_measurement_data_t data{.client_data = ui->comp_data->expression,
                                 .client_data2 = filter ? filter[1] : nullptr,
                                 .unit_type = ui->comp_data->unit_type,
                                 .formula = ui->formula,
                                 .client_data3 = const_cast<void*>(ui->measurement_data)};
    // Length is the choice for everything but angles; the menu offers measuring for no other
    // measures.
    const int flags = DLOG_FOR_EXPRESSION | DLOG_USES_OK |
                      (DLOG__comp_ask_measure(ui) == MEASURE_ANGLE ? DLOG_GENERIC_ANGLE : DLOG_GENERIC_LENGTH);
    const int result =
        DLOG_measure(DLOG_MEASURE_GENERIC, ui->simple_measures ? flags | DLOG_DISPLAY_ONLY : flags, &data);
    // Any other result leaves the text as it was.
    if (result != 0 && result != MT_OK) return;
    // A simple measurement leaves just a number, without a link to the measured objects: 25.4
    // becomes 25.4000000000. Ten decimals, the point and one digit already fill the width of 12,
    // so no blanks are put in front. Otherwise the tool's formula is taken.
    DLOG__comp_apply_text(ui,
                          ui->simple_measures ? QDS::UString::format("%12.10f", data.value).to_locale() : data.formula);
    DLOG__comp_notify_value(ui);
}
