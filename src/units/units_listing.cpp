/*
 * Writes unit reports to the information window and exports units to XML. The two measure reports
 * share one path and differ in a flag that limits them to what is stored in the work part; the
 * override report goes through the same report() frame with another writer. Export asks for a file
 * name and passes it on with a part, or with no part for the system's units.
 */
#include <algorithm>

#include "corebase/env.h"
#include "qdutilsint/units/units.h"
#include "src/units/units_manager.h"
#include "toolshelf/info_header.h"
#include "widgetry/dialogs/file_error.h"
#include "widgetry/dialogs/mt_filebox.h"

using namespace QDS::Part::Unit;
using QDS::Gateway::IDocument, QDS::Gateway::InfoWindow;

constexpr int flush_flags = 9216;
constexpr int user_defined_measure = 5000;

// Calls write before returning, so the writers passed in may capture locals by reference.
static void report(const char* key, const std::string& title, const std::function<void(IDocument&)>& write) {
    InfoWindow::Open(false, false);
    QDS::Gateway::InsertOrvaneHeader();
    const auto document = InfoWindow::GetDocument();
    document->BeginSection(key, title);
    write(*document);
    document->EndSection(key);
    InfoWindow::Flush(flush_flags);
}

// ---- Measures and units ----
static std::string location(bool in_part) {
    return in_part ? UNITS__text("UnitInformationUnitLocationPart", "Part")
                   : UNITS__text("UnitInformationUnitLocationSystem", "System");
}
static std::string location_title() { return UNITS__text("UnitInformationInfoUnitTypeLocation", "Location"); }
static std::string yes_if(bool holds) { return holds ? UNITS__text("UnitInformationUnitTypeYesValue", "Yes") : ""; }

static std::string preference(TypeRef unit, TypeRef override, TypeRef of_system) {
    // The override wins: a unit that is both the part's override and the system's choice reads
    // Override. The system's choice alone reads Yes, and other units get a blank cell.
    return unit == override ? UNITS__text("UnitInformationUnitTypeOverrideValue", "Override")
                            : yes_if(unit == of_system);
}

static void list_properties(IDocument& document, MeasureRef measure, bool in_part) {
    const std::string key = GetName(measure) + std::string("Info");
    // The type number also decides the User Defined row below, by comparison with
    // user_defined_measure.
    const int type = measure.GetKqUnitMeasureType();
    document.BeginSection(key, UNITS__text("UnitInformationMeasureInfo", "Measure"));
    document.AddRow({UNITS__text("UnitInformationKqUnitMeasureType", "KQ_UNIT_MEASURE_TYPE"), std::to_string(type)});
    document.AddRow({UNITS__text("UnitInformationeMasureDimensions", "Dimensions"), GetDimensions(measure).ToText()});
    document.AddRow({UNITS__text("UnitInformationMeasureIsUserDefined", "User Defined"),
                     type == user_defined_measure ? nat110("Yes") : nat110("No")});
    document.AddRow({location_title(), location(in_part)});
    document.EndSection(key);
}

static std::string write_conversion(const Definition& unit) {
    constexpr double smallest = 0.001;  // of which six places say enough
    // Six decimals would leave too little of a small factor: 0.0000254 would read 0.000025 with
    // %f, but reads 2.54e-05 with %g. A factor of 25.4 reads 25.400000. The addend has six
    // decimals either way.
    return QDS::UString::format(unit.factor < smallest ? "(%g, %f)" : "(%f, %f)", unit.factor, unit.addend).to_locale();
}

static void list_types(IDocument& document, tag_t part, MeasureRef measure, const TypeRefVector& stored,
                       bool stored_only) {
    const auto add_row = [&](std::vector<std::string> cells) {
        // Applies to the heading as well as the rows, which keeps the columns aligned. The
        // location must therefore stay the last cell in both.
        if (stored_only) cells.pop_back();  // the location goes without saying
        document.AddRow(std::move(cells));
    };
    const std::string key = GetName(measure) + std::string("Types");
    document.BeginSection(key, UNITS__text("UnitInformationMeasureTypes", "Units"));
    add_row({UNITS__text("UnitInformationUnitTypeName", "Name"), UNITS__text("UnitInformationUnitTypeSymbol", "Symbol"),
             UNITS__text("UnitInformationUnitTypeConversionData", "ConversionData"),
             UNITS__text("UnitInformationUnitTypeUserDefined", "User Defined"),
             UNITS__text("UnitInformationUnitTypeBase", "Base"),
             UNITS__text("UnitInformationUnitTypeDataEntryOverride", "Data Entry"),
             UNITS__text("UnitInformationUnitTypeInfoOverride", "Information"), location_title()});
    // Goes through the units accessible from the part and looks each up in stored, which tells the
    // part's own from the system's.
    for (const TypeRef unit : GetTypes(part, measure)) {
        const bool in_part = std::ranges::count(stored, unit);
        if (stored_only && !in_part) continue;
        const Definition known = GetDefinition(part, unit);
        add_row({GetLocalizedName(unit), GetLocalizedSymbol(unit), write_conversion(known), yes_if(IsUserDefined(unit)),
                 yes_if(unit == GetBaseType(part, measure)),
                 preference(unit, GetDefaultTypeOverride(part, measure), GetSystemDefaultType(part, measure)),
                 preference(unit, GetInfoTypeOverride(part, measure), GetSystemInfoType(part, measure)),
                 location(in_part)});
    }
    document.EndSection(key);
}

