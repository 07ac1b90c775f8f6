#include "src/units/units_manager.h"
#include "widgetry/dialogs/mt_tooltip.h"

namespace {

// Where the pointer must be, unless on one row or on the label of an item with rows. A fixed tip is never asked for.
enum { not_on_the_label = 100, anywhere, fixed };

struct Tip {
    int item, place;
    const char *key, *text;
};
constexpr Tip tips[] = {
    {UNITS_system_item, MT_ON_ITEM_WITH_ROWS, "UnitsManagerDataEntryUnitsTip",
     "The Preferred Data Entry Units are used when presenting an initial Unit, when a new parameter must be assigned "
     "units. The Units selected here may override the Preferred Data Entry Units set in Customer Defaults. The last "
     "selected Preferred Data Entry Units setting is saved with the part."},
    {UNITS_system_item, 0, "UnitsManagerMetricOrvaneSystemTip",
     "Use Metric Units (kg/mm/N/deg/C) as the preferred unit types for data entry."},
    {UNITS_system_item, 1, "UnitsManagerEnglishOrvaneSystemTip",
     "Use English Units (lbm/in/lbf/deg/F) as the preferred unit types for data entry."},
    {UNITS_system_item, 2, "UnitsManagerMetricSISystemTip",
     "Use SI Units (kg/m/N/rad/K) as the preferred unit types for data entry."},
    {UNITS_info_units_item, MT_ON_ITEM_WITH_ROWS, "UnitsManagerObjectInformationUnitsTip",
     "The Object Information Units are used when printing or listing information about object in the part. The Units "
     "selected here may override the Object Information Units set in Customer Defaults. The last selected Object "
     "Information Units setting is saved with the part."},
    {UNITS_info_units_item, 0, "UnitsManagerObjectInformationLBM_INUnitsOrvaneSystemTip",
     "Use English Units (lbm/in/lbf/deg/F) as the preferred unit types for data output."},
    {UNITS_info_units_item, 1, "UnitsManagerObjectInformationLBM_FTUnitsOrvaneSystemTip",
     "Use English Units (lbm/ft/lbf/deg/F) as the preferred unit types for data output."},
    {UNITS_info_units_item, 2, "UnitsManagerObjectInformationG_MMUnitsOrvaneSystemTip",
     "Use SI Units (g/mm/N/deg/C) as the preferred unit types for data output."},
    {UNITS_info_units_item, 3, "UnitsManagerObjectInformationG_CMUnitsOrvaneSystemTip",
     "Use Metric Units (g/cm/N/deg/C) as the preferred unit types for data output."},
    {UNITS_info_units_item, 4, "UnitsManagerObjectInformationKG_MUnitsSISystemTip",
     "Use Metric Units (kg/m/N/rad/K) (SI) as the preferred unit types for data output."},
    {UNITS_info_units_item, 5, "UnitsManagerObjectInformationKG_MMUnitsOrvaneSystemTip",
     "Use Metric Units (kg/mm/N/deg/C) as the preferred unit types for data output."},
    {UNITS_info_units_item, 6, "UnitsManagerObjectInformationDefaultUnitsSISystemTip",
     "Use the same units as for data entry."},
    {UNITS_measure_item, not_on_the_label, "UnitsManagerMeasureTip", "Select a Measure to edit."},
    {UNITS_name_item, not_on_the_label, "UnitsManagerUnitNameTip",
     "Select a Unit to edit or enter the name of a new Unit."},
    {UNITS_symbol_item, fixed, "UnitsManagerUnitSymbolTip",
     "The Unit Symbol is a compact identifier for the Unit. Identical OOTB Units in different Measures may share Unit "
     "Symbols, but custom Units must have a unique symbol."},
    {UNITS_localized_symbol_item, fixed, "UnitsManagerUnitLocalizedSymbolTip",
     "The Unit Localized Symbol is a compact SI-compatible or translated version of the internal unit symbol. "
     "Identical OOTB Units in different Measures may share Unit Symbols. Custom units don't have a separate Localized "
     "Unit Symbol"},
    {UNITS_description_item, fixed, "UnitsManagerUnitDescriptionTip",
     "The Unit Description is used to further explain the Unit. A free-form string is OK."},
    {UNITS_factor_item, fixed, "UnitsManagerConversionFactorTip",
     "The Conversion Factor, together with the Conversion Addend, is used when converting values from one Unit to "
     "another. The data entered here must convert values to the base metric Unit as indicated in the Conversion "
     "Equation."},
    {UNITS_addend_item, fixed, "UnitsManagerConversionAddendTip",
     "The Conversion Addend, together with the Conversion Factor, is used when converting values from one Unit to "
     "another. The data entered here must convert values to the base metric Unit as indicated in the Conversion "
     "Equation."},
    {UNITS_entry_override_item, anywhere, "UnitsManagerDefaultTypeTip",
     "The Unit will be used as the preferred choice during data entry. The choice here may override the Preferred Data "
     "Entry Unit for the Measure set above or via Customer Defaults. If set, the Unit is saved as the new preferred "
     "Unit of the Measure in the part."},
    {UNITS_info_override_item, anywhere, "UnitsManagerInfoTypeTip",
     "The Unit will be used in informational data output (listing device, spreadsheet, etc.). The choice here will "
     "override the Information Unit for the Measure set above or via Customer Defaults. If set, the Unit is saved as "
     "the new informational Unit of the Measure in the part."},
    {UNITS_metric_item, anywhere, "UnitsManagerMetricTip",
     "Every Unit must be either Metric or English. It can be both not not neither."},
    {UNITS_english_item, anywhere, "UnitsManagerEnglishTip",
     "Every Unit must be either Metric or English. It can be both not not neither."},
    {UNITS_new_item, anywhere, "UnitsManagerNewUnitToolTip",
     "Clear the unit data to prepare for the entry of data for a new Unit for the selected Measure."},
    {UNITS_list_overrides_item, not_on_the_label, "UnitsManagerListDataEntryUnitTypeOveridesTip",
     "This will list all preferred data entry unit overrides set on Measures in this part. These Units override those "
     "set when selecting a Perferred Data Entry System."},
    {UNITS_reset_entry_item, not_on_the_label, "UnitsManagerResetDataEntryUnitTypeOverridesTip",
     "This will remove all preferred data entry unit overrides set on Measures in this part, and allow the defaults "
     "from the selected Default Unit System to be used again. It also allows the affected Measures and Units to be "
     "deleted if they are not used in the part."},
    {UNITS_reset_info_item, not_on_the_label, "UnitsManagerResetInfoUnitTypeOverridesTip",
     "This will remove object information unit overrides set on Measures in this part, and allow the information units "
     "from the selected Information Unit Systems to be used again. It also allows the affected Measures and Units to "
     "be deleted if they are not used in the part."},
    {UNITS_export_part_item, not_on_the_label, "UnitsManagerExportNonStandardUnitDataToolTip",
     "This will export, to an XML file, any unit data in the part which does not match what is available in the system "
     "table of units."},
    {UNITS_export_system_item, not_on_the_label, "UnitsManagerExportSystemUnitDataToolTip",
     "This will export, to an XML file, all the unit data that is available to parts in the session. It includes all "
     "OOTB unit data and any custom data loaded via an XML file at session startup."},
};

}  // namespace

static void answer(const Tip& tip, QDUI_value_cb_s* request) {
    const int place = request->integer;
    if (tip.place == place || tip.place == anywhere || (tip.place == not_on_the_label && place != MT_ON_ITEM_WITH_ROWS))
        request->text = UNITS__text(tip.key, tip.text);
}

void units_manager_set_tooltips(DLG_cb_data_s* dialog) {
    for (const Tip& tip : tips)
        if (tip.place == fixed)
            MT_set_text_tooltip(dialog, tip.item, UNITS__text(tip.key, tip.text));
        else
            dialog->item(tip.item).callbacks.emplace_back(
                MT_TOOLTIP_REQUESTED, [&tip](DLG_cb_data_s*, QDUI_value_cb_s* request) { answer(tip, request); });
}
