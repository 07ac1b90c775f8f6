// Dialogs whose result is a formula: a truth value, a point, a vector, a coordinate system. All answer 1 when the user
// has given one, else 0 with nothing changed. A text that is replaced is freed.
#pragma once
#include "corebase/text.h"
#include "qdutilsint/export.h"

QDUTILSINT_EXPORT int DLOG_do_boolean_dialog(const char* name, TEXT_s** value);

// `start` is a formula to begin with.
QDUTILSINT_EXPORT int DLOG_get_point_formula(const char* start, TEXT_s** formula);
QDUTILSINT_EXPORT int DLOG_get_vector_formula(const char* start, TEXT_s** formula);
QDUTILSINT_EXPORT int DLOG_get_csys_formula(TEXT_s** formula);

QDUTILSINT_EXPORT int DLOG_invoke_point_function(double point[3]);
QDUTILSINT_EXPORT int DLOG_invoke_vector_function(double vector[3]);
QDUTILSINT_EXPORT int DLOG_invoke_csys_function(double origin[3], double x_axis[3], double y_axis[3]);

// The numbers of "Point(1,2,3)". An empty text gives zeros; one without a bracket leaves the values alone.
QDUTILSINT_EXPORT void DLOG_parse_point_vector(const char* text, double values[3]);
