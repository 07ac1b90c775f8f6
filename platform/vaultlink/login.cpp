#include "vaultlink/login.h"

QDMGR_login_s& QDMGR_login() {
    static QDMGR_login_s login;
    return login;
}

bool& QDMGR_ask_wx_is_wexaized() {
    static bool newer = true;
    return newer;
}
