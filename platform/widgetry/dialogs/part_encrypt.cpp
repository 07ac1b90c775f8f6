/*
 * Lets the password dialog appear only while a part is being opened, and keeps a part's encryption
 * state through a rename. A counter goes up when an opening starts and down when it ends or fails,
 * so each start needs exactly one of the two. The password dialog reads the counter and hands an
 * accepted password to the security manager.
 */
#include "widgetry/dialogs/part_encrypt.h"

#include <cstring>

#include "corebase/host.h"
#include "corebase/l10n.h"
#include "corebase/scope.h"
#include "modelstore/part_events.h"
#include "modelstore/part_names.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/dialogs/mt_secret.h"

namespace Security = QDS::System::Encryption::SecurityManager;

static int openings = 0;  // one may begin within another
void UI_PART_ENCRYPT_enable_input_password_callback() { ++openings; }
void UI_PART_ENCRYPT_disable_input_password_callback() { --openings; }

void UI_PART_ENCRYPT_user_input_password_callback(const std::string& file) {
    // Outside an opening the request is dropped without a word.
    if (!openings) return;
    std::string password;
    if (mtDialogExtended(PART_get_leaf(file), nat110("Part Password"),
                         {{MT_TEXT, nat110("Password"), &password, MT_attribute(MT_SECRET)}}) == MT_OK)
        Security::TakePassword(file, password);
    // Runs after Cancel too. A plain memset could be optimized away here, as the string is about
    // to go.
    explicit_bzero(password.data(), password.size());
}

void UI_PART_ENCRYPT_ask_password(const std::string& file) {
    UI_PART_ENCRYPT_enable_input_password_callback();
    // Lowers the counter again however the function is left, so that it stays balanced.
    const QDS::AtEnd disabled([] { UI_PART_ENCRYPT_disable_input_password_callback(); });
    Security::AskPassword(file);
}

void* UI_PART_ENCRYPT_start_open_part_cb(int, void*, void*) {
    UI_PART_ENCRYPT_enable_input_password_callback();
    return nullptr;
}
void* UI_PART_ENCRYPT_end_open_part_cb(int, void*, void*) {
    UI_PART_ENCRYPT_disable_input_password_callback();
    return nullptr;
}
void* UI_PART_ENCRYPT_open_part_failed_cb(int, void*, void*) {
    UI_PART_ENCRYPT_disable_input_password_callback();
    return nullptr;
}

// Components are encrypted on their own.
void* UI_PART_ENCRYPT_open_any_part_cb(int, void* data, void*) {
    const auto& file = *static_cast<const std::string*>(data);
    // A file with some rights already isn't asked about again.
    if (Security::IsEncrypted(file) && Security::AskRights(file) == SYS_no_rights) Security::AskPassword(file);
    return nullptr;
}

void* UI_PART_ENCRYPT_rename_part_cb(int, void* data, void*) {
    const auto& [former, present] = *static_cast<const PART_renamed_s*>(data);
    // Encryption and rights are looked up by file name, so both are entered again under the new
    // one.
    if (Security::IsEncrypted(former)) SYS_host().encrypted_files.insert(present);
    if (const SYS_rights_e rights = Security::AskRights(former)) SYS_host().rights[present] = rights;
    return nullptr;
}
