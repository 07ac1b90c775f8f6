#include "qdutilsint/part_files/part_security.h"

#include "corebase/host.h"
#include "modelstore/part_events.h"
#include "modelstore/part_file.h"
#include "prefstore/pman.h"
#include "toolshelf/rtenv.h"
#include "widgetry/dialogs/part_encrypt.h"

constexpr int seconds_per_minute = 60, usual_timeout = 600;

static void register_callbacks() {
    static bool registered = false;
    if (std::exchange(registered, true)) return;
    CALLBACK_add_function(PART_start_open_reason(), UI_PART_ENCRYPT_start_open_part_cb, nullptr);
    CALLBACK_add_function(PART_open_complete_reason(), UI_PART_ENCRYPT_end_open_part_cb, nullptr);
    CALLBACK_add_function(PART_open_failed_reason(), UI_PART_ENCRYPT_open_part_failed_cb, nullptr);
    CALLBACK_add_function(PART_load_any_part_reason(), UI_PART_ENCRYPT_open_any_part_cb, nullptr);
    CALLBACK_add_function(PART_post_rename_part_reason(), UI_PART_ENCRYPT_rename_part_cb, nullptr);
}

void UI_SECURITY_init_module() {
    namespace Security = QDS::System::Encryption::SecurityManager;
    if (!Security::IsEnabled()) return;
    Security::SetPasswordCallback(nullptr);
    const int timeout = PMAN_ask_int("QD_part_safe_timeout") * seconds_per_minute;
    Security::SetPasswordsafeTimeoutInterval(timeout ? timeout : usual_timeout);
    Security::SetRecoveryFile(PMAN_ask_string("QD_part_recovery_key"));
    if (RTENV_ask_qdmanager_active()) return;
    register_callbacks();
    Security::SetPasswordCallback(UI_PART_ENCRYPT_user_input_password_callback);
}
