// Measuring angles: what the measure command calls while its dialog is up. The record's points are those of the
// protractor: the end of the first arm, the vertex, the end of the second arm.
#pragma once
#include "qdutilsint/measure/dlog_measure.h"

enum {  // the record's angle_state
    DLOG_THREE_POINTS_GIVEN = 6,
    DLOG_ANGLE_INCOMPLETE = 7,
    DLOG_TWO_OBJECTS_GIVEN = 11
};

// ---- Arms ----
// Where the object was picked, as one number. A curve: 2 near its start and 3 near its end, or the other way round with
// reverse. A straight one, with linear: 100 to 1100 along it. A plane: 1000 (v + 2) + u. Anything else: 2.
QDUTILSINT_EXPORT int DLOG__get_new_qualifier(tag_t object, bool exact, const QDS::Math::Point3& pick, bool reverse,
                                              bool linear);
QDUTILSINT_EXPORT int DLOG__get_qualifier(tag_t object, bool exact, const QDS::Math::Point3& pick, bool reverse);
// Where the object's arm begins, which way it points, and the input_kind that the object has. False when it has no arm.
QDUTILSINT_EXPORT bool DLOG__calculate_point_and_vector(tag_t object, const QDS::Math::Point3& pick, bool exact,
                                                        QDS::Math::Point3* point, QDS::Math::Vector3* vector,
                                                        int* point_type, tag_t other);
QDUTILSINT_EXPORT bool DLOG__calculate_point_and_vector(tag_t object, const QDS::Math::Point3& pick, int qualifier,
                                                        bool exact, QDS::Math::Point3* point,
                                                        QDS::Math::Vector3* vector, int* point_type, tag_t other);
// Two lines that share an end count as picked there; the arm of the first (0) or the second (1) is found anew.
QDUTILSINT_EXPORT void DLOG__adjust_for_intersection(DLOG__measurement_data_s* record, int which);

// ---- Loading a stored measure ----
QDUTILSINT_EXPORT int DLOG__initialize_edit_angle(DLOG__measurement_data_s* record, bool highlight, bool warn);
// Takes the arms and the value that the measure holds.
QDUTILSINT_EXPORT void DLOG__refresh_stored_angle(const FEATURE_RECORD* measure, DLOG__measurement_data_s* record);

// ---- Measuring ----
// The protractor and the value, from angle_points. Without recompute nothing happens.
QDUTILSINT_EXPORT void DLOG__update_angle_geometry(DLOG__measurement_data_s* record, bool recompute, bool redisplay);
// The arms of the angle at which the objects themselves meet, wherever they were picked. False when there is none.
QDUTILSINT_EXPORT bool DLOG__calculate_true_angle(DLOG__measurement_data_s* record);

// ---- What the user may do with the result ----
QDUTILSINT_EXPORT bool DLOG__get_angle_ok_state(const DLOG__measurement_data_s* record);
QDUTILSINT_EXPORT bool DLOG__get_angle_save_state(const DLOG__measurement_data_s* record);
// Keeps the measure in the part. 0 when it can't be kept, and the dialog stays open.
QDUTILSINT_EXPORT int DLOG__process_ang_ok(DLG_cb_data_s* dialog, DLOG__measurement_data_s* record);
