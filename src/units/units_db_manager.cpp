/*
 * Runs the dialog that edits a part's unit preferences, unit definitions and overrides. One data
 * record lives through the whole session; the dialog is built from it anew each time a handler
 * ends the event loop with UNITS_build_again. A round loads the chosen measure, shows the dialog
 * and clears the lists. Handlers that switch the system, information units or measure first save a
 * pending edit through units_manager_leave_unit(), while the old choice still holds. The typed
 * definition stays in the record between rounds, so a new unit not yet added outlives a rebuild.
 */
#include <algorithm>

#include "corebase/error.h"
#include "qdutilsint/help/help.h"
#include "qdutilsint/units/units.h"
#include "src/units/units_manager.h"
#include "widgetry/dialogs/mt_combo.h"
#include "widgetry/session/exception_mode.h"

using namespace QDS::Part::Unit;

constexpr int dialog_number = 6918, field_width = 22;
// The rows before this one are used directly as InfoUnits values; SameAsDataEntry has a value of
// its own and is mapped to this last row by hand.
constexpr int same_as_data_entry_row = kg_mm + 1;

static std::string title() { return UNITS__text("UnitsManagerTitle", "Units Manager"); }

// ---- The menus ----
static MT_rows system_rows() {
    // The row number is cast to System, so the order of the rows must follow that enumeration.
    return {UNITS__text("UnitsManagerDataEntryUnitSystemOrvaneMetric", "Metric - kg/mm/N/deg/C"),
            UNITS__text("UnitsManagerDataEntryUnitSystemOrvaneEnglish", "English - lbm/in/lbf/deg/F"),
            UNITS__text("UnitsManagerDataEntryUnitSystemSIMetric", "Metric(SI) - kg/m/N/rad/K")};
}

// The order must follow InfoUnits up to kg_mm. The row for the data entry units has index 6 here,
// so same_as_data_entry_row has to come to 6 too.
static MT_rows info_rows() {
    return {UNITS__text("UnitsManagerObjectInformationUnitSystemLBM_IN", "English - lbm/in/lbf/deg/F"),
            UNITS__text("UnitsManagerObjectInformationUnitSystemLBM_FT", "English - lbm/ft/lbf/deg/F"),
            UNITS__text("UnitsManagerObjectInformationUnitSystemG_MM", "Metric - g/mm/N/deg/C"),
            UNITS__text("UnitsManagerObjectInformationUnitSystemG_CM", "Metric - g/cm/N/deg/C"),
            UNITS__text("UnitsManagerObjectInformationUnitSystemKG_M", "Metric - kg/m/N/rad/K (SI)"),
            UNITS__text("UnitsManagerObjectInformationUnitSystemKG_MM", "Metric - kg/mm/N/deg/C"),
            UNITS__text("UnitsManagerObjectInformationUnitSystemDefaults", "Same as Data Entry Units")};
}

// A row is later used as an index into UNITS__ask_measures(), so no measure may be skipped or
// sorted here.
static MT_rows measure_rows() {
    MT_rows names;
    for (const MeasureRef measure : UNITS__ask_measures()) names.emplace_back(GetLocalizedName(measure));
    return names;
}

static void system_changed(DLG_cb_data_s* dialog, units_manager_data_s* data) {
    const auto system = static_cast<System>(data->data_entry_menu_index);
    // Choosing the present system again must not save an edit or rebuild the dialog.
    if (system == GetDefaultSystem(data->part)) return;
    // The pending edit is stored before the preference changes, and before the rebuild loads a
    // unit afresh.
    units_manager_leave_unit(dialog, data);
    SetDefaultSystem(data->part, system);
    mtEndEventLoop(dialog, UNITS_build_again);
}

static void info_units_changed(DLG_cb_data_s* dialog, units_manager_data_s* data) {
    const int row = data->info_menu_index;
    // Turns the last row back into SameAsDataEntry, the reverse of what units_manager_init_data()
    // does.
    const InfoUnits units = row < same_as_data_entry_row ? static_cast<InfoUnits>(row) : SameAsDataEntry;
    if (units == GetInfoUnits(data->part)) return;
    units_manager_leave_unit(dialog, data);
    SetInfoUnits(data->part, units);
    mtEndEventLoop(dialog, UNITS_build_again);
}

static void measure_changed(DLG_cb_data_s* dialog, units_manager_data_s* data) {
    if (UNITS__ask_measures().at(data->measure_index) == data->measure) return;
    // data->measure is still the old one here, and the overrides of the edited unit are stored
    // under it. load_measure() moves it to the chosen measure in the next round.
    units_manager_leave_unit(dialog, data);
    mtEndEventLoop(dialog, UNITS_build_again);
}

// ---- The dialog ----
static void start(DLG_cb_data_s* dialog, units_manager_data_s* data) {
    // The combo box finds its list through the address of the name field, so this has to run once
    // the dialog exists.
    MT_change_combo_list(dialog, MT_find_item(dialog, &data->unit.name), data->unit_entries);
}

