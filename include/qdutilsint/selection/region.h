// The crayon, with which the user outlines a region: by strokes, by corners, or by both. The caller owns the record and
// the selection, hands each gesture on, and says when the region is closed.
#pragma once
#include <vector>

#include "numerix/transform.h"
#include "qdutilsint/export.h"
#include "widgetry/selection/sel.h"

enum CRAYON_state_e { CRAYON_idle, CRAYON_dragging, CRAYON_picking, CRAYON_closed };
struct CRAYON__data_s {
    int stroke_idle = 1;  // 0 from the start of a drag to the next corner; positions of a drag count only then
    int state = CRAYON_idle;
    QDUI_selection_s* selection = nullptr;
    unsigned group_label = 0;                 // of temporary graphics; 0 until a region is started
    QDS::Math::Vector3 direction{0, 0, 1};    // in which the user looks
    tag_t view = NULL_TAG;                    // the work view, or that of the first corner
    std::vector<QDS::Math::Point3> points{};  // in the displayed part; a closed region repeats its first

    bool is_view_outdated = true;       // the next gesture takes the work view, and its plane
    QDS::Math::Transform plane{};       // on which its points are put
    QDS::Math::Point3 last_position{};  // in device coordinates; shift keeps the next corner in line with it
};
struct pnt3_array_t {
    int count, growth, allocated;
    const QDS::Math::Point3* items;
};

// ---- The record ----
QDUTILSINT_EXPORT void CRAYON_init_data(CRAYON__data_s* region,
                                        QDUI_selection_s* selection);  // leaves its view as it is
QDUTILSINT_EXPORT void CRAYON_clear_data(CRAYON__data_s* region);      // drops points, selection and label
QDUTILSINT_EXPORT void CRAYON__start_region(CRAYON__data_s* region, QDUI_selection_s* selection);

// ---- Drawing a region. What answers an int answers 0. ----
QDUTILSINT_EXPORT int CRAYON_config_sel_cb(QDUI_selection_s* selection);  // places, snaps and strokes, and no objects
QDUTILSINT_EXPORT void CRAYON__activate_crayon(CRAYON__data_s* region, QDUI_selection_s* selection);
QDUTILSINT_EXPORT int CRAYON_process_gesture(CRAYON__data_s* region,
                                             QDUI_selection_s* selection);               // shift keeps a corner in line
QDUTILSINT_EXPORT int CRAYON__close_region(CRAYON__data_s* region, bool clear_outline);  // does nothing without points
// The selection may be null.
QDUTILSINT_EXPORT void CRAYON__deactivate_crayon(CRAYON__data_s* region, QDUI_selection_s* selection, bool close,
                                                 bool clear_outline);

// The plane that the points are put on; its normal is the third axis. A given one holds at once, and only that reads
// the pointers; the view's holds from the next region on.
enum { CRAYON_view_plane = 0, CRAYON_given_plane = 1 };
QDUTILSINT_EXPORT void CRAYON_set_plane(int mode, const QDS::Math::Matrix3* axes, const QDS::Math::Vector3* origin);

// ---- Outlines ----
QDUTILSINT_EXPORT void CRAYON_display_polyline(pnt3_array_t points,
                                               QDUI_selection_s* selection);  // with one, in place of its stroke
QDUTILSINT_EXPORT void CRAYON_clear_polyline(CRAYON__data_s* region);
