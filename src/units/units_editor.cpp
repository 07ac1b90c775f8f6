/*
 * Keeps the editor's record in step with what the user types. A name that matches a listed unit
 * loads that unit, after saving any pending edit; another name starts a new unit. Changes to the
 * remaining fields go through note_change(), which marks an existing unit as edited, and the
 * buttons and closing code act on that mark.
 */
#include <algorithm>

#include "src/units/units_manager.h"

using namespace QDS::Part::Unit;

void units_manager_load_unit(units_manager_data_s* data, TypeRef unit) {
    data->loaded = unit;
    data->unit = GetDefinition(data->part, unit);
    data->localized_symbol = GetLocalizedSymbol(unit);
    data->data_entry_override = unit == GetDefaultTypeOverride(data->part, data->measure);
    data->info_override = unit == GetInfoTypeOverride(data->part, data->measure);
    // examine() refuses a unit that belongs to neither system, so one stored that way is shown as
    // both.
    if (!data->unit.is_metric && !data->unit.is_english) data->unit.is_metric = data->unit.is_english = true;
    data->state = IsOwnType(data->part, unit) ? UNITS_user_defined : UNITS_built_in;
}

TypeRef units_manager_find_unit(const units_manager_data_s* data) {
    const auto found =
        std::ranges::find_if(data->units, [&](TypeRef unit) { return data->unit.name == GetName(unit); });
    return found == data->units.end() ? TypeRef() : *found;
}

// Shows the form of the conversion, not its numbers: for symbol ft and base mm it has X ft = (X *
// (a) + (b)) mm, with the default letters.
std::string units_manager_write_equation(const units_manager_data_s* data) {
    const auto equation = QDS::UString::format(
        "%s: X %s = (X * %s + %s) %s", UNITS__text("UnitsManagerConversionEquationLhs", "Conversion Equation"),
        data->unit.symbol, UNITS__text("UnitsManagerConversionFactorName", "(a)"),
        UNITS__text("UnitsManagerConversionAddendName", "(b)"), GetSymbol(GetBaseType(Metric, data->measure)));
    return equation.to_locale();
}

// By its row of the list, or by its name in any letter case.
static TypeRef find_typed_unit(const units_manager_data_s* data) {
    for (std::size_t i = 0; i < data->units.size(); ++i)
        if (data->unit.name == data->unit_entries[i] || STR_compare_i(data->unit.name, GetName(data->units[i])) == 0)
            return data->units[i];
    return {};
}

// What is typed for a new unit overrides nothing yet: Add Unit reads the toggles again.
static void note_change(units_manager_data_s* data) {
    if (data->state & UNITS_new)
        data->data_entry_override = data->info_override = false;
    else
        data->state |= UNITS_edited;
}

void units_manager_name_changed(DLG_cb_data_s* dialog, units_manager_data_s* data) {
    const TypeRef unit = find_typed_unit(data);
    mtChangeItemVisibility(dialog, MT_find_item(dialog, &data->localized_symbol),
                           unit.IsValid() && !IsUserDefined(unit));
    if (unit.IsValid()) {
        // Must precede the load, which overwrites the edited values and the state.
        units_manager_leave_unit(dialog, data);
        units_manager_load_unit(data, unit);
        return MT_show_values(dialog);
    }
    data->state = UNITS_new;
    note_change(data);
}

void units_manager_field_changed(DLG_cb_data_s*, units_manager_data_s* data) {
    // The fields of a built-in unit can't be stored, so they mark nothing; its overrides can, and
    // take the handler below.
    if (!(data->state & UNITS_built_in)) note_change(data);
}

void units_manager_override_changed(DLG_cb_data_s*, units_manager_data_s* data) { note_change(data); }
