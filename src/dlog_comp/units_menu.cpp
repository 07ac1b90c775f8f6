// The unit that the value of an expression field is in, and the menu to choose it from.
#include <algorithm>

#include "corebase/l10n.h"
#include "modelstore/unit_table.h"
#include "src/dlog_comp/expression_field.h"

using namespace QDS::Part::Unit;
using ui_data_t = DLOG__comp_ui_data_t;

// Keeps the unit of an expression field, its place in the menu and the unit type in the caller's
// data in step with each other. Setting up derives the list of units from the dimensionality;
// use_unit then records a choice in all three places. The menu reports a choice through
// unit_index, which is turned back into a unit by its place in the list. Changing the unit may
// show a formula's value anew, whereas showing a unit only updates the menu.
bool DLOG__comp_has_units(const ui_data_t* ui) {
    const MeasureRef measure = ui->comp_data->dimensionality;
    return measure.IsValid() && measure != MEASURE_UNITLESS;
}

// The rows follow the order of ui->units, so a row number is also an index into that list.
MT_rows DLOG__comp_build_unit_list(const ui_data_t* ui) {
    MT_rows symbols;
    for (const TypeRef unit : ui->units) {
        const std::string_view symbol = GetLocalizedSymbol(unit);
        // Zero or less means the whole symbol: with size 0, "mm" is cut to its own 2 characters,
        // while a size of 3 is passed on as 3.
        const std::size_t size = ui->units_name_size > 0 ? ui->units_name_size : symbol.size();
        symbols.emplace_back(STR_cut(symbol, symbol.size(), size));
    }
    return symbols.empty() ? MT_rows{"???"} : symbols;
}

static void use_unit(ui_data_t* ui, TypeRef unit) {
    const auto place = std::ranges::find(ui->units, unit);
    // A unit that is not listed gives index 0 but is still kept as the field's unit. The third
    // unit in the list gives 2.
    ui->unit_index = place == ui->units.end() ? 0 : static_cast<int>(place - ui->units.begin());
    ui->unit = unit;
    ui->comp_data->unit_type = AskObject(unit);
}

void DLOG__comp_init_units(ui_data_t* ui) {
    DLOG_data_t& data = *ui->comp_data;
    const tag_t part = DLOG__comp_ask_part(ui);
    if (!part) return;
    // The expression's unit is used only if the caller gave no unit type. This must come before
    // the list is built, as it also sets the dimensionality.
    if (data.expression && !data.unit_type && data.expression->GetUnit().IsValid()) {
        data.unit_type = AskObject(data.expression->GetUnit());
        data.dimensionality = GetMeasure(data.expression->GetUnit());
    }
    ui->measure = data.dimensionality.GetKqUnitMeasureType();
    ui->units = DLOG__comp_has_units(ui) ? GetTypes(part, data.dimensionality) : TypeRefVector();
    // Index and unit are reset first, so that a field without units does not keep those of an
    // earlier dimensionality.
    ui->unit_index = 0;
    ui->unit = {};
    if (ui->units.empty()) return;
    // A given unit type wins over the part's default for this measure.
    use_unit(ui, data.unit_type ? data.unit_type->GetRef() : GetDefaultType(part, data.dimensionality));
}

static void show_units(ui_data_t* ui) {
    DLG_cb_data_s* part = MT_ask_component_dialog_data(ui);
    if (!part || !ui->show_units) return;
    mtChangeItemEditability(part, DLOG_units_item, ui->units_menu);
    // The rows are replaced before the value is set, since the index refers to the new rows.
    mtChangeItemRows(part, DLOG_units_item, DLOG__comp_build_unit_list(ui));
    mtSetItemValue(part, DLOG_units_item, nullptr);
}

void DLOG__comp_show_unit(ui_data_t* ui, TypeRef unit) {
    use_unit(ui, unit);
    show_units(ui);
}

// The value of a formula is shown in the new unit. What the user typed keeps its digits.
static void change_unit(ui_data_t* ui, TypeRef unit) {
    // The unit comes first, because the value below is to be shown in it. A typed 25 stays 25 when
    // millimetres give way to inches, and so means another length.
    DLOG__comp_show_unit(ui, unit);
    if (DLOG__comp_parse_value(ui, ui->formula) != DLOG__parsed_t::formula) return;
    if (DLOG__comp_is_editable(ui) || ui->display_state == ApplicationControlled) return;
    DLOG__comp_display_value(ui);
    DLOG__comp_refresh_text_item(ui);
}

void DLOG__comp_unit_changed(DLG_cb_data_s*, ui_data_t* ui, QDUI_value_cb_s*) {
    if (ui->units.empty()) return;  // the menu shows "???"
    // The menu has already put the chosen row into unit_index.
    change_unit(ui, ui->units[ui->unit_index]);
    if (ui->units_cb) DLOG__comp_notify_value(ui);
}

void DLOG__comp_set_dimensionality(ui_data_t* ui, MeasureRef measure) {
    ui->comp_data->dimensionality = measure;
    // A unit type left over from the former measure would be taken for the new one by
    // DLOG__comp_init_units.
    ui->comp_data->unit_type = nullptr;
    DLOG__comp_init_units(ui);
    change_unit(ui, ui->unit);
    DLG_cb_data_s* part = MT_ask_component_dialog_data(ui);
    // The menu is shown whenever there are units, but hidden only for a field of type Number; with
    // other types its visibility is left alone.
    if (part && ui->show_units && (DLOG__comp_has_units(ui) || DLOG__comp_ask_type(ui) == QDS::EXP_generic::Number))
        mtChangeItemVisibility(part, DLOG_units_item, DLOG__comp_has_units(ui));
}

void DLOG__comp_set_unit_type(ui_data_t* ui, const Type* unit) {
    if (!unit) return;
    // Stored before the list is looked at, so that a field still without units has it when they
    // are set up.
    ui->comp_data->unit_type = AskObject(unit->GetRef());
    if (ui->units.empty()) return;
    // By name: a stress and a pressure each have their own megapascal.
    const std::string_view name = GetName(unit->GetRef());
    const auto found = std::ranges::find(ui->units, name, [](TypeRef listed) { return GetName(listed); });
    // If no name matches, the first unit in the list is taken, and it replaces the unit type
    // stored above.
    change_unit(ui, found != ui->units.end() ? *found : ui->units[0]);
}

void DLOG__comp_set_units_name_size(ui_data_t* ui, int size) {
    ui->units_name_size = size;
    show_units(ui);
}
void DLOG__comp_set_units_menu(ui_data_t* ui, bool enabled) {
    ui->units_menu = enabled;
    show_units(ui);
}
