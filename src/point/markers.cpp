// Where the point lies and where its offset leads, as temporary graphics.
#include "sheetwork/drafting_facts.h"
#include "sheetwork/dwg.h"
#include "src/point/common.h"
#include "src/point/create.h"
#include "toolshelf/rtenv.h"
#include "viewkit/dss_temp.h"

using QDS::Math::Point3, QDS::Math::Vector3;

namespace {
struct Spot {
    Point3 at;
    tag_t view;  // none: in all views of the model
};
}  // namespace

// Picks the drawing sheet's view if the position was mapped to a certain view or clicked on the
// sheet with no object under it. The vseq serves just for that test; without a sheet the view is
// null either way.
static Spot ask_spot(const UI_POINT_frame_s& frame, const Point3& at, int vseq = POINT_ALL_VIEWS) {
    const tag_t sheet = DWG_ask_drawing_view(DWG_ask_current_drawing());
    const bool was_clicked_there = !frame.picked_object && frame.selection_view == sheet;
    return {at, vseq != POINT_ALL_VIEWS || was_clicked_there ? sheet : NULL_TAG};
}

static Spot ask_display_spot(UI_POINT_frame_s* frame, const Point3& point) {
    Point3 shown;
    // Stays at all views unless the mapping names a view, which tells ask_spot to use the sheet.
    int vseq = POINT_ALL_VIEWS;
    POINT_ask_temp_display_origin(frame, &point, &shown, &vseq);
    return ask_spot(*frame, shown, vseq);
}

static bool is_shown_in_its_view(const UI_POINT_frame_s* frame) {
    return frame->suppress_temp_display && DSS_VIEW_is_unexpanded_member_view(frame->selection_view);
}

void UI_POINT__display_temp_pt(UI_POINT_frame_s* frame, Point3* point) {
    constexpr int asterisk = 3;
    UI_POINT__trace("UI_POINT__display_temp_pt\n");
    const bool in_point_view =
        frame->point_view && (frame->suppress_temp_display || frame->offset_mode_changed || frame->map_view);
    const bool on_sheet = frame->in_dialog && frame->allow_nested_constructor && DWG_ask_current_drawing();
    // Converted first, as both branches below expect coordinates of the displayed part.
    const Point3 place = POINT__in_displayed_part(*point);
    // In these cases the position is shown where it is; mapping it to the drawing would move the
    // marker away from the point.
    const bool stays = in_point_view || on_sheet || DMV_is_view_expanded();
    const Spot spot = stays ? ask_spot(*frame, place) : ask_display_spot(frame, place);
    DSS_TEMP_display_markers({spot.at}, asterisk, {}, spot.view);
}

void UI_POINT__display_cone_head(UI_POINT_frame_s* frame, const Point3& at) {
    if (frame->no_vector_display) return;
    // A direction needs the same change from work to displayed space as the position, or the cone
    // would point elsewhere in an assembly.
    const Vector3 direction =
        CONTEXT_ask_transform(CONTEXT_work_space, CONTEXT_displayed_space)(frame->offset_direction);
    Vector3 shown;
    int vseq = POINT_ALL_VIEWS;
    POINT_ask_temp_display_vec(frame, &direction, &shown, &vseq);
    // A point shown in its own member view needs no mapping to the drawing, so its coordinates are
    // used directly.
    const Spot origin = is_shown_in_its_view(frame) ? Spot{frame->point, NULL_TAG}
                                                    : ask_display_spot(frame, POINT__in_displayed_part(at));
    DSS_TEMP_display_cone_head(origin.at, shown, {}, origin.view);
}

void UI_POINT__displayVectorConehead(UI_POINT_frame_s* frame) {
    if (!is_shown_in_its_view(frame)) UI_POINT__display_cone_head(frame, frame->point);
}

// Changes frame->point itself, not just a marker, so a second call would map an already mapped
// point. Nothing happens in an expanded view, off the drawing or in a sketch, where the point
// keeps its coordinates.
void UI_POINT__map_view_dependent(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__map_view_dependent\n");
    if (!DMV_is_view_expanded() && cu0007() == CU_on_drawing && RTENV_ask_env() != RTENV_sketch)
        frame->point = ask_display_spot(frame, frame->point).at;
}
