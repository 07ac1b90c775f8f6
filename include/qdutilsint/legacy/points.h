// Specifying points for the numbered routines, and the control points of curves. Cues and responses are those of
// corebase/c_msg.h.
#pragma once
#include "corebase/c_msg.h"
#include "corebase/om.h"
#include "numerix/vec3.h"
#include "qdutilsint/export.h"
#include "widgetry/gestures/git_rub.h"

// ---- Through the point constructor ----
// The method word holds the point method in its low byte and the offset method in the next; 0 is none. With OK or
// RESPONSE_GIVEN it becomes what was used, and the entity is what the point was taken from; otherwise the point is 0.
// Only with this option can the user say OK without giving a point.
constexpr int B401_point_is_optional = 1 << 16;
QDUTILSINT_EXPORT void b4001(const C_MSG_PTR* cue, int* method, const int* options, int* response, tag_t* entity,
                             double point[3]);
QDUTILSINT_EXPORT void b401(const C_MSG_PTR* cue, int* method, const int* options, int* response, double point[3]);
QDUTILSINT_EXPORT void b401_rubberband(const C_MSG_PTR* cue, int* method, const int* options, int* response,
                                       double point[3], GIT_rub_fn_t rubber_band);
// What they share. The point that the constructor has made is the caller's to delete.
QDUTILSINT_EXPORT void b4001_locate(const C_MSG_PTR* cue, int* method, const int* options, int* response, tag_t* entity,
                                    double point[3], tag_t* made, bool keep_journalling, GIT_rub_fn_t rubber_band);
QDUTILSINT_EXPORT void b4001_trim_cue(C_MSG_PTR* cue);

// ---- From a pick; points are in the displayed part ----
enum { B405_object = 1, B405_screen_position = 2, B405_control_point = 3 };
QDUTILSINT_EXPORT void b405z(const tag_t* object, const double pick[3], double point[3], int* status);

// These show temporary markers.
QDUTILSINT_EXPORT void b405z_show_control_points(tag_t curve);
QDUTILSINT_EXPORT void display_curve_knot_points(tag_t curve, int* status);  // 0, or -1 when it has none
QDUTILSINT_EXPORT void bcui_display_sketch_bcurve_pts(tag_t curve);          // its defining points, or else its ends
