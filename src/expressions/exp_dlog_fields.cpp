// The fields of the expressions dialog: name and formula, type, measure and unit, and which items can be used.
#include "corebase/error.h"
#include "modelstore/context.h"
#include "modelstore/exp_attribute.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_queries.h"
#include "modelstore/exp_text.h"
#include "modelstore/unit_table.h"
#include "qdutilsint/measure/dlog_measure.h"
#include "src/expressions/exp_private.h"
#include "widgetry/dialogs/mt_quotes.h"
#include "widgetry/dialogs/mt_text.h"

using namespace QDS;
using namespace QDS::Part::Unit;

static const char* const source = "exp_dlog_ui";

// ---- Type, measure and unit ----
enum { no_measure_index, usual_measure_index };
// Any negative index makes fill_unit_menu look up the default unit of the measure.
constexpr int default_unit = -1;

// False sorts before true, so unitless comes first and length second, with the others after them
// by lower-case localized name. The indices no_measure_index (0) and usual_measure_index (1)
// depend on this order.
static MeasureRefVector sort_measures() {
    const auto rank = [](MeasureRef measure) {
        return std::tuple(measure != MEASURE_UNITLESS, measure != MEASURE_LENGTH,
                          UString(GetLocalizedName(measure)).to_lower());
    };
    MeasureRefVector measures = GetMeasures();
    std::ranges::sort(measures, {}, rank);
    return measures;
}

void EXP__fill_sorted_measure_list(int* count, MeasureRefVector* measures, char*** names) {
    *measures = sort_measures();
    // Names are copied in the order of the measures, so one index fits both lists.
    std::vector<char*> copies;
    for (const MeasureRef measure : *measures) copies.push_back(SM_string_copy_persistent(GetLocalizedName(measure)));
    EXP__hand_over(copies, count, names);
}

// The list is sorted at the first request and then kept in the dialog state. data->measure_index
// is a position in it, so its order must not change while an index is in use.
const MeasureRefVector& EXP__ask_dialog_measures() {
    MeasureRefVector& measures = EXP__ask_dialog_state().measures;
    if (measures.empty()) measures = sort_measures();
    return measures;
}

// A result of 0 means the first entry, an entry that was not found or an empty list alike. A
// caller that must tell these apart has to check for itself.
template <class T> static int position_or_first(const std::vector<T>& list, const T& wanted) {
    const auto found = std::ranges::find(list, wanted);
    return found == list.end() ? 0 : static_cast<int>(found - list.begin());
}

// The expression's own unit is offered even where another part defined it.
static void fill_unit_menu(MeasureRef measure, int unit_index, edit_exp_data_s* data, TypeRef own = {}) {
    const bool has_units = measure.IsValid() && measure != MEASURE_UNITLESS;
    TypeRefVector& units = EXP__ask_dialog_state().units;
    units = has_units ? GetTypes(CONTEXT_ask_work_part(), measure) : TypeRefVector();
    // The own unit goes to the end, so the positions of the units before it stay as they were.
    if (own.IsValid() && !std::ranges::count(units, own)) units.push_back(own);
    // Without units no default is looked up and a negative index is stored as it came.
    if (has_units && unit_index < 0)
        unit_index = position_or_first(units, GetDefaultType(CONTEXT_ask_work_part(), measure));
    MT_rows symbols;
    for (const TypeRef unit : units) symbols.emplace_back(GetSymbol(unit));
    // A measure without units gets a single blank row in place of an empty menu.
    if (data->dialog) mtChangeItemRows(data->dialog, EXP_item_unit, has_units ? symbols : MT_rows{""});
    EXP__enable_items(data->dialog, {EXP_item_unit}, has_units);
    // The index is a position among the new rows, so it is stored and shown after they have been
    // replaced.
    data->unit_index = unit_index;
    EXP__show_item(data->dialog, EXP_item_unit);
}

