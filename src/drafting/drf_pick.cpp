/*
 * Turns positions on a drawing into views, sheet coordinates and model points, and decides which
 * curves may be picked as arcs. Positions are first brought to sheet coordinates, where the views'
 * bounds can be compared with them. One search then finds the view, either strictly around the
 * position or, if the mode allows it, the nearest one. The entry points differ in which views they
 * offer to that search and in how they report the result.
 */
#include "qdutilsint/drafting/drf_pick.h"

#include <algorithm>
#include <span>

#include "notework/splarc.h"
#include "sheetwork/drafting_facts.h"
#include "sheetwork/dwg.h"
#include "undoledger/ki.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/map.h"
#include "viewkit/shown.h"
#include "viewkit/view.h"
#include "widgetry/selection/sel.h"
#include "widgetry/windows/uipos.h"

using QDS::Math::Point3;

// Only a curve that may be an arc is tested against the view. The other kinds are decided by their
// type alone.
int drf_Pick_FilterArcs(tag_t* object, int*, void*, QDUI_selection_s* selection) {
    const tag_t view = DWG_ask_current_drawing() ? DISPLAY_ask_tag_of_active_vseq(selection->gesture.vseq) : NULL_TAG;
    const int type = ANN_SPLARC_ask_curve_type(*object);
    return type == ANN_maybe_arc ? ANN_SPLARC_is_object_a_valid_arc(*object, view) : type != ANN_never_arc;
}

// Takes a position in the work view's device coordinates. Without a drawing it returns 0 and
// writes nothing; off the drawing it also returns 0, but the outputs are written.
int drf_Pick_PosInDrawing(double* position, int* view, double* drawing_position) {
    const tag_t drawing = DWG_ask_current_drawing();
    if (!drawing) return 0;
    *view = DSS_VIEW_ask_work_vseq();
    const Point3 seen = UIPOS_in_view({position[0], position[1], 0}, *view);
    drawing_position[0] = seen.x * DWG_ask_part_to_drawing_factor(drawing);
    drawing_position[1] = seen.y * DWG_ask_part_to_drawing_factor(drawing);
    return DWG_is_point_on_dwg(drawing, {drawing_position[0], drawing_position[1], 0});
}

// ---- The view at a position ----
static Point3 map_to_sheet(tag_t view, double x, double y) {
    // Other views already have sheet coordinates. A member view at (100, 50) with scale 0.5 puts
    // its point (20, 10) at (110, 55).
    if (!VIEW_is_drafting_member(view)) return {x, y, 0};
    const DSS_view_s& as = DSS_VIEW_ask(view);
    return {as.place.x + as.scale * x, as.place.y + as.scale * y, 0};
}

// Each piece of a broken view is tested by its own bounds and centre, but the view it belongs to
// is returned.
static tag_t search(std::span<const tag_t> views, const Point3& at, bool must_be_inside, bool must_be_on_screen) {
    tag_t found = NULL_TAG;
    double least = 0;
    for (const tag_t view : views) {
        const std::vector<tag_t>& breaks = DWG_ask_facts(view).breaks;
        for (const tag_t piece : breaks.empty() ? std::vector{view} : breaks) {
            if (!TAG_ask<VIEW_view>(piece)) continue;
            const auto [left, right, bottom, top] = DSS_VIEW_ask_bounds(piece);
            const Point3 low = map_to_sheet(piece, left, bottom), high = map_to_sheet(piece, right, top);
            const bool inside = at.x >= low.x && at.x <= high.x && at.y >= low.y && at.y <= high.y;
            if ((must_be_inside && !inside) || (must_be_on_screen && !DSS_VIEW_is_on_screen(piece))) continue;
            const double distance = VEC3_mag(low + 0.5 * (high - low) - at);
            // Once a drafting member is found, only another member with a nearer centre replaces
            // it. Members with centres 30 and 12 away thus give the second, and an equal distance
            // keeps the first.
            if (VIEW_is_drafting_member(found) && !(VIEW_is_drafting_member(view) && distance < least)) continue;
            found = view;
            least = distance;
        }
    }
    return found;
}

int drf_Pick_ViewFromPos(int mode, double* position, int highlight, tag_t* views, int view_count, tag_t* view) {
    // A negative count would turn into a huge size, so it is taken as 0.
    const std::span<const tag_t> given(views, std::max(view_count, 0));
    const Point3 at{position[0], position[1], 0};
    *view = search(given, at, true, mode != DRF_also_hidden);
    // The second pass drops the need to be inside and takes the nearest view, unless the mode is
    // DRF_only_inside.
    if (!*view && mode != DRF_only_inside) *view = search(given, at, false, mode != DRF_also_hidden);
    // A highlight of 0 does not leave the view alone but takes its highlighting away.
    if (*view) (highlight ? DSS_HILT_highlight_object : DSS_HILT_unhighlight_object)(*view);
    return *view != NULL_TAG;
}

int drf_Pick_PosToDrawingView(int mode, double* position, int highlight, int excluded_views, int* view_value,
                              tag_t* view) {
    *view_value = 0;
    *view = NULL_TAG;
    const std::vector<tag_t> all = DWG_ask_views_of_drawing(DWG_ask_current_drawing());
    const std::vector<tag_t>& excluded = KI_gtinli(excluded_views);
    if (all.size() <= excluded.size()) return 0;
    std::vector<tag_t> candidates = all;
    std::erase_if(candidates, [&](tag_t one) {
        // Unless hidden views are asked for too, a candidate needs a member state of 0 and an
        // active view number of at least 1.
        const bool takes_picks = DWG_ask_facts(one).member_state == 0 && DSS_VIEW_ask_active_vseq_of_tag(one) >= 1;
        return std::ranges::count(excluded, one) || (mode != DRF_also_hidden && !takes_picks);
    });
    if (!drf_Pick_ViewFromPos(mode, position, highlight, candidates.data(), static_cast<int>(candidates.size()), view))
        return 0;
    *view_value = static_cast<int>(std::ranges::find(all, *view) - all.begin()) + 1;
    return 1;
}

// ---- The place of a click ----
Point3 drf_Pick_PlaceOnSheet(const SEL_gesture_s& click) {  // each view has its own device coordinates
    const tag_t view = DISPLAY_ask_tag_of_active_vseq(click.vseq);
    const Point3 seen = UIPOS_in_view(click.position, click.vseq);
    return VIEW_is_drafting_member(view) ? MAP_model_point_to_drawing_view(view, seen) : Point3{seen.x, seen.y, 0};
}

// The click goes from its own view to the sheet and on to the work view's device coordinates,
// which drf_Pick_PosInDrawing expects. The result is empty without a drawing, off the sheet or if
// no view is found.
std::optional<Point3> drf_Pick_PlaceInModel(const SEL_gesture_s& click, tag_t* view) {
    const Point3 cursor = MAP_abs_to_vdc(DSS_VIEW_ask_work_vseq(), drf_Pick_PlaceOnSheet(click));
    double position[] = {cursor.x, cursor.y}, on_sheet[2];
    int work_view = 0;
    if (!drf_Pick_PosInDrawing(position, &work_view, on_sheet)) return {};
    std::vector<tag_t> members = DWG_ask_views_of_drawing(DWG_ask_current_drawing());
    const int count = static_cast<int>(members.size());
    // This mode also accepts the nearest view, so a click between views still gets a place in the
    // model.
    if (!drf_Pick_ViewFromPos(DRF_also_hidden, on_sheet, false, members.data(), count, view)) return {};
    return MAP_drawing_to_model(*view, {on_sheet[0], on_sheet[1], 0});
}
