// When a feature fails, the update asks the user through the library's dialogs.
#include "application/edit/delete_command.h"
#include "application/start.h"
#include "modelstore/update.h"
#include "qdutilsint/update/bui_update.h"
#include "scriptrec/modeling.h"
#include "widgetry/session/answer.h"

static bool deletes(int answer) { return answer == UPDATE_delete || answer == UPDATE_delete_remaining; }

// Every command here undoes an update that fails, so each can be abandoned.
static int ask_user(QDS::OM::TaggedObject* failed, int error, const UPDATE_failure_s* failure, int warning_count,
                    void* extra, int offered) {
    const auto dialog = OrvaneOpen::SessionModeling.BriefFailureDialog.IsOn() ? BUI_UPDATE__old_error_recovery_dlg
                                                                              : BUI_UPDATE__new_error_recovery_dlg;
    int answer = 0;
    do answer = dialog(failed, error, failure, warning_count, extra, offered | UPDATE_abandon);
    while (deletes(answer) && !confirm_delete({failed->tag()}, {}));  // what stands on it goes, too
    if (bui_Update_ask_reason()) CALLBACK_call_list(bui_Update_ask_reason(), nullptr);
    return answer;
}

template <bool enabled> static void* switch_wrap(int, void*, void*) {
    bui_Update_ask_edu_dialog_data()->wrap_enabled = enabled;
    return nullptr;
}
// A preference or an earlier answer may have accepted it unseen.
static void* tell_of_left_out(int, void*, void*) {
    for (const UPDATE_failure_s& failure : UPDATE_ask_left_out())
        UI_print(UPDATE_name_failed(failure.object) + " has failed and is left out: " + failure.reason);
    return nullptr;
}
static CALLBACK_registered_fn_s *at_start, *at_end, *at_end_too;

static void start() {
    bui_Update_ask_edu_dialog_data()->interface_mode = BUI_UPDATE_special_mode;
    at_start = UPDATE_add_start_cb(switch_wrap<true>, nullptr);
    at_end = UPDATE_add_end_cb(switch_wrap<false>, nullptr);
    at_end_too = UPDATE_add_end_cb(tell_of_left_out, nullptr);
    UPDATE_set_failure_handler(ask_user);
}

static void stop() {
    UPDATE_set_failure_handler(nullptr);
    CALLBACK_remove_function(at_start);
    CALLBACK_remove_function(at_end);
    CALLBACK_remove_function(at_end_too);
}

static const SessionStep step{{.name = "failure dialog", .start = start, .stop = stop}};