static void units_list_measures_and_types(IDocument& document, tag_t part, bool stored_only) {
    const TypeRefVector stored = GetStoredTypes(part);
    for (const MeasureRef measure : GetMeasures()) {
        // A measure counts as being in the part as soon as one of the stored units belongs to it.
        const bool in_part = std::ranges::any_of(stored, [&](TypeRef unit) { return GetMeasure(unit) == measure; });
        if (stored_only && !in_part) continue;
        document.BeginSection(GetName(measure), GetLocalizedName(measure));
        list_properties(document, measure, in_part);
        list_types(document, part, measure, stored, stored_only);
        document.EndSection(GetName(measure));
    }
}

static void report_measures(const std::string& title, bool stored_only) {
    // Without a work part nothing is opened or written.
    if (!UNITS__need_work_part(title)) return;
    report("UnitMeasuresAndTypes", title,
           [&](IDocument& document) { units_list_measures_and_types(document, CONTEXT_ask_work_part(), stored_only); });
}

void UNITS_list_in_part_information() {
    // True leaves out measures and units that the part doesn't store.
    report_measures(
        UNITS__text("UnitManagerListMeasuresAndTypes", "Measures and Units Stored in the Current Work Part"), true);
}
void UNITS_list_information() {
    // False lists everything accessible and adds the location column to tell part from system.
    report_measures(
        UNITS__text("UnitInformationListMeasuresAndTypes", "Measures and Units Accessible From the Current Work Part"),
        false);
}

// ---- Overrides ----
static void list_overrides(IDocument& document, tag_t part) {
    const std::string yes = UNITS__text("UnitYesValue", "Yes");
    document.BeginSection("UnitTypeOverridesTable", "");
    document.AddRow({UNITS__text("MeasureName", "Measure Name"), UNITS__text("UnitTypeName", "Unit Name"),
                     UNITS__text("UnitTypeSymbol", "Unit Symbol"),
                     UNITS__text("UnitTypeDataEntryOverride", "Data Entry"),
                     UNITS__text("UnitTypeInfoOverride", "Information"), UNITS__text("UnitTypeLocation", "Location")});
    for (const MeasureRef measure : GetMeasures())
        for (const TypeRef unit : GetTypes(part, measure)) {
            // Both flags may hold for one unit, which then gets a single row with both columns
            // filled. Units that override nothing are left out.
            const bool for_entry = unit == GetDefaultTypeOverride(part, measure);
            const bool for_info = unit == GetInfoTypeOverride(part, measure);
            if (for_entry || for_info)  // only parts have overrides
                document.AddRow({GetLocalizedName(measure), GetLocalizedName(unit), GetLocalizedSymbol(unit),
                                 for_entry ? yes : "", for_info ? yes : "", UNITS__text("UnitLocationPart", "Part")});
        }
}

void units_list_type_overrides(DLG_cb_data_s*, units_manager_data_s* data) {
    // Uses the part held by the dialog's data, where the measure reports ask for the current work
    // part.
    report("unitTypeOverrides", UNITS__text("ListUnitTypeOverridesInPart", "Unit Type Overrides"),
           [&](IDocument& document) { list_overrides(document, data->part); });
}

// ---- Export ----
static void export_units(tag_t part, const char* cue, const char* usual_name) {
    // If set, this variable replaces the suggested file name for both exports; the user can still
    // choose another in the file box.
    const char* chosen_by_site = ENV_translate_variable("QDII_UNITS_USER_DEFINED_FILE");
    std::string file;  // never empty after OK
    if (MT_create_filebox(nat110(cue), nat110("File Selection"), "*.xml", chosen_by_site ? chosen_by_site : usual_name,
                          &file, MT_for_writing) != MT_OK)
        return;
    // Reached only after OK. Zero means the export succeeded and nothing more is shown.
    if (const int error = ExportToXml(part, file)) mtCFIErrorDialog(file, error);
}

void units_manager_export_part(DLG_cb_data_s*, units_manager_data_s* data) {
    export_units(data->part, "Specify file for units database to be written", "units.xml");
}
void units_manager_export_system(DLG_cb_data_s*, units_manager_data_s*) {
    // The null tag stands for no part, which selects the system's units.
    export_units(NULL_TAG, "Specify file for system units database to be written", "system_units.xml");
}
