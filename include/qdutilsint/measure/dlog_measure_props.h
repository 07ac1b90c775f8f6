// Measuring faces and bodies: what their commands call while the dialog is up. The record's results are in the work
// part's information units, but for the caller's own unit; its second point is where the label stands.
#pragma once
#include "qdutilsint/measure/dlog_measure.h"

// Shows another of the results that the record has: a DLOG_FACE_ or a result of bodies.
QDUTILSINT_EXPORT void DLOG__switch_result(DLOG__measurement_data_s* record, int choice);

// ---- Area and perimeter of faces ----
// Fills the record's selection. 0 when the caller names no measure; faces that are no longer there are left out.
QDUTILSINT_EXPORT int DLOG__initialize_edit_face(DLOG__measurement_data_s* record, bool highlight, bool warn);
// A failure leaves the results as they were, and its code in the record.
QDUTILSINT_EXPORT void DLOG__calculate_face_props(DLOG__measurement_data_s* record, SEL_list_s* selection,
                                                  bool redisplay);
// Takes the results that the measure's expressions hold.
QDUTILSINT_EXPORT void DLOG__refresh_stored_face(const FEATURE_RECORD* measure, DLOG__measurement_data_s* record,
                                                 SEL_list_s* selection, bool redisplay);
QDUTILSINT_EXPORT bool DLOG__is_face_ok(DLOG__measurement_data_s* record);
QDUTILSINT_EXPORT bool DLOG__is_face_save_ok(DLOG__measurement_data_s* record);
// Keeps the measure in the part. 0 when it can't be kept, and the dialog stays open.
QDUTILSINT_EXPORT int DLOG__process_face_ok(DLG_cb_data_s* dialog, DLOG__measurement_data_s* record);

// ---- Volume and mass properties of bodies: the same ----
QDUTILSINT_EXPORT int DLOG__initialize_edit_volume(DLOG__measurement_data_s* record, bool highlight, bool warn);
// What is no solid body is left out.
QDUTILSINT_EXPORT void DLOG__calculate_mass_props(DLOG__measurement_data_s* record, SEL_list_s* selection,
                                                  bool redisplay);
QDUTILSINT_EXPORT void DLOG__refresh_stored_body(DLOG__measurement_data_s* record, const FEATURE_RECORD* measure,
                                                 SEL_list_s* selection, bool redisplay);
QDUTILSINT_EXPORT bool DLOG__is_body_ok(DLOG__measurement_data_s* record);
QDUTILSINT_EXPORT bool DLOG__is_mass_prop_save_ok(DLOG__measurement_data_s* record);
QDUTILSINT_EXPORT int DLOG__process_mass_ok(DLG_cb_data_s* dialog, DLOG__measurement_data_s* record);
