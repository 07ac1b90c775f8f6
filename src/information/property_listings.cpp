/*
 * Lists mass and area properties that the caller has already computed and passes as one flat array
 * of numbers. Two static tables say which index belongs to which label, heading and measure, and
 * list_sections walks through such a table and writes it below a header with the work part and the
 * time. A new line in a listing therefore needs a table entry and no new code.
 */
#include "qdutilsint/information/property_listings.h"

#include "corebase/clock.h"
#include "gaugework/properties.h"
#include "modelstore/context.h"
#include "modelstore/part_names.h"
#include "toolshelf/listwin.h"

namespace {

// labels[i] names the number at first + i, so the labels must follow the order of the array. A row
// that gives no measure is listed as unitless.
struct Values {  // that stand in a row in the array
    int first;
    std::vector<const char*> labels;
    KQ_UNIT_MEASURE_TYPE_e measure = MEASURE_UNITLESS;
};
// Headings are written one per line above the rows. A section may have none, or several, as the
// circle in the area listing has.
struct Section {
    std::vector<const char*> headings;
    std::vector<Values> values;
};

}  // namespace

void MODL_ui_info_work_part_header() {
    const std::string now = CLOCK_format_date_time(CLOCK_qd_comp_to_date(CLOCK_ask_qd_comp_time()),
                                                   CLOCK_date_in_listing, CLOCK_time_in_minutes);
    const std::string part = PART_name_for_display(PART_leaf_name, CONTEXT_ask_work_part());
    // Gives the part's leaf name, then the date and time to the minute, as "part : time ".
    base_ListWin_OutputString("Work Part", QDS::UString::format("%s : %s ", part, now));
}

// The array comes without a length, so it must reach the last index that the table names. A row of
// nine labels, such as the principal axes of a mass, reads first to first + 8.
static void list_sections(tag_t part, const std::vector<Section>& sections, const double* values) {
    MODL_ui_info_work_part_header();
    for (const Section& section : sections) {
        // The empty line precedes a section even when it has no heading, so it also parts the
        // header from the first values.
        base_ListWin_OutputSep(LISTWIN_empty_line);
        for (const char* heading : section.headings) base_ListWin_OutputLine(nat110(heading));
        for (const auto& [first, labels, measure] : section.values)
            for (std::size_t i = 0; i < labels.size(); ++i)
                base_ListWin_OutputReal(part, labels[i], values[first + i], measure);
    }
}

void MODL_ui_info_masspr(double* values) {
    constexpr auto length = MEASURE_LENGTH, inertia = MEASURE_MOMENT_OF_INERTIA, moment = MEASURE_FIRST_MOMENT;
    // Built once, at the first call, and shared by later ones. Labels with the same text in
    // different sections are told apart only by their headings. Products of inertia run yz, xz,
    // xy, unlike the moments, which run x, y, z.
    static const std::vector<Section> sections{
        {{},
         {{MASS_density, {"Density"}, MEASURE_MASS_DENSITY},
          {MASS_surface_area, {"##20Area"}, MEASURE_AREA},
          {MASS_volume, {"Volume"}, MEASURE_VOLUME},
          {MASS_mass, {"Mass"}, MEASURE_MASS}}},
        {{"First Moments"}, {{MASS_first_moments, {"Mxc", "Myc", "Mzc"}, moment}}},
        {{"Center of Mass"}, {{MASS_centre, {"Xcbar", "Ycbar", "Zcbar"}, length}}},
        {{"Moments of Inertia (Work)"}, {{MASS_work_moments, {"Ixxw", "Iyyw", "Izzw"}, inertia}}},
        {{"Moments of Inertia (Centroidal)"}, {{MASS_centroidal_moments, {"Ixx", "Iyy", "Izz"}, inertia}}},
        {{"Moments of Inertia (Spherical)"}, {{MASS_spherical_moment, {" "}, inertia}}},
        {{"Products of Inertia (Work)"}, {{MASS_work_products, {"Pyzw", "Pxzw", "Pxyw"}, inertia}}},
        {{"Products of Inertia (Centroidal)"}, {{MASS_centroidal_products, {"Pyz", "Pxz", "Pxy"}, inertia}}},
        {{"Radii of Gyration (Work)"}, {{MASS_work_gyration, {"Rgxw", "Rgyw", "Rgzw"}, length}}},
        {{"Radii of Gyration (Centroidal)"}, {{MASS_centroidal_gyration, {"Rgx", "Rgy", "Rgz"}, length}}},
        {{"Radii of Gyration (Spherical)"}, {{MASS_spherical_gyration, {" "}, length}}},
        {{"Principal Axes"},
         {{MASS_principal_axes, {"Xp(X)", "Xp(Y)", "Xp(Z)", "Yp(X)", "Yp(Y)", "Yp(Z)", "Zp(X)", "Zp(Y)", "Zp(Z)"}}}},
        {{"Principal Moments of Inertia"}, {{MASS_principal_moments, {"Ixxp", "Iyyp", "Izzp"}, inertia}}}};
    // Made before the first line is written and kept until the function returns.
    const BASE_LISTWIN_device device;
    list_sections(CONTEXT_ask_work_part(), sections, values);
    base_ListWin_OutputSep(LISTWIN_empty_line);
}
void modl_ui_info_masspr_ftn(double* values) { MODL_ui_info_masspr(values); }

