// Small jobs on parts that other libraries leave to this one.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"

enum QDUTILSINT_foreign_part_t { QDUTILSINT_ferrox_part = 0, QDUTILSINT_other_foreign_part = 1 };

// Opens the part that the file becomes, or brings it up to date where it is open. 0, or an error code.
QDUTILSINT_EXPORT int QDUTILSINT_connect_foreign_part(QDUTILSINT_foreign_part_t kind, const char* file_name);

QDUTILSINT_EXPORT bool QDUTILSINT_error_if_scenario_part(tag_t part);  // true: it is one, and the user was told
QDUTILSINT_EXPORT bool QDUTILSINT_is_scenario_app();

// Logs the objects for deletion, sets of features with the members that go with them, and tells the work part's parts
// list of the callouts among the selected. The error is that of the logging.
QDUTILSINT_EXPORT void QDUTILSINT_process_delete_list(int selected_count, int object_count, tag_t* selected,
                                                      tag_t* objects, int* error, bool*);

QDUTILSINT_EXPORT int QDUTILSINT_promote_body(tag_t body, tag_t* promoted);  // an error code is also shown
