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
    INFER_PT_knot = 4,
    INFER_PT_centre = 5,
    INFER_PT_existing = 6,
    INFER_PT_quadrant = 7,
    INFER_PT_crossing = 8,
    INFER_PT_on_curve = 9,
    INFER_PT_on_face = 10,
    INFER_PT_control = 11,
    INFER_PT_pole = 14,
    INFER_PT_defining = 15,  // a point that a spline was laid through
    INFER_PT_sphere_centre = 16,
    INFER_PT_grid = 17,
    INFER_PT_plain = 18  // on an object that a point can't follow
};
enum INFER_PT_method_e {  // the switches of the snap toolbar, as bits
    INFER_PT_inferred_points = 2,
    INFER_PT_cursor_locations = 4,
    INFER_PT_end_points = 8,
    INFER_PT_mid_points = 16,
    INFER_PT_control_points = 32,  // ends, middles and existing points
    INFER_PT_crossings = 64,
    INFER_PT_centres = 128,
    INFER_PT_quadrants = 256,
    INFER_PT_existing_points = 512,
    INFER_PT_points_on_curves = 1024,
    INFER_PT_points_on_faces = 2048,
    INFER_PT_all_methods = 4088,  // of those from the ends to the faces
    INFER_PT_constructor_button = 0x1000,
    INFER_PT_poles = 0x8000,
    INFER_PT_grid_points = 0x10000,
    INFER_PT_plain_positions = 0x20000,
    INFER_PT_defining_points = 0x40000,
    INFER_PT_all_switches = 0x79FFC
};
enum INFER_PT_option_e { INFER_PT_with_arc_centres = 32, INFER_PT_with_subdivision = 0x2000 };  // kept for who asks

struct INFER_PT_data_s {
    int type = INFER_PT_no_snap;
    tag_t objects[2] = {};         // the second of a crossing only
    QDS::Math::Point3 point{};     // in the displayed part
    double u = 0, v = 0;           // its parameters on the last of the objects
    int vseq = 0;                  // the view in which it was taken
    QDS::Math::Point3 position{};  // the point in that view's device coordinates
    int index = 0;                 // of a pole or a defining point, from 0
};
inline int INFER_PT_ask_snap_type(const INFER_PT_data_s* snap) { return snap ? snap->type : INFER_PT_no_snap; }
inline int INFER_PT_ask_snap_view(const INFER_PT_data_s* snap) { return snap->vseq; }
inline const QDS::Math::Point3& INFER_PT_ask_rectified_pos(const INFER_PT_data_s* snap) { return snap->position; }

// The snap of a type on an object, and on a second one for a crossing; of several, the one nearest to `near`. None
// where the objects have no such point. The view and the position are left to whoever makes the gesture.
std::optional<INFER_PT_data_s> INFER_PT_snap(INFER_PT_type_e type, tag_t object, const QDS::Math::Point3& near = {},
                                             tag_t second = NULL_TAG);
// The snap that a pick at this place means, of those that these switches allow: the centre of a whole circle, ellipse
// or sphere, else a special point within `reach`, else the place itself.
std::optional<INFER_PT_data_s> INFER_PT_infer(tag_t object, const QDS::Math::Point3& place, double reach, int switches);
int INFER_PT_ask_methods(int type);  // the switches of which one has to be on for a snap of this type
