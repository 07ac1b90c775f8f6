// The dialogs that interrupt an update.
#pragma once
#include "corebase/callback.h"
#include "modelstore/update_failure.h"
#include "qdutilsint/export.h"

enum BUI_UPDATE_mode_e { BUI_UPDATE_no_mode = 0, BUI_UPDATE_exception_mode = 1, BUI_UPDATE_special_mode = 2 };

struct edu_dialog_data_s {                    // whoever runs updates sets the first two
    bool wrap_enabled = false;                // while one runs
    int interface_mode = BUI_UPDATE_no_mode;  // that its dialogs need
    int entered_mode = BUI_UPDATE_no_mode;
    int end_reason = 0;
    // Which options are offered: those with a button, then three others. The last is also whether OK can be pressed.
    bool available[18] = {};
    tag_t failed = NULL_TAG;
    bool interrupt_on_error = false, interrupt_on_warning = false;  // the dialog's toggles
};
QDUTILSINT_EXPORT edu_dialog_data_s* bui_Update_ask_edu_dialog_data();

// Around every dialog that is shown during an update.
QDUTILSINT_EXPORT void BUI_UPDATE__begin_edu_ui_wrap();
QDUTILSINT_EXPORT void BUI_UPDATE__end_edu_ui_wrap();
class BUI_UPDATE__edu_ui_wrap {
public:
    BUI_UPDATE__edu_ui_wrap() { BUI_UPDATE__begin_edu_ui_wrap(); }
    ~BUI_UPDATE__edu_ui_wrap() { BUI_UPDATE__end_edu_ui_wrap(); }
    BUI_UPDATE__edu_ui_wrap(const BUI_UPDATE__edu_ui_wrap&) = delete;
};

// Whoever runs updates calls these functions after a failure dialog. The reason is 0 until there is one.
QDUTILSINT_EXPORT CALLBACK_registered_fn_s* bui_Update_RegisterEndCallback(CALLBACK_fn_t function, void* data);
QDUTILSINT_EXPORT int bui_Update_ask_reason();

// Failure handlers: they answer an UPDATE_recovery_e, and UPDATE_accept_remaining where the user isn't to be asked.
// The first is Edit During Update, the second a question with up to three buttons.
QDUTILSINT_EXPORT int BUI_UPDATE__new_error_recovery_dlg(QDS::OM::TaggedObject* failed, int error,
                                                         const UPDATE_failure_s* failure, int warning_count,
                                                         void* extra, int flags);
QDUTILSINT_EXPORT int BUI_UPDATE__old_error_recovery_dlg(QDS::OM::TaggedObject* failed, int error,
                                                         const UPDATE_failure_s* failure, int warning_count,
                                                         void* extra, int flags);

QDUTILSINT_EXPORT int BUI_UPDATE__protected_display_regeneration();  // 0, or the error that the user was told of
QDUTILSINT_EXPORT int BUI_UPDATE__selection_dialog(const char* const* choices, int count);  // an index, or -1