void MODL_ui_info_areapr(double* values) {
    constexpr auto inertia = MEASURE_MOMENT_OF_INERTIA, moment = MEASURE_FIRST_MOMENT;  // of areas, without a unit
    // The first moments run MY, then MX, the other way round from the mass table. The principal
    // axes take two rows here because x and y have start indexes of their own, where the mass
    // table reads all nine numbers in one row.
    static const std::vector<Section> sections{
        {{}, {{AREA_perimeter, {"Perimeter"}}, {AREA_area, {"##21Area"}}}},
        {{"First Moments"}, {{AREA_first_moments, {"MY", "MX"}, moment}}},
        {{"Center of Mass"}, {{AREA_centre, {"Xbar", "Ybar"}}}},
        {{"Moments of Inertia (Work)"}, {{AREA_work_moments, {"Ixxw", "Iyyw"}, inertia}}},
        {{"Moments of Inertia (Centroidal)"}, {{AREA_centroidal_moments, {"Ixx", "Iyy"}, inertia}}},
        {{"Moment of Inertia (Polar)"}, {{AREA_polar_moment, {" "}, inertia}}},
        {{"Product of Inertia (Work)"}, {{AREA_work_product, {"Pxyw"}, inertia}}},
        {{"Product of Inertia (Centroidal)"}, {{AREA_centroidal_product, {"Pxy"}, inertia}}},
        {{"Radii of Gyration (Work)"}, {{AREA_work_gyration, {"Rgxw", "Rgyw"}}}},
        {{"Radii of Gyration (Centroidal)"}, {{AREA_centroidal_gyration, {"Rgx", "Rgy"}}}},
        {{"Radii of Gyration (Polar)"}, {{AREA_polar_gyration, {" "}}}},
        {{"Principal Axes"}, {{AREA_principal_x, {"Xp(X)", "Xp(Y)"}}, {AREA_principal_y, {"Yp(X)", "Yp(Y)"}}}},
        {{"Principal Moments of Inertia"}, {{AREA_principal_moments, {"Ixxp", "Iyyp"}, inertia}}},
        {{"Circle Size", "  Center"},
         {{AREA_circle_centre, {"    XC", "    YC"}}, {AREA_circle_diameter, {"  Diameter"}}}}};
    const BASE_LISTWIN_device device;
    // No part goes with these numbers. Perimeter, area, centre and radii have no measure in the
    // table either, so they are listed as unitless.
    list_sections(NULL_TAG, sections, values);
}
void modl_ui_info_areapr_ftn(double* values) { MODL_ui_info_areapr(values); }
