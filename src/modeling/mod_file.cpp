/*
 * Keeps four flags about pending or blocking model states and tests them before an operation.
 * Other code sets and clears them by type; mod_file_test then takes them in a fixed order, running
 * the updates that are due and refusing in the delayed and frozen states. It returns true at the
 * first obstacle.
 */
#include "qdutilsint/modeling/mod_file.h"

#include <array>

#include "corebase/error.h"
#include "modelstore/update.h"
#include "planecurve/skutil.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/question.h"

static std::array<int, 4> flags{};

// Types serve as indices, so one outside 0 to 3 is ignored when set or cleared and reads as 0.
static bool is_type(MOD_FILE_TYPE type) { return type >= 0 && type < static_cast<int>(flags.size()); }
void mod_file_init() { flags = {}; }
void mod_file_set(MOD_FILE_TYPE type) {
    if (is_type(type)) flags[type] = 1;
}
void mod_file_clear(MOD_FILE_TYPE type) {
    if (is_type(type)) flags[type] = 0;
}
int mod_file_ckstatus(MOD_FILE_TYPE type) { return is_type(type) ? flags[type] : 0; }
// Points at the live flags, so later changes show through it.
const int* mod_file_table() { return flags.data(); }

// ---- Each answers whether the operation must not go on ----
static bool update_sketches() {
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Update Sketch");
    const int error = ERROR_catch("mod_file_test", SKUTIL_update_model);
    // The mark may be gone after a failed update, so it is looked for before undoing. On success
    // it stays as a visible undo step.
    if (error && UNDO_QD_ask_mark_exist(mark)) UNDO_QD_undo_to_mark(mark);
    return error;
}

static bool update_model() {
    const int mark = UNDO_QD_set_mark(UNDO_hidden, "Update");
    const int error = UPDATE_do_update(mark);
    if (error == UPDATE_failed) UNDO_QD_undo_to_mark(mark);
    // Deleted before other errors are raised, since raising would leave the hidden mark behind.
    UNDO_QD_delete_mark(mark);
    if (error && error != UPDATE_failed) ERROR_raise(error, "mod_file_test");
    return error;
}

static bool refuse(const char* title, const char* reason) {
    mtWarningDialog(title, {reason}, {{"OK"}});
    return true;
}

bool mod_file_test(const char* title) {
    // An update that succeeds lets the next flag be tested. With sketch and delayed both set, the
    // sketches are updated first and the operation is refused all the same.
    return (flags[MOD_FILE_sketch] && update_sketches()) ||
           (flags[MOD_FILE_delayed] && refuse(title, "This Operation is not allowed in Delayed Update Mode")) ||
           (flags[MOD_FILE_update] && update_model()) ||
           (flags[MOD_FILE_frozen] && refuse(title, "This Operation is not allowed in Delayed Update mode"));
}
