// In which view of a drawing a point is shown, or was meant.
#include "numerix/cu.h"
#include "sheetwork/drafting_facts.h"
#include "sheetwork/dwg.h"
#include "src/point/create.h"
#include "viewkit/map.h"

using QDS::Math::Point3, QDS::Math::Vector3;

static tag_t view_of_point(const UI_POINT_frame_s* frame) {
    return frame->coord_reference != UI_POINT_IN_MAP_VIEW && frame->point_view ? frame->point_view : frame->map_view;
}
static bool is_member(tag_t view) { return view && view != DSS_VIEW_ask_work_view() && DWG_ask_current_drawing(); }
static int vseq_of_sheet() { return DSS_VIEW_ask_active_vseq_of_tag(DWG_ask_drawing_view(DWG_ask_current_drawing())); }

void POINT_ask_temp_display_origin(UI_POINT_frame_s* frame, const Point3* point, Point3* shown, int* vseq) {
    POINT__trace("POINT_ask_temp_display_origin\n");
    const tag_t view = view_of_point(frame);
    *shown = *point;
    *vseq = POINT_ALL_VIEWS;
    if (cu0007() != CU_on_drawing || !frame->picked_object) {
        if (DWG_ask_current_drawing() && frame->point_view && frame->coord_reference == UI_POINT_IN_WORK_PART)
            *vseq = frame->creator_flag_d ? POINT_ON_SHEET : vseq_of_sheet();
    } else if (is_member(view)) {
        *vseq = DSS_VIEW_ask_active_vseq_of_tag(view);
        *shown = MAP_model_point_to_drawing_view(view, *shown);
    } else if (!view && !DMV_is_view_expanded()) {
        *vseq = DWG_ask_current_drawing() ? vseq_of_sheet() : frame->view_vseq;
        *shown = MAP_model_point_to_drawing_view(DISPLAY_ask_tag_of_active_vseq(frame->view_vseq), *shown);
    }
}

void POINT_ask_temp_display_vec(UI_POINT_frame_s* frame, const Vector3* vector, Vector3* shown, int* vseq) {
    POINT__trace("POINT_ask_temp_display_vec\n");
    const tag_t view = view_of_point(frame);
    *shown = *vector;
    *vseq = cu0007() == CU_on_drawing ? POINT_ALL_VIEWS : POINT_ANY_VIEW;
    if (cu0007() == CU_on_drawing && is_member(view)) {
        *vseq = DSS_VIEW_ask_active_vseq_of_tag(view);
        if (view != frame->point_view) {
            *shown = DSS_VIEW_ask_3x3(view) * *shown;
            shown->z = 0;
            if (VEC3_mag(*shown) <= VEC3_length_tolerance) *shown = {0, 0, 1};
        }
    }
    VEC3_unitize(*shown);
}

void POINT_cursor_pt_position(UI_POINT_frame_s* frame) {
    POINT__trace("POINT_cursor_pt_position\n");
    const tag_t sheet = DWG_ask_drawing_view(DWG_ask_current_drawing());
    const bool in_point_view = frame->point_view && !frame->types_allowed && frame->creator_flag_d;
    const bool in_map_view = sheet == DSS_VIEW_ask_work_view() && frame->map_view && frame->map_view != sheet;
    const tag_t view = !in_point_view && !in_map_view ? sheet : frame->map_view ? frame->map_view : frame->point_view;
    frame->selection_view = view;
    if (view) frame->gesture_vseq = DSS_VIEW_ask_active_vseq_of_tag(view);
    frame->view_vseq = frame->gesture_vseq;
    if (const tag_t drawing = view == sheet ? NULL_TAG : DWG_ask_drawing_of_view(view)) {
        const double factor = DWG_ask_part_to_drawing_factor(drawing);
        frame->point = MAP_drawing_to_model(view, {factor * frame->point.x, factor * frame->point.y, frame->point.z});
    }
}
