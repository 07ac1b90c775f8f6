/*
 * Traces gestures and selections while checking is on and one of two flags is, and keeps the state
 * and the display objects of the test vtags. Their owner is created at first use and stays the
 * same, so deleting by owner finds them all again.
 */
#include "widgetry/gestures/git_debug.h"

#include "corebase/rdebug.h"
#include "corebase/rdebug_trace.h"
#include "viewkit/disp_obj.h"

static const RDEBUG_token of_gestures{"GIT_annotations", "Selection"}, of_selections{"SEL_annotations", "Selection"};

bool GIT_DBG_is_annotating() {
    return ERROR_ask_checking_level() > 0 && (of_gestures.is_on() || of_selections.is_on());
}
void GIT_DBG_annotate(const char* format, ...) {
    if (!GIT_DBG_is_annotating()) return;
    std::va_list arguments;
    va_start(arguments, format);
    RDEBUG_vtrace((std::string(format) + "\n").c_str(), arguments);
    va_end(arguments);
}

GIT_vtag_test_s& GIT_vtag_test() {
    static GIT_vtag_test_s test;
    return test;
}
int GIT__ask_test_vtag_owner() {
    static const int owner = DISP_OBJ_create_owner();
    return owner;
}
void GIT__delete_test_vtags() {
    DISP_OBJ_delete_all_objects(GIT__ask_test_vtag_owner());
    DISP_OBJ_make_display_current();
}