void EXP__set_unit_menu(MeasureRef measure, int unit_index, edit_exp_data_s* data) {
    fill_unit_menu(measure, unit_index, data);
}

static void set_measure(edit_exp_data_s* data, int index, TypeRef own = {}) {
    data->measure_index = index;
    EXP__show_item(data->dialog, EXP_item_measure);
    // The new measure brings its own list of units, so the former unit index is dropped for the
    // default. The call to at() throws for an index outside the list.
    fill_unit_menu(EXP__ask_dialog_measures().at(index), default_unit, data, own);
}

static DLG_cb_data_s* find_text_box(const edit_exp_data_s* data, int item) {  // its only item is the text
    // Without a dialog there is no box. Callers then skip the work on the widget, though some
    // still update the data.
    return data->dialog ? data->dialog->item(item).part.get() : nullptr;
}

void EXP__set_value_type(DLG_cb_data_s* dialog, edit_exp_data_s* data, int value_type) {
    if (DLG_cb_data_s* box = find_text_box(data, EXP_item_formula))
        MT_take_quotes(box->item(0), value_type == EXP_generic::String);
    const bool is_number = value_type == EXP_generic::Number;
    // Must come before set_measure, which enables or disables the unit item again to suit the
    // measure.
    EXP__enable_items(dialog, {EXP_item_measure, EXP_item_unit}, is_number);
    // A number never stays at unitless here: index 0 becomes 1, which is length, while 5 stays 5.
    // Every other type goes back to 0.
    set_measure(data, is_number ? std::max<int>(data->measure_index, usual_measure_index) : no_measure_index);
}

// Setting the type first chooses a measure and default unit of its own, which the later steps
// replace with those of the expression. Types other than numbers stop after that first step, and a
// number without a valid unit is shown as unitless.
void EXP__load_units_of_exp(EXP_generic* exp, edit_exp_data_s* data) {
    data->value_type = exp->GetType();
    EXP__show_item(data->dialog, EXP_item_value_type);
    EXP__set_value_type(data->dialog, data, data->value_type);
    if (!EXP__is_number_type(exp)) return;
    const TypeRef unit = exp->GetUnit();
    if (!unit.IsValid()) return set_measure(data, no_measure_index);
    // Passing the unit along puts it in the list even if the work part doesn't offer it, so the
    // search on the next line finds it and doesn't fall back to 0.
    set_measure(data, position_or_first(EXP__ask_dialog_measures(), GetMeasure(unit)), unit);
    // Replaces the default unit that set_measure has just chosen.
    data->unit_index = position_or_first(EXP__ask_dialog_state().units, unit);
    EXP__show_item(data->dialog, EXP_item_unit);
}

// ---- Name and formula ----
static void read_field(edit_exp_data_s* data, int item, EXP_field_s& field, std::string& into) {
    EXP__read_item(data->dialog, item);
    // Text that is the same as at the last read leaves the data alone, so a value that was put
    // there by other means is not overwritten by an unchanged field.
    if (field.text.to_locale() == field.copied) return;
    field.copied = field.text.to_locale();
    into = field.copied;
}

// The state becomes empty when both texts are empty, and edited when either differs from its
// original. Otherwise it is left as it was: typing the original text back doesn't turn an edited
// state into a loaded one.
void EXP__read_fields(edit_exp_data_s* data) {
    EXP_dialog_state_s& state = EXP__ask_dialog_state();
    read_field(data, EXP_item_formula, state.formula, data->formula);
    read_field(data, EXP_item_name, state.name, data->name);
    if (data->name.empty() && data->formula.empty())
        data->input_state = EXP_input_empty;
    else if (data->name != data->orig_name || data->formula != data->orig_formula)
        data->input_state = EXP_input_edited;
}

