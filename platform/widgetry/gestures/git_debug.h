// What developers are told of gestures and selections: lines in the session log and on the standard output, while
// debugging is on and one of the flags "GIT_annotations" and "SEL_annotations" is.
#pragma once
#include "corebase/error.h"

bool GIT_DBG_is_annotating();
void GIT_DBG_annotate(const char* format, ...) ERROR_PRINTF(1, 2);

// ---- Test vtags: display objects of a made-up application, with which visual tags are tried ----
struct GIT_vtag_test_s {
    bool on = false;              // that application runs
    bool support_enabled = true;  // the selection service looks at its tags
};
GIT_vtag_test_s& GIT_vtag_test();
int GIT__ask_test_vtag_owner();
void GIT__delete_test_vtags();
