// The point under the cursor, in the model or on a drawing.
#include "corebase/scope.h"
#include "numerix/wcs.h"
#include "qdutilsint/drafting/drf_pick.h"
#include "sheetwork/dwg.h"
#include "src/point/common.h"
#include "toolshelf/rtenv.h"
#include "viewkit/view.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/windows/uipos_grid.h"

using QDS::Math::Point3;

// Turns a cursor position into a point, in a sketch, in a model view, in a member view of a
// drawing or on the sheet itself. UI_POINT__cursor_pt_position first asks whether the cursor is
// allowed, then has place_at_cursor write the position to frame->point, and only then creates a
// smart or a plain point from it. The frame carries the position and the gesture between these
// steps. In the sketch and on the sheet, snapping reads the global wcs, so its value at the time
// of the call decides the grid.
static Point3 snap_in_wcs_plane(const Point3& cursor, int vseq) {
    return UIPOS_in_plane_with_snap(cursor, vseq, wcs.origin, wcs.axes);
}

// A sheet's grid starts at its corner, wherever the work coordinate system is.
static Point3 snap_on_sheet(const Point3& on_sheet) {
    const int vseq = DSS_VIEW_ask_work_vseq();
    // The replacement of wcs has to be in place before snap_in_wcs_plane reads it, and it lasts
    // until the return value has been computed.
    const QDS::Meanwhile on_the_sheet(wcs, {});
    return snap_in_wcs_plane(MAP_abs_to_vdc(vseq, on_sheet), vseq);
}

static bool place_in_member_view(UI_POINT_frame_s* frame) {
    tag_t view = NULL_TAG;
    const std::optional<Point3> place = drf_Pick_PlaceInModel(frame->selection->gesture, &view);
    if (!place) return false;
    UI_POINT__note_view(frame, DSS_VIEW_ask_active_vseq_of_tag(view));
    frame->selection_view = view;  // a hidden one has no number
    frame->point = *place;
    return true;
}

static bool place_on_drawing(UI_POINT_frame_s* frame) {
    const tag_t drawing = DWG_ask_current_drawing();
    if (!drawing) return false;
    if (!frame->map_cursor_to_dwg) return place_in_member_view(frame);
    if (RTENV_ask_env() == RTENV_sketch) return false;  // which lies in the plane of the work coordinate system
    frame->point = snap_on_sheet(drf_Pick_PlaceOnSheet(frame->selection->gesture));
    POINT_cursor_pt_position(frame);
    return true;
}

// False beside all views of a sheet, which is nowhere in the model.
static bool place_at_cursor(UI_POINT_frame_s* frame) {
    // A sketch opened while a drawing is current gets false from the sheet branch and lands in the
    // sketch case below. That test must therefore stay ahead of the drawing test, which would
    // refuse the position.
    if (place_on_drawing(frame)) return true;
    const SEL_gesture_s& gesture = frame->selection->gesture;
    if (RTENV_ask_env() == RTENV_sketch)
        frame->point = snap_in_wcs_plane(gesture.position, gesture.vseq);
    else if (DWG_ask_current_drawing())
        return false;
    else
        frame->point = UIPOS_in_view_with_snap(gesture.position, gesture.vseq, wcs.axes);
    return true;
}

UI_POINT_response_t UI_POINT__cursor_pt_position(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__cursor_pt_position\n");
    if (!UI_POINT__allows_cursor(frame)) return UI_POINT_CONTINUE;
    if (!place_at_cursor(frame)) {
        mtStatusAreaImmediate(nat110("No view of the sheet lies there"));
        return UI_POINT_CONTINUE;
    }

    const bool associative = UI_POINT_requires_associative(frame->point_type) ||
                             (frame->point_type == UI_POINT_ASSOCIATIVE_WANTED && frame->cursor_smart_point);
    // Set only once creation has come through, so a reported failure leaves it false and the step
    // stays open with picked_object untouched.
    bool made = false;
    UI_POINT__report_failure([&] {
        if (associative) {
            made = POINT_create_smart_pt_3_exp(frame);
            return;
        }
        int status = 0;
        POINT_delete_old_point(frame);
        POINT_create_dumb_point(frame, true, &status);
        made = true;
    });
    if (!made) return UI_POINT_CONTINUE;
    frame->picked_object = NULL_TAG;
    UI_POINT__finish_step(frame, UI_POINT_CURSOR_STATUS);
    return UI_POINT_DONE;
}