// Text, data and the remembered copy are set together, so the next read_field sees no change and
// doesn't take the program's own text for input. The text is moved from last, after its other
// uses.
static void set_field(edit_exp_data_s* data, int item, EXP_field_s& field, std::string& into, std::string text) {
    field.text = TEXT_s(text);
    into = text;
    field.copied = std::move(text);
    EXP__show_item(data->dialog, item);
    if (DLG_cb_data_s* box = find_text_box(data, item)) MT_set_text_tooltip(box, 0, "");  // it told of the former text
}

void EXP__set_fields(edit_exp_data_s* data, const std::string& name, const std::string& formula) {
    EXP_dialog_state_s& state = EXP__ask_dialog_state();
    set_field(data, EXP_item_name, state.name, data->name, name);
    set_field(data, EXP_item_formula, state.formula, data->formula, formula);
}

static void put_into_formula(edit_exp_data_s* data, const std::string& text) {
    DLG_cb_data_s* box = find_text_box(data, EXP_item_formula);
    if (!box) return;
    // Brings data->formula up to what is in the box, since both the test for a constant and the
    // length of the selection depend on it.
    EXP__read_fields(data);
    const Formula present(data->formula);
    const bool is_constant = !present.error() && !present.is_complex();  // which nothing can follow
    const MT_editing_s& editing = box->item(0).editing;
    // With no selection, a constant is selected as a whole so that the new text takes its place:
    // inserting p1 into "5" gives "p1", not "5p1". If part of it is selected, that selection is
    // kept.
    if (is_constant && editing.selection_start == editing.selection_end)
        MT_text_set_selection(box, 0, 0, data->formula.size());
    MT_insert_text(box, 0, text);
    MT_show_autocomplete_options(box, 0, {});  // it was not typed
    // Reads the box again, since the insertion changed the widget and not the data. cur_formula
    // can only then take the new text.
    EXP__read_fields(data);
    data->cur_formula = data->formula;
}

void EXP__insert_into_formula(edit_exp_data_s* data, const std::string& text) {
    // The sum is counted in characters of the UString, and a sum equal to the limit still passes.
    // When it is too long, the box is left untouched.
    if (UString(text + data->cur_formula + data->cur_name).size() > EXP_text_characters)
        return EXP__report_string_too_long(text, data->cur_name);
    put_into_formula(data, text);
}

void EXP__replace_formula(edit_exp_data_s* data, const std::string& text) {
    EXP__read_fields(data);
    // Only a longer text is held to the limit. A formula that is already over it can therefore
    // still be replaced by one of the same length or shorter.
    const bool grows = UString(text).size() > UString(data->formula).size();
    if (grows && UString(data->name + text).size() > EXP_text_characters)
        return EXP__report_string_too_long(data->name, text);
    // With the whole formula selected, put_into_formula replaces it even if it is not a constant.
    if (DLG_cb_data_s* box = find_text_box(data, EXP_item_formula))
        MT_text_set_selection(box, 0, 0, data->formula.size());
    put_into_formula(data, text);
}

void EXP__clear_name_and_formula(edit_exp_data_s* data) { EXP__set_fields(data, "", ""); }

void EXP__reset_edit_state(edit_exp_data_s* data) {
    data->input_state = EXP_input_empty;
    // With orig_name empty, EXP__find_loaded_exp gives null, so no expression counts as loaded any
    // more.
    data->cur_name = data->cur_formula = data->orig_name = data->orig_formula = "";
    data->new_measures.clear();
    data->overridden = {};
    EXP__clear_name_and_formula(data);
}

// The spelling must match exactly: "Point(0,0,0)" is a default, but the same text with blanks
// after the commas is not.
bool EXP__is_default_formula(const UString& formula) {
    static constexpr std::string_view defaults[] = {"", "\"\"", "true", "Point(0,0,0)", "Vector(0,0,1)", "{}"};
    return std::ranges::count(defaults, std::string_view(formula));
}

