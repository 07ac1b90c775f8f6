#include "src/units/units_manager.h"
#include "widgetry/dialogs/mt_tooltip.h"

namespace {

// Where the pointer must be, unless on one row or on the label of an item with rows. A fixed tip is never asked for.
enum { not_on_the_label = 100, anywhere, fixed };

struct Tip {
    const char* label_key;  // of the item
    int place;
    const char *key, *text;
};
constexpr Tip tips[] = {
    {"UnitsManagerDataEntryUnitSystemLabel", MT_ON_ITEM_WITH_ROWS, "UnitsManagerDataEntryUnitsTip",
     "The Preferred Data Entry Units are used when presenting an initial Unit, when a new parameter must be assigned "
     "units. The Units selected here may override the Preferred Data Entry Units set in Customer Defaults. The last "
     "selected Preferred Data Entry Units setting is saved with the part."},
    {"UnitsManagerDataEntryUnitSystemLabel", 0, "UnitsManagerMetricOrvaneSystemTip",
     "Use Metric Units (kg/mm/N/deg/C) as the preferred unit types for data entry."},
    {"UnitsManagerDataEntryUnitSystemLabel", 1, "UnitsManagerEnglishOrvaneSystemTip",
     "Use English Units (lbm/in/lbf/deg/F) as the preferred unit types for data entry."},
    {"UnitsManagerDataEntryUnitSystemLabel", 2, "UnitsManagerMetricSISystemTip",
     "Use SI Units (kg/m/N/rad/K) as the preferred unit types for data entry."},
    {"UnitsManagerObjectInformationUnitSystemLabel", MT_ON_ITEM_WITH_ROWS, "UnitsManagerObjectInformationUnitsTip",
     "The Object Information Units are used when printing or listing information about object in the part. The Units "
     "selected here may override the Object Information Units set in Customer Defaults. The last selected Object "
     "Information Units setting is saved with the part."},
    {"UnitsManagerObjectInformationUnitSystemLabel", 0, "UnitsManagerObjectInformationLBM_INUnitsOrvaneSystemTip",
     "Use English Units (lbm/in/lbf/deg/F) as the preferred unit types for data output."},
    {"UnitsManagerObjectInformationUnitSystemLabel", 1, "UnitsManagerObjectInformationLBM_FTUnitsOrvaneSystemTip",
     "Use English Units (lbm/ft/lbf/deg/F) as the preferred unit types for data output."},
    {"UnitsManagerObjectInformationUnitSystemLabel", 2, "UnitsManagerObjectInformationG_MMUnitsOrvaneSystemTip",
     "Use SI Units (g/mm/N/deg/C) as the preferred unit types for data output."},
    {"UnitsManagerObjectInformationUnitSystemLabel", 3, "UnitsManagerObjectInformationG_CMUnitsOrvaneSystemTip",
     "Use Metric Units (g/cm/N/deg/C) as the preferred unit types for data output."},
    {"UnitsManagerObjectInformationUnitSystemLabel", 4, "UnitsManagerObjectInformationKG_MUnitsSISystemTip",
     "Use Metric Units (kg/m/N/rad/K) (SI) as the preferred unit types for data output."},
    {"UnitsManagerObjectInformationUnitSystemLabel", 5, "UnitsManagerObjectInformationKG_MMUnitsOrvaneSystemTip",
     "Use Metric Units (kg/mm/N/deg/C) as the preferred unit types for data output."},
    {"UnitsManagerObjectInformationUnitSystemLabel", 6, "UnitsManagerObjectInformationDefaultUnitsSISystemTip",
     "Use the same units as for data entry."},
    {"UnitsManagerMeasureLabel", not_on_the_label, "UnitsManagerMeasureTip", "Select a Measure to edit."},
    {"UnitsManagerUnitNameLabel", not_on_the_label, "UnitsManagerUnitNameTip",
     "Select a Unit to edit or enter the name of a new Unit."},
    {"UnitsManagerUnitSymbolLabel", fixed, "UnitsManagerUnitSymbolTip",
     "The Unit Symbol is a compact identifier for the Unit. Identical OOTB Units in different Measures may share Unit "
     "Symbols, but custom Units must have a unique symbol."},
    {"UnitsManagerUnitLocalizedSymbolLabel", fixed, "UnitsManagerUnitLocalizedSymbolTip",
     "The Unit Localized Symbol is a compact SI-compatible or translated version of the internal unit symbol. "
     "Identical OOTB Units in different Measures may share Unit Symbols. Custom units don't have a separate Localized "
     "Unit Symbol"},
    {"UnitsManagerUnitDescriptionLabel", fixed, "UnitsManagerUnitDescriptionTip",
     "The Unit Description is used to further explain the Unit. A free-form string is OK."},
    {"UnitsManagerConversionFactorLabelInit", fixed, "UnitsManagerConversionFactorTip",
     "The Conversion Factor, together with the Conversion Addend, is used when converting values from one Unit to "
     "another. The data entered here must convert values to the base metric Unit as indicated in the Conversion "
     "Equation."},
    {"UnitsManagerConversionAddendLabelInit", fixed, "UnitsManagerConversionAddendTip",
     "The Conversion Addend, together with the Conversion Factor, is used when converting values from one Unit to "
     "another. The data entered here must convert values to the base metric Unit as indicated in the Conversion "
     "Equation."},
    {"UnitsManagerDefaultUnitLabel", anywhere, "UnitsManagerDefaultTypeTip",
     "The Unit will be used as the preferred choice during data entry. The choice here may override the Preferred Data "
     "Entry Unit for the Measure set above or via Customer Defaults. If set, the Unit is saved as the new preferred "
     "Unit of the Measure in the part."},
    {"UnitsManagerInfoUnitLabel", anywhere, "UnitsManagerInfoTypeTip",
     "The Unit will be used in informational data output (listing device, spreadsheet, etc.). The choice here will "
     "override the Information Unit for the Measure set above or via Customer Defaults. If set, the Unit is saved as "
     "the new informational Unit of the Measure in the part."},
    {"UnitsManagerMetricLabel", anywhere, "UnitsManagerMetricTip",
     "Every Unit must be either Metric or English. It can be both not not neither."},
    {"UnitsManagerEnglishLabel", anywhere, "UnitsManagerEnglishTip",
     "Every Unit must be either Metric or English. It can be both not not neither."},
    {"UnitsManagerNewUnitLabel", anywhere, "UnitsManagerNewUnitToolTip",
     "Clear the unit data to prepare for the entry of data for a new Unit for the selected Measure."},
    {"UnitsManagerListUnitTypeOverridesLabel", not_on_the_label, "UnitsManagerListDataEntryUnitTypeOveridesTip",
     "This will list all preferred data entry unit overrides set on Measures in this part. These Units override those "
     "set when selecting a Perferred Data Entry System."},
    {"UnitsManagerResetDataEntryUnitTypeOverridesLabel", not_on_the_label,
     "UnitsManagerResetDataEntryUnitTypeOverridesTip",
     "This will remove all preferred data entry unit overrides set on Measures in this part, and allow the defaults "
     "from the selected Default Unit System to be used again. It also allows the affected Measures and Units to be "
     "deleted if they are not used in the part."},
    {"UnitsManagerResetInfoUnitTypeOverridesLabel", not_on_the_label, "UnitsManagerResetInfoUnitTypeOverridesTip",
     "This will remove object information unit overrides set on Measures in this part, and allow the information units "
     "from the selected Information Unit Systems to be used again. It also allows the affected Measures and Units to "
     "be deleted if they are not used in the part."},
    {"UnitsManagerExportPartUnitsLabel", not_on_the_label, "UnitsManagerExportNonStandardUnitDataToolTip",
     "This will export, to an XML file, any unit data in the part which does not match what is available in the system "
     "table of units."},
    {"UnitsManagerExportSystemUnitsLabel", not_on_the_label, "UnitsManagerExportSystemUnitDataToolTip",
     "This will export, to an XML file, all the unit data that is available to parts in the session. It includes all "
     "OOTB unit data and any custom data loaded via an XML file at session startup."},
};

}  // namespace

static void answer(const Tip& tip, QDUI_value_cb_s* request) {
    const int place = request->integer;
    if (tip.place == place || tip.place == anywhere || (tip.place == not_on_the_label && place != MT_ON_ITEM_WITH_ROWS))
        request->text = UNITS__text(tip.key, tip.text);
}

void units_manager_add_tips(MT_item_s* item, std::string_view label_key) {
    for (const Tip& tip : tips) {
        if (tip.label_key != label_key) continue;
        if (tip.place == fixed)
            item->tooltip = UNITS__text(tip.key, tip.text);
        else
            item->callbacks.emplace_back(MT_TOOLTIP_REQUESTED,
                                         [&tip](auto*, QDUI_value_cb_s* request) { answer(tip, request); });
    }
}
