// Telling the user what is wrong with an expression.
#pragma once
#include "qdutilsint/export.h"

// The text of the code; for an error of expressions also what exactly was wrong, and in which other part.
QDUTILSINT_EXPORT void EXP_UI_show_error_box(const char* title, int code);
QDUTILSINT_EXPORT void EXP_display_error(int code);
// From now on the listing window tells of expressions that an update leaves without a value, or without their source.
QDUTILSINT_EXPORT void EXP_register_fail_display_fns();