static void set_loaded_row_state(const edit_exp_data_s* data, int mask, int value) {
    int index = 0;
    // The row is found through selected_index, so this must run before that index changes. It does
    // nothing if no expression or row belongs to it.
    EXP_generic* loaded = EXP__ask_exp_of_node_index(data->selected_index);
    if (TL_item_s* item = loaded ? EXP__find_exp_item(loaded, &index) : nullptr)
        TL_tree_list::GetTreeOfItem(item)->SetItemState(item, mask, value);
}

void EXP__enter_edited_state(edit_exp_data_s* data) {
    // Row, buttons and prompt change only on entering the state, while the rest runs on every
    // call. If both fields are emptied, EXP__read_fields sets the state back to empty, and the
    // next call enters it anew.
    if (data->input_state != EXP_input_edited) {
        data->input_state = EXP_input_edited;
        // The mask covers both bits but the value only one, so the row is marked as edited and
        // loses its selection.
        set_loaded_row_state(data, TL_selected | EXP_row_edited, EXP_row_edited);
        EXP__enable_items(data->dialog, {EXP_item_delete}, false);
        EXP__enable_items(data->dialog, {EXP_item_reject}, true);
        mtPromptArea(nat110(
            "Use Reject to discard the current changes or double-click to insert a reference to this expression "));
    }
    EXP__read_fields(data);
    // A text of nothing but blanks, tabs or line ends counts as not filled.
    const auto is_filled = [](const std::string& text) { return text.find_first_not_of(" \t\r\n") != text.npos; };
    const bool has_name = is_filled(data->name), has_formula = is_filled(data->formula);
    // Accept needs both fields. OK and Apply also work with neither, so the dialog can be closed
    // when nothing was entered; a name without a formula turns all three off.
    EXP__enable_items(data->dialog, {EXP_item_accept}, has_name && has_formula);
    if (!data->dialog) return;
    for (const MT_nav_button button : {MT_OK_BUTTON, MT_APPLY_BUTTON})
        mtChangeNavButtonSensitivity(data->dialog, button, has_name == has_formula);
}

// ---- Which items can be used ----
static void enable_for_new(edit_exp_data_s* data) {
    DLG_cb_data_s* dialog = data->dialog;
    EXP__enable_items(dialog,
                      {EXP_item_name, EXP_item_formula, EXP_item_measure, EXP_item_unit, EXP_item_measurement,
                       EXP_item_value_type, EXP_item_functions, EXP_item_attribute, EXP_item_interpart,
                       EXP_item_open_parts, EXP_item_refresh, EXP_item_show_groups},
                      true);
    EXP__enable_items(dialog, {EXP_item_accept, EXP_item_reject, EXP_item_check}, false);
    EXP__enable_items(dialog, {EXP_item_active_group_only}, data->group_display);
    // The type is read before it is applied. EXP__set_value_type must follow the general enabling
    // above, because it turns measure and unit off again for types other than numbers.
    EXP__read_item(dialog, EXP_item_value_type);
    EXP__set_value_type(dialog, data, data->value_type);
}

static void enable_for_measurement(EXP_generic* exp, edit_exp_data_s* data) {
    EXP__enable_items(data->dialog, {EXP_item_delete, EXP_item_formula}, false);
    EXP__enable_items(data->dialog, {EXP_item_name}, true);
    const int type = DLOG__find_measurement_type_of_formula(exp->GetVarName());
    // Relies on the order of the measurement types: only those before the limit are offered, and
    // the limit depends on whether the dialog serves one expression.
    const bool is_offered = type < (EXP__is_for_one_expression(data) ? DLOG_MEASURE_VOLUME : DLOG_MEASURE_MASS);
    EXP__enable_items(data->dialog, {EXP_item_measurement}, is_offered);
    if (!is_offered) return;
    data->measurement_type = type;
    EXP__show_item(data->dialog, EXP_item_measurement);
}

