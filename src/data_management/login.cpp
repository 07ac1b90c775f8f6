#include "qdutilsint/data_management/login.h"

#include <cstring>

#include "corebase/l10n.h"
#include "corebase/text.h"
#include "vaultlink/login.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/dialogs/mt_secret.h"
#include "widgetry/dialogs/mt_text_limit.h"

static void wipe(std::string& secret) {
    explicit_bzero(secret.data(), secret.size());
    secret.clear();
}

static int ask(bool* login_handled, bool* auto_login, char* user, char* password, char* group) {
    if (QDMGR__is_SSO_enabled() && !QDMGR__ask_Show_Wx_Login_Dialog()) {
        *login_handled = true;
        return MT_OK;
    }
    struct Typed {
        std::string user, password, group;
        ~Typed() { wipe(password); }
    } typed;
    const MT_enabled_if by_hand([&] { return !*auto_login; });
    const MT_attribute size(MT_MOST_BYTES, UI_QDMGR_login_size - 1);
    const auto switched = [&](DLG_cb_data_s* dialog, auto*) {
        if (!*auto_login) return;
        typed.user.clear();
        wipe(typed.password);
        MT_show_values(dialog);
    };
    const char* label = QDMGR__is_SSO_enabled() ? "Join SSO Session" : "Auto-login Mode";
    const int response =
        mtDialogExtended(nat110("Enter Wexa Login Parameters"), nat110("Wexa Login Parameters"),
                         {{MT_TOGGLE, nat110(label), auto_login, MT_on(MT_CHANGED, switched)},
                          {MT_TEXT, nat110("User"), &typed.user, size, by_hand},
                          {MT_TEXT, nat110("Password"), &typed.password, size, by_hand, MT_attribute(MT_SECRET)},
                          {MT_TEXT, nat110("##45Group"), &typed.group, size}});
    if (response != MT_OK) return response;
    STR_copy_nchars(user, typed.user, UI_QDMGR_login_size);
    STR_copy_nchars(password, typed.password, UI_QDMGR_login_size);
    STR_copy_nchars(group, typed.group, UI_QDMGR_login_size);
    return response;
}

static void begin(bool* login_handled, bool* auto_login, char* user, char* password, char* group) {
    *login_handled = false;
    *auto_login = true;
    *user = *password = *group = '\0';
}

int UI_QDMGR_batch_login_dialog(bool* login_handled, bool* auto_login, char* user, char* password, char* group) {
    begin(login_handled, auto_login, user, password, group);
    return ask(login_handled, auto_login, user, password, group);
}

int UI_QDMGR_login_dialog(bool* login_handled, bool* auto_login, char* user, char* password, char* group) {
    begin(login_handled, auto_login, user, password, group);
    if (!QDMGR__using_ziv_corba()) return ask(login_handled, auto_login, user, password, group);
    *login_handled = true;
    return MT_OK;
}
