// Calls into the inner workings of other libraries (corebase/internals.h). Where one is missing, nothing is called.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"

// The sketch's name, then each constraint that goes with the curves. The caller frees each line and the array.
QDUTILSINT_EXPORT void QDUTILSINT__sketch_ask_deleted_constraints(tag_t sketch, int curve_count, const tag_t* curves,
                                                                  int* line_count, char*** lines);
QDUTILSINT_EXPORT void QDUTILSINT__sketch_notify_list_dialog();
QDUTILSINT_EXPORT void QDUTILSINT__assy_copy_component_as(tag_t component);
QDUTILSINT_EXPORT void* QDUTILSINT__modl_apply_action(void* argument);  // null without its library, which is no fault
