// "Template Attributes": the user gives a setup template its attributes.
#pragma once
#include "partbase/dbc.h"
#include "qdutilsint/export.h"

constexpr int UI_LIB_attribute_size = 400;

// Answers MT_OK, MT_CANCEL or MT_BACK. After OK the caller frees each of the n values with SM_free; else they are null.
QDUTILSINT_EXPORT int UI_LIB_attribute_dialog(QDS::DBC* dbc, int n, const char** attributes, char** values);
