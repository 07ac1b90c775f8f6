/*
 * Checks typed unit definitions and carries out the actions of the unit manager's buttons. Adding
 * reads the fields, examines the definition, creates the type and then sets overrides; updating
 * changes only what a part's own unit allows, sets overrides and reloads the stored values. Both
 * report refusals to the user themselves and answer false, so callers just stop. Actions that
 * change the list of units end the event loop with UNITS_build_again, while the others refresh the
 * open dialog through reload().
 */
#include <algorithm>

#include "corebase/error.h"
#include "corebase/localize.h"
#include "src/units/units_manager.h"

using namespace QDS::Part::Unit;

// ---- Checking ----
namespace {
// A code of zero means accepted. The key and text give the translated message and its default
// wording.
struct Finding {
    int code;
    const char *key, *text;
};
constexpr Finding accepted{0, "", ""}, empty_name{1, "UnitsManagerEmptyNameError", "The Unit Name is blank."};
constexpr Finding blank_in_name{2, "UnitsManagerBlanksInNameError", "Blank characters are not valid in the Unit Name"};
constexpr Finding name_taken{3, "UnitsManagerDuplicateNameError",
                             "Attempt to create a new Unit with a name that matches that of an existing Unit."};
constexpr Finding empty_symbol{4, "UnitsManagerEmptySymbolError", "The Unit Symbol Name is blank."};
constexpr Finding blank_in_symbol{5, "UnitsManagerBlanksInSymbolError",
                                  "Blank characters are not valid in the Unit Symbol"};
constexpr Finding symbol_taken{6, "UnitsManagerDuplicateSymbolError",
                               "Attempt to create a new Unit with a symbol that matches that of an existing Unit."};
constexpr Finding empty_description{8, "UnitsManagerEmptyDescriptionError", "The Unit Symbol Description is blank."};
constexpr Finding no_system{
    9, "UnitsManagerMeetricEnglishError",
    "Attempt to create Unit that is neither metric nor English. It can be both, but not neither."};
}  // namespace

// Returns the first objection found, so the order of the tests decides which message the user
// sees. The result refers to one of the constants above and stays valid after the call.
static const Finding& examine(TypeRef unit, const Definition& typed) {
    const auto is_taken = [unit](const std::string& word) {
        const TypeRef other = GetType(CONTEXT_ask_work_part(), word);
        // A unit may keep its own name and symbol. For a new one, unit is invalid and a match with
        // any existing type counts as taken.
        return other.IsValid() && other != unit;
    };
    if (is_taken(typed.name)) return name_taken;
    if (typed.name.empty()) return empty_name;
    if (typed.name.find(' ') != std::string::npos) return blank_in_name;
    if (typed.symbol.empty()) return empty_symbol;
    if (is_taken(typed.symbol)) return symbol_taken;
    if (typed.symbol.find(' ') != std::string::npos) return blank_in_symbol;
    if (typed.description.empty()) return empty_description;
    return typed.is_metric || typed.is_english ? accepted : no_system;
}

constexpr QDS::System::L10N::Localizer localize{"units_db_manager", "Units Manager Error Handling"};
static void warn(const std::string& title, const std::string& text) { mtMessage(title, {text}, {{"&OK"}}); }
// An invalid unit means that one is being added, which selects the title.
static void warn_about(TypeRef unit, const std::string& text) {
    warn(unit.IsValid() ? localize("UnitsManagerEditUnitErrorTitle", "Edit Unit Error")
                        : localize("UnitsManagerAddUnitErrorTitle", "Add Unit Error"),
         text);
}

// Shows the message itself; a caller needs to test only for a nonzero code.
int units_manager_check_unit(TypeRef unit, const Definition& typed) {
    const Finding& finding = examine(unit, typed);
    if (finding.code) warn_about(unit, localize(finding.key, finding.text));
    return finding.code;
}

// ---- The buttons ----
static bool read_values(DLG_cb_data_s* dialog, const units_manager_data_s* data) {  // false: one is no number
    const Definition& unit = data->unit;
    // The addresses identify the dialog items. Reading the toggles here matters for a new unit,
    // whose override flags are cleared in the record after every change.
    const std::initializer_list<const void*> values{&unit.factor,         &unit.addend,    &data->data_entry_override,
                                                    &data->info_override, &unit.is_metric, &unit.is_english};
    return std::ranges::all_of(
        values, [dialog](const void* value) { return mtAskItemValue(dialog, MT_find_item(dialog, value), nullptr); });
}

static void apply_overrides(const units_manager_data_s* data, TypeRef unit) {
    // With the toggle on, this unit becomes the override. With it off, the override is removed
    // only if it is this unit; one that names another unit of the measure is left alone.
    if (data->data_entry_override || unit == GetDefaultTypeOverride(data->part, data->measure))
        SetDefaultTypeOverride(data->part, data->measure, data->data_entry_override ? unit : TypeRef());
    if (data->info_override || unit == GetInfoTypeOverride(data->part, data->measure))
        SetInfoTypeOverride(data->part, data->measure, data->info_override ? unit : TypeRef());
}

