// Single functions that the rule language and the numbered routines call.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"

// Drives the gadget of product templates. Only the first two actions ever answer true.
enum { JQHD_MWK_activate = 0, JQHD_MWK_show = 1, JQHD_MWK_hide = 2, JQHD_MWK_update = 3 };
QDUTILSINT_EXPORT bool JQHD_MWK_entry_point(int action, tag_t object, const char* text1, const char* text2,
                                            const char* text3, void* data, int number);

// Marks the place on the curve that a pick of the object means, and answers its parameter. The position is in the
// displayed part. What is no curve leaves the parameter alone.
QDUTILSINT_EXPORT void j0001x(tag_t* curve, tag_t* object, double* position, double* parameter);