// The items hold pointers into data and handlers that capture it, so data must outlive the dialog.
// Which fields and buttons can be used is decided by predicates that read the state and the typed
// name, not fixed when the items are built.
static MT_items make_items(units_manager_data_s* data) {
    using Reaction = void (*)(DLG_cb_data_s*, units_manager_data_s*);
    const auto on = [data](int reason, Reaction react) {
        return MT_on(reason, [=](DLG_cb_data_s* dialog, QDUI_value_cb_s*) { react(dialog, data); });
    };
    // The same key serves for the translated label and for the tips.
    const auto item = [](MT_item_kind kind, const char* key, const char* text, const auto&... parts) {
        MT_item_s item(kind, UNITS__text(key, text), parts...);
        units_manager_add_tips(&item, key);
        return item;
    };
    const auto label = [&](const char* key, const char* text) { return item(MT_LABEL, key, text); };
    const auto button = [&](const char* key, const char* text, Reaction react, const auto&... rules) {
        return item(MT_BUTTON, key, text, on(MT_ACTIVATED, react), rules...);
    };
    // The state is a set of bits: a part's own unit with a pending edit has both
    // UNITS_user_defined and UNITS_edited, which enables Delete Unit and Update Unit together.
    const auto is = [data](UNITS_state_e state) { return [=] { return (data->state & state) != 0; }; };
    // Name lookup decides this, not the state: once the typed name is that of a listed unit, its
    // symbol, factor and addend are closed to editing.
    const MT_enabled_if new_only([data] { return !units_manager_find_unit(data).IsValid(); });
    const MT_enabled_if own([data] {  // those of all parts can't be described anew
        const TypeRef unit = units_manager_find_unit(data);
        return !unit.IsValid() || IsOwnType(data->part, unit);
    });
    const MT_on changed = on(MT_CHANGED, units_manager_field_changed);
    const MT_on override_changed = on(MT_CHANGED, units_manager_override_changed);
    const MT_attribute width(MT_WIDTH, field_width);
    // Adds the letter that stands for this value in the equation shown above the fields.
    const auto parameter = [&](const char* key, const char* text, const std::string& letter, double* value) {
        MT_item_s field = item(MT_REAL, key, text, value, width, changed, new_only);
        field.label += " " + letter;
        return field;
    };
    Definition& unit = data->unit;
    // Toggles and fields report through the changed handlers, which set the state that the buttons
    // test. The OK handler passes on the answer of units_manager_finish(), which is false when the
    // typed unit was refused.
    return {
        label("UnitsManagerSystemTitleLabel", "General-Use Units"),
        item(MT_OPTION_MENU, "UnitsManagerDataEntryUnitSystemLabel", "Preferred Data Entry Units",
             &data->data_entry_menu_index, system_rows(), on(MT_CHANGED, system_changed)),
        item(MT_OPTION_MENU, "UnitsManagerObjectInformationUnitSystemLabel", "Object Information Units",
             &data->info_menu_index, info_rows(), on(MT_CHANGED, info_units_changed)),
        {MT_SEPARATOR},
        label("UnitsManagerMeasureTitleLabel", "Measures"),
        item(MT_OPTION_MENU, "UnitsManagerMeasureLabel", "Measure", &data->measure_index, measure_rows(),
             on(MT_CHANGED, measure_changed)),
        {MT_SEPARATOR},
        label("UnitsManagerUnitTitleLabel", "Unit Editor"),
        item(MT_COMBO_BOX, "UnitsManagerUnitNameLabel", "Unit Name", &unit.name,
             on(MT_CHANGED, units_manager_name_changed)),
        item(MT_TEXT, "UnitsManagerUnitSymbolLabel", "Unit Symbol", &unit.symbol, width, changed, new_only),
        item(MT_TEXT, "UnitsManagerUnitLocalizedSymbolLabel", "Unit Localized Symbol", &data->localized_symbol, width,
             MT_attribute(MT_SENSITIVE, false)),
        item(MT_WIDE_TEXT, "UnitsManagerUnitDescriptionLabel", "Unit Description", &unit.description, changed, own),
        label("UnitsManagerConversionLabel", "Conversion Parameters"),
        {MT_LABEL, MT_text_of([data] { return units_manager_write_equation(data); })},
        parameter("UnitsManagerConversionFactorLabelInit", "Conversion Factor",
                  UNITS__text("UnitsManagerConversionFactorName", "(a)"), &unit.factor),
        parameter("UnitsManagerConversionAddendLabelInit", "Conversion Addend",
                  UNITS__text("UnitsManagerConversionAddendName", "(b)"), &unit.addend),
        item(MT_TOGGLE, "UnitsManagerDefaultUnitLabel", "Use as Preferred Data Entry Unit Override",
             &data->data_entry_override, override_changed),
        item(MT_TOGGLE, "UnitsManagerInfoUnitLabel", "Use as Object Information Unit Override", &data->info_override,
             override_changed),
        item(MT_TOGGLE, "UnitsManagerMetricLabel", "Unit Is Metric", &unit.is_metric, changed, own),
        item(MT_TOGGLE, "UnitsManagerEnglishLabel", "Unit Is English", &unit.is_english, changed, own),
        button("UnitsManagerNewUnitLabel", "New Unit", units_manager_new_unit,
               MT_shown_if([data] { return !(data->state & UNITS_new); })),
        button("UnitsManagerAddUnitLabel", "Add Unit", units_manager_add_unit, MT_shown_if(is(UNITS_new))),
        button("UnitsManagerDeleteUnitLabel", "Delete Unit", units_manager_delete_unit,
               MT_enabled_if(is(UNITS_user_defined))),
        button("UnitsManagerUpdateUnitLabel", "Update Unit", units_manager_update_unit,
               MT_enabled_if(is(UNITS_edited))),
        {MT_SEPARATOR},
        label("UnitsManagerUnitTypeOverridesTitleLabel", "Unit Overrides"),
        button("UnitsManagerListUnitTypeOverridesLabel", "List All Overrides (Part and System)",
               units_list_type_overrides),
        button("UnitsManagerResetDataEntryUnitTypeOverridesLabel", "Remove All Data Entry Overrides From the Part",
               units_manager_remove_entry_overrides),
        button("UnitsManagerResetInfoUnitTypeOverridesLabel", "Remove All Object Information Overrides From the Part",
               units_manager_remove_info_overrides),
        {MT_SEPARATOR},
        label("UnitsManagerExportTitleLabel", "Export"),
        button("UnitsManagerExportPartUnitsLabel", "Export User Defined Units and Overrides From Part...",
               units_manager_export_part),
        button("UnitsManagerExportSystemUnitsLabel", "Export All System Units...", units_manager_export_system),
        {MT_START_CB, [data](DLG_cb_data_s* dialog, QDUI_value_cb_s*) { start(dialog, data); }},
        {MT_OK_CB, [data](DLG_cb_data_s* dialog, QDUI_value_cb_s*) { return units_manager_finish(dialog, data); }},
    };
}

