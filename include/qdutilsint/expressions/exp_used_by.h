// The report of what uses an expression.
#pragma once
#include "modelstore/exp.h"
#include "qdutilsint/export.h"

// To the listing window; a message where nothing uses it. The part is the one in which its name is looked up.
// Answers 1.
QDUTILSINT_EXPORT int EXP__used_by_callback(QDS::EXP_generic* exp, tag_t part);
