// The rules that all draggable coordinate systems share. Axes are numbered from 0, angles are in degrees.
#pragma once
#include "numerix/mtx3.h"
#include "viewkit/disp_obj.h"
#include "widgetry/selection/sel.h"
#include "widgetry/windows/gwif.h"

inline const QDS::Math::Vector3& TRIAD_axis(const QDS::Math::Matrix3& matrix, int axis) {
    return axis == 0 ? matrix.x : axis == 1 ? matrix.y : matrix.z;
}

// ---- Steps. The next one is taken when four fifths of the way are done. ----
double TRIAD_snap_distance(double distance, double increment);
double TRIAD_snap_angle(double delta, double increment, double* remainder);  // which keeps what no step has used
double TRIAD_snap_to_nearest(double value, double increment);                // taken when half of the way is done

// ---- Turning ----
// How far the pointer has gone round the origin on the screen since the last call, which `accumulated` keeps.
double TRIAD_follow_angle(const SEL_gesture_s& drag, const QDS::Math::Point3& origin, bool reversed,
                          double* accumulated);
// About one of its own axes, and the shortest way until an axis has that direction. False: it stays as it is.
bool TRIAD_turn(QDS::Math::Matrix3* matrix, int axis, double angle);
bool TRIAD_align(QDS::Math::Matrix3* matrix, int axis, QDS::Math::Vector3 direction);

// ---- Fields, in the work view ----
struct TRIAD_field_place_s {
    QDS::Math::Point3 anchor{};
    int offset[2] = {};  // to the field's upper left corner, in pixels to the right and down

    MT_gwif_position_s position() const;
};
TRIAD_field_place_s TRIAD_place_field(const DISP_OBJ_offset_point_s& handle, bool rotates);
TRIAD_field_place_s TRIAD_place_origin_field(const DISP_OBJ_offset_point_s arrows[3]);  // clear of them