static void reload(DLG_cb_data_s* dialog, units_manager_data_s* data) {
    const TypeRef unit = units_manager_find_unit(data);
    if (!unit.IsValid()) return;  // what is typed for a new one stays
    // Loading also drops the edited bit, so Update Unit is disabled again.
    units_manager_load_unit(data, unit);
    MT_show_values(dialog);
}

void units_manager_new_unit(DLG_cb_data_s* dialog, units_manager_data_s* data) {
    // The factor and addend of the unit shown before are kept as a starting point; everything else
    // is blanked.
    data->unit = {"", "", "", data->unit.factor, data->unit.addend, false, false};
    data->localized_symbol.clear();
    data->data_entry_override = data->info_override = false;
    data->state = UNITS_new;
    mtChangeItemVisibility(dialog, MT_find_item(dialog, &data->localized_symbol), false);
    MT_show_values(dialog);
}

static bool add(DLG_cb_data_s* dialog, units_manager_data_s* data) {  // false: the user was told why not
    if (!read_values(dialog, data)) {
        warn_about({}, nat110("The conversion factor and addend must be numbers."));
        return false;
    }
    if (units_manager_check_unit({}, data->unit)) return false;
    TypeRef unit;
    // Nonzero is an error to be decoded for the user. The overrides have to wait for success, as
    // they need the created type.
    if (const int error = CreateType(data->part, data->measure, data->unit, &unit)) {
        warn_about({}, ERROR_decode(error));
        return false;
    }
    apply_overrides(data, unit);
    // With UNITS_new gone, the next load_measure() loads a listed unit instead of keeping what was
    // typed.
    data->state = UNITS_user_defined;
    return true;
}

void units_manager_add_unit(DLG_cb_data_s* dialog, units_manager_data_s* data) {
    if (add(dialog, data)) mtEndEventLoop(dialog, UNITS_build_again);
}

bool units_manager_has_new_unit(const units_manager_data_s* data) {
    // A name that already belongs to a listed unit doesn't count as new, and neither does a blank
    // one.
    return data->state & UNITS_new && !data->unit.name.empty() && !units_manager_find_unit(data).IsValid();
}

static void refuse_update() {
    constexpr char context[] = "Units Manager Update Handling";
    warn(UNITS__text("UnitsManagerUpdateUnitErrorTitle", "Update Unit Error", context),
         UNITS__text("UnitsManagerInvalidUpdateError",
                     "The Unit Name, Symbol and Conversion factors can not be updated.", context));
}

static bool update(DLG_cb_data_s* dialog, units_manager_data_s* data) {  // false: the user was told why not
    const TypeRef unit = units_manager_find_unit(data);
    // Any other unit skips this block and has just its overrides changed.
    if (IsOwnType(data->part, unit)) {
        const Definition &typed = data->unit, stored = GetDefinition(data->part, unit);
        if (units_manager_check_unit(unit, typed)) return false;
        DescribeType(data->part, unit, typed.description, typed.is_metric, typed.is_english);
        // The description and the system flags have been stored by now. A changed symbol, factor
        // or addend is refused with a message, yet the update still succeeds and reload() puts the
        // stored values back.
        if (typed.symbol != stored.symbol || typed.factor != stored.factor || typed.addend != stored.addend)
            refuse_update();
    }
    apply_overrides(data, unit);
    reload(dialog, data);
    return true;
}

void units_manager_update_unit(DLG_cb_data_s* dialog, units_manager_data_s* data) { update(dialog, data); }

void units_manager_leave_unit(DLG_cb_data_s* dialog, units_manager_data_s* data) {
    if (!(data->state & UNITS_edited)) return;
    // The name box may already hold the unit the user is moving to. Restoring the loaded name
    // makes update() find the unit that was edited.
    data->unit.name = GetName(data->loaded);
    update(dialog, data);
}

bool units_manager_finish(DLG_cb_data_s* dialog, units_manager_data_s* data) {
    if (units_manager_has_new_unit(data)) return add(dialog, data);
    // With nothing pending, the answer is true and nothing is stored.
    return !(data->state & UNITS_edited) || update(dialog, data);
}

void units_manager_delete_unit(DLG_cb_data_s* dialog, units_manager_data_s* data) {
    const TypeRef unit = units_manager_find_unit(data);
    // On failure the dialog stays as it is; on success it is rebuilt, so that the deleted unit
    // leaves the list.
    if (const int error = DeleteType(data->part, unit)) return warn_about(unit, ERROR_decode(error));
    mtEndEventLoop(dialog, UNITS_build_again);
}

void units_manager_remove_entry_overrides(DLG_cb_data_s* dialog, units_manager_data_s* data) {
    for (const MeasureRef measure : GetMeasures())
        if (!IsContextOnly(data->part, measure)) SetDefaultTypeOverride(data->part, measure, {});
    reload(dialog, data);
}

void units_manager_remove_info_overrides(DLG_cb_data_s* dialog, units_manager_data_s* data) {
    for (const MeasureRef measure : GetMeasures()) SetInfoTypeOverride(data->part, measure, {});
    // Unlike the data entry overrides, these are cleared for context-only measures too.
    reload(dialog, data);
}
