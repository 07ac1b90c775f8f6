// Requirements on measurements: putting one on what is measured, and checking them while an assembly's motion plays.
#pragma once
#include "proofline/check.h"
#include "qdutilsint/measure/dlog_measure.h"

// ---- For the measure commands ----
// Where the record asks for it, the user defines a requirement or chooses one. Its check is made when the measurement
// is kept, or at once for one that exists and ends with OK.
QDUTILSINT_EXPORT void DLOG__req_dialog(DLG_cb_data_s* dialog, DLOG__measurement_data_s* record);
// On the expression that the caller's formula names, if one is pending.
QDUTILSINT_EXPORT void DLOG__create_requirement_check(DLOG__measurement_data_s* record);
// Puts it into the caller's formula, where the caller has a measure already; an edit doesn't by itself.
QDUTILSINT_EXPORT void DLOG__name_expression_to_check(DLOG__measurement_data_s* record);
// In which the user gives the limits; null for a measurement that has none.
QDUTILSINT_EXPORT QDS::Part::Unit::Type* DLOG__ask_requirement_unit_type(const DLOG__measurement_data_s* record);
constexpr int DLOG_point_requirement = 4;  // a requirement_kind

// ---- For the application's start ----
QDUTILSINT_EXPORT void DLOG_measure_init_for_asmo_playback();  // labelled measures follow a motion
QDUTILSINT_EXPORT void DLOG_register_validate_ui();            // the toolbar that steers this
constexpr int DLOG_ignore_violations_button = 42020;

// What the check makes of this value of its expression.
QDUTILSINT_EXPORT JA_VALIDATION_result DLOG_evaluate_requirements(const QDS::VALIDATION* check,
                                                                  const QDS::EXP_generic* expression, double* value);
