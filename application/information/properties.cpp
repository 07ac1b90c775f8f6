// The commands that list what bodies and flat faces come to.
#include "gaugework/properties.h"

#include "application/command.h"
#include "application/measure/left_out.h"
#include "application/part_files/overtaken.h"
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "featurecore/update_marks.h"
#include "modelaid/wcs_set.h"
#include "modelstore/context.h"
#include "modelstore/unit.h"
#include "qdutilsint/information/property_listings.h"
#include "userwords/user.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/selection/sel_command.h"

// Lists the selected objects, or answers why that can't be done: an error code.
using List = int (*)(const std::vector<tag_t>& objects);

static void select_and_list(const char* title, const char* cue, const SEL_filter_s& filter, List list) {
    QDUI_selection_s selection{.mask = GIT_GCB_CLASS_LIKE_SELECTION,
                               .scope = SEL_SCOPE_ANY_PART,
                               .filter = filter,
                               .takes_whole_part = filter.admits({.type = RM_component})};
    const auto finish = [&](auto*, auto*) {
        const std::vector<tag_t> objects = SEL_ask_tags_in_list(&selection.selected);
        const int error = objects.empty() ? 0 : list(objects);
        if (objects.empty() || error) {
            mtErrorDialog(title, {error ? ERROR_decode(error) : cue});
            return false;
        }
        if (const std::string doubt = FREC_ask_doubt(objects); !doubt.empty()) UI_print(doubt);
        tell_of_overtaken_parts();
        return true;
    };
    mtDialogExtended(cue, title,
                     {{MT_SELECTION, "", &selection}, SEL_start_with_preselected(&selection), {MT_OK_CB, finish}});
    SEL_free_list(&selection.selected);
}

static void tell_where_it_counts_from() {
    if (!WCS_is_absolute())
        UI_print(nat110("The centre, and what is marked (Work), count from the work coordinate system."));
}
static int list_mass(const std::vector<tag_t>& bodies) {
    double values[MASS_value_count];
    const int error = MEASURE_calculate_mass_listing(bodies, values);
    if (error) return error;
    MODL_ui_info_masspr(values);
    tell_where_it_counts_from();
    for (const std::string& line : describe_doubts_of_mass(bodies)) UI_print(line);
    return 0;
}
// What the user prefers doesn't count for numbers that bear no unit.
static std::string ask_length_unit() {
    using namespace QDS::Part::Unit;
    return GetLocalizedSymbol(GetBaseType(CONTEXT_ask_work_part(), MeasureRef(MEASURE_LENGTH)));
}
static int list_area(const std::vector<tag_t>& faces) {
    double values[AREA_value_count];
    const int error = MEASURE_calculate_area_listing(faces, values);
    if (error) return error;
    MODL_ui_info_areapr(values);
    UI_print(QDS::UString::format(nat110("Unit of length: %s"), ask_length_unit()).to_locale());
    tell_where_it_counts_from();
    return 0;
}

static const Command commands[] = {
    Command{{.name = "Mass Properties",
             .menu = "Analysis",
             .help = "Lists the volume, the mass, the centre and the moments of inertia of bodies.",
             .obstacle = needs_work_part,
             .run =
                 [] {
                     select_and_list("Mass Properties", "Select solid bodies or components",
                                     {{RM_solid, RM_body, SEL_solid_body}, {RM_component}}, list_mass);
                 }}},
    Command{{.name = "Area Properties",
             .menu = "Analysis",
             .help = "Lists the area, the centre and the moments of flat faces, as seen on the work plane.",
             .obstacle = needs_work_part,
             .run = [] {
                 SEL_filter_s filter;
                 SEL_enable_named_filter(&filter, "ORVANE_FE_PLANAR_FACE");
                 select_and_list("Area Properties", "Select flat faces", filter, list_area);
             }}}};
