// What a picked object means to a datum plane or axis that stands on several. Positions are in the displayed part.
#pragma once
#include "corebase/om.h"
#include "corebase/text.h"
#include "featurecore/references.h"
#include "qdutilsint/export.h"

enum UI_DATUM_type_e {
    UI_DATUM_point = 1,
    UI_DATUM_edge = 2,
    UI_DATUM_plane = 3,  // a datum plane or a flat face
    UI_DATUM_axis = 4,
    UI_DATUM_face_axis = 5,
    UI_DATUM_face_centre = 6,
    UI_DATUM_torus_axis = 7,
    UI_DATUM_curve = 8
};
enum UI_DATUM_point_kind_e {
    UI_DATUM_mid_point = 2,
    UI_DATUM_first_end = 3,  // also of what is no point
    UI_DATUM_second_end = 4,
    UI_DATUM_on_curve = 44,  // at a parameter
    UI_DATUM_at_0 = 49,      // of a circle or an ellipse; those at 90, 180 and 270 degrees follow
};
enum UI_DATUM_point_mode_e { UI_DATUM_by_pick = 0, UI_DATUM_middle = 1, UI_DATUM_end = 2 };
enum UI_DATUM_error_e {  // ERROR_decode() has their texts
    UI_DATUM_axis_used = 670048,
    UI_DATUM_edge_used = 670050,  // or it has no such point
    UI_DATUM_plane_used = 670051,
    UI_DATUM_no_face = 670077,
    UI_DATUM_no_edge = 670178,
    UI_DATUM_misfit = 670437,  // with the references before
    UI_DATUM_face_used = 672057
};
constexpr int UI_DATUM_text_size = 64;  // bytes in each of the caller's buffers for a message or a method

// Adds what the object gives to the caller's arrays, at `*count`, and counts it; the caller fills in `objects`. An
// edge that is picked twice gives a point on it. The point state is 1 when the next edge is to give a point, and -1
// after one did. The texts may be null. Answers 0.
QDUTILSINT_EXPORT int ui_get_datum_reference(tag_t object, int* count, tag_t* body, double* pick, int point_mode,
                                             int force_point, int* point_state, int* face_types, tag_t* objects,
                                             double* points, int* reference_types, QDS::CM_reference** references,
                                             int* point_kinds, char* message, char** methods, double* parameter,
                                             QDS::UString& percentage, int* error, const int* allow_repeat);