// Runs once, before the first round. After that the menu indexes are kept in the record, so a
// rebuilt dialog shows the rows the user chose.
static void units_manager_init_data(units_manager_data_s* data) {
    data->data_entry_menu_index = GetDefaultSystem(data->part);
    const InfoUnits info_units = GetInfoUnits(data->part);
    data->info_menu_index = info_units == SameAsDataEntry ? same_as_data_entry_row : info_units;
}

// Fills the lists for the chosen measure and settles which unit is shown. It appends to
// unit_entries, so that list must be empty on entry.
static void load_measure(units_manager_data_s* data) {
    data->measure = UNITS__ask_measures().at(data->measure_index);
    data->units = GetTypes(data->part, data->measure);
    std::size_t width = 0;  // of the longest name so far
    for (const TypeRef unit : data->units) {
        const Definition known = GetDefinition(data->part, unit);
        const std::size_t length = QDS::UString(known.name).size();
        // Raised before the padding is worked out, so width - length can't go below zero. Names of
        // 4, 2 and 6 characters get 0, 2 and 0 blanks.
        width = std::max(width, length);
        // Entry i describes unit i; find_typed_unit() relies on the two lists running in step.
        data->unit_entries.push_back(known.name + std::string(width - length, ' ') + " - " + known.description);
    }
    if (units_manager_has_new_unit(data)) return;  // it is for this measure, then
    const TypeRef preferred = GetDefaultTypeOverride(data->part, data->measure);
    // The part's override is shown first if this measure lists it, otherwise the first unit. The
    // measure must have at least one unit, or at() throws.
    units_manager_load_unit(data, std::ranges::count(data->units, preferred) ? preferred : data->units.at(0));
}

// Both lists are emptied between rounds. Left alone, unit_entries would grow by a full set each
// time and no longer match units.
static void units_manager_release_items(units_manager_data_s* data) {
    ERROR_lprintf("typeName = %s\n", data->unit.name.c_str());
    data->unit_entries.clear();
    data->units.clear();
}

// The handler covers the whole function, so an exception from loading, building or running the
// dialog leaves through ERROR_rethrow_severe().
static void units_manager_build_dialog_items() try {
    units_manager_data_s data;
    units_manager_init_data(&data);
    int response = 0;
    // UNITS_build_again is none of these responses and so leads to another round, as would any
    // other answer.
    while (response != MT_OK && response != MT_CANCEL && response != MT_BACK) {
        load_measure(&data);
        const MT_exception_mode exception_mode;
        response = mtDialogExtended(UNITS__text("UnitsManagerCue", "Units Manager "), title(), make_items(&data),
                                    {dialog_number});
        units_manager_release_items(&data);
    }
} catch (...) { ERROR_rethrow_severe("units_db_manager"); }

// The help context is a local object and so lasts until the dialog has ended.
void UNITS_build_db_manager_dialog() {
    const HELP_context help("scn_units_mgr");
    if (UNITS__need_work_part(title())) units_manager_build_dialog_items();
}
