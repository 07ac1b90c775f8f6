/*
 * Lists a drawing with its size, scale, projection angle and visible layers, followed by each of
 * its views. If it is also the drawing on display in the root part, the names of its views are
 * drawn on the sheet before the views are listed. The drawing of names can be asked for by itself
 * as well, and then finds the current drawing on its own.
 */
#include "qdutilsint/information/drawing_info.h"

#include <set>

#include "corebase/l10n.h"
#include "sheetwork/drafting_facts.h"
#include "sheetwork/dwg.h"
#include "src/information/member_view.h"
#include "toolshelf/listwin.h"
#include "toolshelf/object_info.h"
#include "viewkit/dss_temp.h"
#include "viewkit/shown.h"
#include "viewkit/view.h"
#include "viewkit/view_layers.h"

using namespace QDS;
using Math::Point3;
using namespace member_view;

static tag_t ask_shown_drawing() {  // in the root part
    const tag_t drawing = DWG_ask_current_drawing();
    // A current drawing of another part counts as none, so callers need only test for null.
    return PART_ask_part_of_object(drawing) == CONTEXT_ask_root_part() ? drawing : NULL_TAG;
}

// ---- The names of the views, in the picture ----
static Point3 ask_lower_left(tag_t view) {  // of its bounds, on the sheet
    const DSS_view_s& sight = DSS_VIEW_ask(view);
    const auto [left, right, bottom, top] = DSS_VIEW_ask_bounds(view);
    // Bounds are relative to the view's place and unscaled: place 100, left -20 and scale 0.5 give
    // x = 90.
    return {sight.place.x + left * sight.scale, sight.place.y + bottom * sight.scale, 0};
}

void INFO_view_display_names() {
    constexpr int asterisk = 3;
    constexpr double gap = 0.2, inches = 0.125;
    constexpr std::size_t most_characters = 385;
    const tag_t drawing = ask_shown_drawing();
    if (!drawing) return;
    const tag_t sheet = DWG_ask_drawing_view(drawing);
    const double factor = DWG_ask_part_to_drawing_factor(drawing);
    std::set<tag_t> named;  // a broken view stands there itself and by its decorations
    for (const tag_t member : DWG_ask_views_of_drawing(drawing)) {
        const DWG_facts_s& facts = DWG_ask_facts(member);
        if (facts.slave) continue;
        // A decoration stands for its master, so both lead to the same tag.
        const tag_t view = facts.decoration && facts.master ? facts.master : member;
        // insert reports false for a tag already there, so each view is named once. The activity
        // test comes first, which keeps inactive views out of the set.
        if (!DSS_VIEW_ask_active_vseq_of_tag(view) || !named.insert(view).second) continue;
        DSS_TEMP_display_markers({DSS_VIEW_ask(view).place}, asterisk, {}, sheet);
        const Point3 corner = ask_lower_left(view);
        const std::string name = OM_ask_user_name(view);
        // The gap is added in sheet measure before the division: corner 9.8, gap 0.2 and factor 2
        // give 5.
        DSS_TEMP_display_text(std::string(STR_cut(name, name.size(), most_characters)),
                              {(corner.x + gap) / factor, (corner.y + gap) / factor, 0}, {}, inches, sheet);
    }
}

// ---- The listing ----
static void list_sheet(tag_t drawing) {
    double width, height, on_sheet, in_model;
    DWG_ask_size(drawing, &width, &height);
    DWG_ask_scale(drawing, &on_sheet, &in_model);
    output_length("Height", height);
    output_length("Length", width);
    // Written as a single quotient: 1 on the sheet for 2 in the model gives 0.5.
    output_number("Drawing Scale", on_sheet / in_model);
    base_ListWin_OutputSep(LISTWIN_empty_line);
    const bool third = DWG_ask_projection_angle(drawing) == DWG_third_angle;
    output("Orthographic Projection Angle", std::string(nat110(third ? "Third" : "##02First")));

    const tag_t sheet = DWG_ask_drawing_view(drawing);
    // Chooses both the wording and the mask below, which must agree.
    const bool own_layers = TAG_ask<VIEW_view>(sheet)->has_own_layers;
    output("Visible Layers  ", std::string(nat110(own_layers ? "Drawing Specific" : "Global")));
    base_ListWin_BitMask(std::string(16, ' '),
                         own_layers ? base_Layer_AskVisibleInView(sheet) : LAYER_ask_global_visible_mask());
    base_ListWin_OutputSep(LISTWIN_empty_line);
}

void INFO_drawing(tag_t drawing) {
    if (RM_ask_entity_type(drawing) != RM_drawing) return;  // it was deleted
    const std::vector<tag_t> views = DWG_ask_views_of_drawing(drawing);
    base_ListWin_OutputSep(LISTWIN_empty_line);
    output("Information on Drawing", OM_ask_user_name(drawing));
    if (DMV_ask_settings(DWG_ask_drawing_view(drawing)).out_of_date)
        listUIaddLine(nat110("This drawing is      OUT-OF-DATE"));
    list_sheet(drawing);
    base_ListWin_OutputInteger("Number of Drawing Views", static_cast<int>(views.size()));
    base_ListWin_OutputSep(LISTWIN_thin_rule);
    // The names are drawn only for the drawing on display, because INFO_view_display_names takes
    // no argument and would otherwise mark a different one.
    if (drawing == ask_shown_drawing()) INFO_view_display_names();
    for (const tag_t view : views) {
        output("Information on View", OM_ask_user_name(view));
        INFO_dmv(view);
        DSS_VIEW_list_info(view, INFO_view_sight);
        base_ListWin_OutputSep(LISTWIN_thin_rule);
    }
    base_ListWin_OutputSep(LISTWIN_thick_rule);
}