static void enable_by_kind(EXP_generic* exp, edit_exp_data_s* data) {
    const auto enable = [&](int item, bool on) { EXP__enable_items(data->dialog, {item}, on); };
    // The first case that fits wins, so the parameter is treated as such even if it is also a
    // measurement or an attribute.
    if (exp->GetVarName() == EXP_this_param || exp->GetVarName() == data->param_name) {
        enable(EXP_item_delete, false);
        enable(EXP_item_name, data->mode == EXP_mode_named_parameter);
        enable(EXP_item_measurement, data->allow_measurement);
    } else if (EXP_jq_is_measure_exp(exp)) {
        enable_for_measurement(exp, data);
    } else if (EXP_jq_is_attribute_exp(exp)) {
        enable(EXP_item_name, true);
        enable(EXP_item_formula, false);
        enable(EXP_item_delete, true);
        data->object_attribute = !EXP_jq_is_part_attribute_exp(exp);
        EXP__show_item(data->dialog, EXP_item_attribute);
    } else {
        // The remaining kinds can be deleted if user defined or interpart, renamed unless the left
        // side is interpart, and given a measurement unless the right side is locked.
        enable(EXP_item_delete, EXP_is_user_defined(exp) || EXP_jq_is_interpart_exp(exp));
        enable(EXP_item_name, !EXP_jq_is_lhs_interpart_exp(exp));
        enable(EXP_item_measurement, !EXP_is_rhs_locked(exp));
    }
}

// Goes from the general to the particular, and later steps override earlier ones. Loading the
// units comes first because it enables measure and unit for every number, which the steps below
// may take back.
static void enable_for_loaded(EXP_generic* exp, edit_exp_data_s* data) {
    DLG_cb_data_s* dialog = data->dialog;
    const bool is_free = !EXP_is_rhs_locked(exp), for_caller = EXP__is_for_one_expression(data);
    EXP__load_units_of_exp(exp, data);
    EXP__enable_items(dialog, {EXP_item_formula, EXP_item_functions, EXP_item_extended_text, EXP_item_attribute},
                      is_free);
    EXP__enable_items(dialog, {EXP_item_open_parts, EXP_item_reject, EXP_item_refresh, EXP_item_show_groups}, true);
    EXP__enable_items(dialog, {EXP_item_accept, EXP_item_value_type, EXP_item_interpart}, false);
    EXP__enable_items(dialog, {EXP_item_active_group_only}, data->group_display);
    // Relies on the numbering of the types: those from Point upwards can't be checked here.
    EXP__enable_items(dialog, {EXP_item_check}, data->value_type < EXP_generic::Point && !for_caller);
    if (!EXP_dimensionality_edit_allowed(exp)) EXP__enable_items(dialog, {EXP_item_measure}, false);
    if (!EXP_is_user_defined(exp) || EXP_jq_is_rhs_interpart_exp(exp) || for_caller || !is_free)
        EXP__enable_items(dialog, {EXP_item_measure, EXP_item_unit}, false);
    // Must follow the general settings, as it may reverse them: the formula of a measurement is
    // turned off even if its right side is free.
    enable_by_kind(exp, data);
    EXP_UI_app* app = EXP__ask_dialog_app();
    // Comes after enable_by_kind, which may have turned Delete on. Without a selected row there is
    // nothing to delete.
    if (data->selected_index == EXP_no_index || !app || app->AskTree()->GetSelectedItems().empty())
        EXP__enable_items(dialog, {EXP_item_delete}, false);
}

void EXP__reset_fields(edit_exp_data_s* data) {
    EXP_UI_app* app = EXP__ask_dialog_app();
    if (!app) return;
    // The mark is removed while selected_index still points to the row; after the next line it
    // could not be found.
    set_loaded_row_state(data, EXP_row_edited, 0);
    data->selected_index = EXP_no_index;
    EXP__reset_edit_state(data);
    // Stores the measure before enable_for_new, which keeps it for a number and replaces it with
    // unitless for other types.
    set_measure(data, usual_measure_index);
    enable_for_new(data);
    mtClearPromptArea();
    app->DeselectAllInTree();
    EXP__enable_items(data->dialog, {EXP_item_delete}, false);
    EXP__enable_items(data->dialog, {EXP_item_extended_text}, true);
    if (!data->dialog) return;
    for (const MT_nav_button button : {MT_OK_BUTTON, MT_APPLY_BUTTON})  // off while only one field was filled
        mtChangeNavButtonSensitivity(data->dialog, button, true);
}

