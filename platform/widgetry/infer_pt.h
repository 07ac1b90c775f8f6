// Snaps: positions that are taken from objects, exactly.
#pragma once
#include <optional>

#include "corebase/om.h"
#include "numerix/vec3.h"

enum INFER_PT_type_e {
    INFER_PT_no_snap = 0,
    INFER_PT_start = 1,
    INFER_PT_end = 2,
    INFER_PT_middle = 3,
    INFER_PT_centre = 5,
    INFER_PT_existing = 6,
    INFER_PT_quadrant = 7,
    INFER_PT_crossing = 8,
    INFER_PT_on_curve = 9,
    INFER_PT_on_face = 10
};
enum INFER_PT_method_e {  // the switches of the snap toolbar, as bits
    INFER_PT_end_points = 8,
    INFER_PT_mid_points = 16,
    INFER_PT_control_points = 32,  // ends, middles and existing points
    INFER_PT_crossings = 64,
    INFER_PT_centres = 128,
    INFER_PT_quadrants = 256,
    INFER_PT_existing_points = 512,
    INFER_PT_points_on_curves = 1024,
    INFER_PT_points_on_faces = 2048,
    INFER_PT_all_methods = 4088
};

struct INFER_PT_data_s {
    int type = INFER_PT_no_snap;
    tag_t objects[2] = {};         // the second of a crossing only
    QDS::Math::Point3 point{};     // in the displayed part
    double u = 0, v = 0;           // its parameters on the last of the objects
    int vseq = 0;                  // the view in which it was taken
    QDS::Math::Point3 position{};  // the point in that view's device coordinates
};
inline int INFER_PT_ask_snap_type(const INFER_PT_data_s* snap) { return snap ? snap->type : INFER_PT_no_snap; }
inline int INFER_PT_ask_snap_view(const INFER_PT_data_s* snap) { return snap->vseq; }
inline const QDS::Math::Point3& INFER_PT_ask_rectified_pos(const INFER_PT_data_s* snap) { return snap->position; }

// The snap of a type on an object, and on a second one for a crossing; of several, the one nearest to `near`. None
// where the objects have no such point. The view and the position are left to whoever makes the gesture.
std::optional<INFER_PT_data_s> INFER_PT_snap(INFER_PT_type_e type, tag_t object, const QDS::Math::Point3& near = {},
                                             tag_t second = NULL_TAG);
int INFER_PT_ask_methods(int type);  // the switches of which one has to be on for a snap of this type
