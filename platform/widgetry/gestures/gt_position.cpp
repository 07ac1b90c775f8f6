/*
 * Asks for a position by running a dialog around a selection that lives as long as the call. A
 * click ends the dialog's loop, and the stored gesture is then converted to a point in the
 * displayed part. The two requests differ in their rubber band: one takes over the band that
 * waits, the other draws its own from a fixed point.
 */
#include "widgetry/gestures/gt_position.h"

#include "viewkit/ogp.h"
#include "widgetry/gestures/git_rub.h"
#include "widgetry/windows/uipos.h"

using QDS::Math::Point3;

static GT_position_s ask_position(const C_MSG_PTR& cue, int options, QDUI_selection_s& selection) {
    selection.mask = GIT_GCB_SINGLE_POSITION | GIT_GCB_PRE_POSITION_NOTIFY;
    selection.callback = [&](DLG_cb_data_s* dialog, auto*) {
        if (selection.gesture.code == SEL_POSITION) mtEndEventLoop(dialog, RESPONSE_GIVEN);
    };
    const int response = GT_run_dialog(cue, {{MT_SELECTION, "", &selection}}, {}, 0, options);
    // Leaving by Cancel brings no further gesture that would erase the band, so it is erased here
    // for each response.
    OGP_erase();
    if (response != RESPONSE_GIVEN) return {response};
    const SEL_gesture_s& click = selection.gesture;
    return {response, DISPLAY_ask_tag_of_active_vseq(click.vseq), UIPOS_in_view(click.position, click.vseq)};
}

GT_position_s gt131(const C_MSG_PTR& cue, int options) {
    QDUI_selection_s selection;
    GIT_take_future_rub(&selection);
    return ask_position(cue, options, selection);
}

GT_position_s gt139(const C_MSG_PTR& cue, int options, GT_band_e band, const Point3& from) {
    QDUI_selection_s selection;
    selection.rubber_band = [&](GIT_rub_data_s* pointer) {
        const Point3 a = MAP_abs_to_vdc(pointer->vseq, from), b = pointer->position;
        std::vector points{a, b};
        // The corners are made in device coordinates, so the sides stay parallel to the screen:
        // (1,1) and (4,3) give (4,1) and (1,3) between them.
        if (band == GT_rectangle_band) points = {a, {b.x, a.y, a.z}, b, {a.x, b.y, b.z}, a};
        for (Point3& point : points) point = UIPOS_in_view(point, pointer->vseq);
        OGP_polyline(pointer->vseq, points);
    };
    return ask_position(cue, options, selection);
}