// ---- Loading an expression ----
static EXP_generic* find_exp(const edit_exp_data_s* data, const std::string& name) {
    // In this mode the dialog shows param_name where the part holds the expression as
    // EXP_this_param, so the shown name has to be translated back before the search.
    const bool is_stand_in = data->this_param_mode && name == data->param_name;
    return EXP_generic_ask_exp_of_var_no_foreign(EXP__ask_record_part(data), is_stand_in ? EXP_this_param : name);
}

// Searches by the original name, because data->name may already hold one that the user has typed
// but not accepted.
EXP_generic* EXP__find_loaded_exp(const edit_exp_data_s* data) {
    return data->orig_name.empty() ? nullptr : find_exp(data, data->orig_name);
}

static void load(const std::string& name, int node_index, TL_item_s* item, edit_exp_data_s* data) {
    EXP_generic* exp = find_exp(data, name);
    if (!exp) ERROR_internal(source, __LINE__, "Invalid expression name \"%s\" selected from exp list", name.c_str());
    if (item && data->selected_index != EXP_no_index)
        TL_tree_list::GetTreeOfItem(item)->SetItemState(item, EXP_row_edited, 0);
    // Original, current and field texts start out equal, so a later EXP__read_fields reports an
    // edit only once the user has changed something. The name is the one for display, which
    // find_exp can translate back.
    data->orig_name = data->cur_name = EXP__display_name_of_exp(exp, data->param_name).to_locale();
    data->orig_formula = data->cur_formula = EXP_GetRhsString(exp);
    // Must be set before enable_for_loaded, which reads it to decide whether Delete can be used.
    data->selected_index = node_index;
    EXP__set_fields(data, data->cur_name, data->cur_formula);
    enable_for_loaded(exp, data);
    data->input_state = EXP_input_loaded;
    if (const std::string units = EXP_describe_plain_units(exp); !units.empty())
        mtStatusAreaImmediate(nat110("This formula has ") + units + ".");
}

void EXP__load_selected_exp(const UString& name, const UString& formula, int node_index, TL_item_s* item,
                            edit_exp_data_s* data) {
    if (name.empty())
        ERROR_internal(source, __LINE__, "Selected invalid expression %s=%s from list\n", name.c_str(),
                       formula.c_str());
    // While an edit is in progress, nothing is loaded, so the texts the user has typed are not
    // overwritten.
    if (data->input_state == EXP_input_empty || data->input_state == EXP_input_loaded)
        load(name.to_locale(), node_index, item, data);
    else if (data->input_state != EXP_input_edited)
        ERROR_internal(source, __LINE__, "Unexpected value %d for input_state", data->input_state);
    // The parameter counts as edited as soon as it is loaded. Accept, which loading has turned
    // off, thus becomes usable without typing if both fields are filled.
    if (data->cur_name == data->param_name)
        EXP__enter_edited_state(data);
    else
        data->input_state = EXP_input_loaded;
}

void EXP__select_exp(TL_item_s* item, int node_index, edit_exp_data_s* data) {
    const EXP_generic* exp = EXP__ask_exp_of_item(item);
    // A row without an expression clears the fields as if for a new one.
    if (!exp) return EXP__reset_fields(data);
    UString name, formula, comment;
    // Only the name matters for loading, which fetches the formula again from the expression. The
    // formula split off here serves the error message, and the comment is dropped.
    EXP__split_assignment(EXP_get_assignment(exp), &name, &formula, &comment);
    EXP__load_selected_exp(name, formula, node_index, item, data);
}
