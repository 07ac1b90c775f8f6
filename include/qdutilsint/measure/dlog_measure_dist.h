// Measuring distances and lengths: what the measure command calls while its dialog is up.
#pragma once
#include "qdutilsint/measure/dlog_measure.h"

// ---- Loading a stored measure ----
enum { DLOG_NOT_LOADED, DLOG_LOADED_DISTANCE, DLOG_LOADED_LENGTH };
QDUTILSINT_EXPORT int DLOG__initialize_edit_distance(DLOG__measurement_data_s* record, bool highlight, bool warn);
QDUTILSINT_EXPORT int DLOG__initialize_edit_distance(DLOG__measurement_data_s* record, bool highlight);
// False when the caller's measure is no length. Curves that are no longer there are left out.
QDUTILSINT_EXPORT bool DLOG__initialize_edit_length(DLOG__measurement_data_s* record, bool highlight, bool warn);
// Takes the result that the measure holds, and measures again where they no longer agree.
QDUTILSINT_EXPORT void DLOG__refresh_stored_distance(const FEATURE_RECORD* measure, DLOG__measurement_data_s* record);

// ---- Measuring ----
// Without recompute, what was measured is only projected and converted again. A failure is told to the user.
QDUTILSINT_EXPORT void DLOG__update_math_and_geometry(bool recompute, bool redisplay, DLOG__measurement_data_s* record);
QDUTILSINT_EXPORT void DLOG__compute_arc_length(DLOG__measurement_data_s* record, SEL_list_s* selection);
// Of a path along the part's curves. 0, or an error code.
QDUTILSINT_EXPORT int DLOG__compute_arc_length_between_points(DLOG__measurement_data_s* record, SEL_list_s* selection);
QDUTILSINT_EXPORT int DLOG__compute_routing_path_length(DLOG__measurement_data_s* record);

// Whether the object is measured elsewhere than the part has it, and the 4x4 matrix, by rows, that takes it there.
QDUTILSINT_EXPORT bool DLOG__check_geom(const DLOG__measurement_data_s* record, tag_t object, double transform[16]);
QDUTILSINT_EXPORT QDS::Math::Point3* TransformMatrix_apply_to_point(QDS::Math::Point3* result,
                                                                    const QDS::Math::Point3* point,
                                                                    const double transform[16]);
// Between the model and the screen, in the view that the user works in.
QDUTILSINT_EXPORT void DLOG__convert_point_to_vdc(const QDS::Math::Point3* point, QDS::Math::Point3* vdc);
QDUTILSINT_EXPORT void DLOG__convert_vdc_to_screen(const QDS::Math::Point3* vdc, QDS::Math::Point3* point);

// ---- What the user may do with the result ----
QDUTILSINT_EXPORT bool DLOG__get_dist_ok_sensitivity(const DLOG__measurement_data_s* record);
QDUTILSINT_EXPORT bool DLOG__get_dist_save_sensitivity(const DLOG__measurement_data_s* record);
QDUTILSINT_EXPORT bool DLOG__get_line_sensitivity(const DLOG__measurement_data_s* record);

// Keeps the measure in the part. 0 when it can't be kept, and the dialog stays open.
QDUTILSINT_EXPORT int DLOG__process_dist_ok(DLG_cb_data_s* dialog, DLOG__measurement_data_s* record);
// Warns once in a measurement that it can't follow an object of another part.
QDUTILSINT_EXPORT void DLOG__validate_associative_measure(DLOG__measurement_data_s* record, tag_t object);
QDUTILSINT_EXPORT int DLOG__create_length_smart_object(DLOG__measurement_data_s* record);
