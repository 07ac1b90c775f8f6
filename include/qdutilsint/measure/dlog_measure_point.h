// Measuring the coordinates of a point, and the extremes of objects: what their commands call while the dialog is up.
#pragma once
#include "qdutilsint/measure/dlog_measure.h"

// ---- A point: the first input; the second is a coordinate system ----
// 0 when the caller's feature measures no point.
QDUTILSINT_EXPORT int DLOG__initialize_edit_point(DLOG__measurement_data_s* record, bool highlight, bool warn);
// The caller's value is how far the point is from the origin of the system.
QDUTILSINT_EXPORT void DLOG__calculate_point_measurement(DLOG__measurement_data_s* record);
QDUTILSINT_EXPORT bool DLOG__get_point_ok_state(const DLOG__measurement_data_s* record);
QDUTILSINT_EXPORT bool DLOG__get_point_save_state(const DLOG__measurement_data_s* record);
// Keeps the measure in the part. 0 when it can't be kept, and the dialog stays open.
QDUTILSINT_EXPORT int DLOG__process_point_ok(DLG_cb_data_s* dialog, DLOG__measurement_data_s* record);

// ---- Extremes of the first collector, or of the objects; the inputs show directions or an axis ----
QDUTILSINT_EXPORT int DLOG__initialize_edit_extreme(DLOG__measurement_data_s* record, bool highlight, bool warn);
QDUTILSINT_EXPORT void DLOG__calculate_extremes(DLOG__measurement_data_s* record);  // sets error_code
QDUTILSINT_EXPORT bool DLOG__get_extreme_ok_state(const DLOG__measurement_data_s* record);
QDUTILSINT_EXPORT bool DLOG__get_extreme_save_state(const DLOG__measurement_data_s* record);
QDUTILSINT_EXPORT int DLOG__process_extreme_ok(DLG_cb_data_s* dialog, DLOG__measurement_data_s* record);
