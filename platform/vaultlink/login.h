// What another program needs to reach the data management.
#pragma once
#include <string>

#include "corebase/env.h"

bool& QDMGR_ask_wx_is_wexaized();  // the newer kind of installation

struct QDMGR_login_s {
    bool through_services = false;  // the connection logs in by itself
    bool single_sign_on = true;     // the system's user and the rights to the vault's file decide
};
QDMGR_login_s& QDMGR_login();
inline bool QDMGR__using_ziv_corba() { return QDMGR_login().through_services; }
inline bool QDMGR__is_SSO_enabled() { return QDMGR_login().single_sign_on; }
// A site may want its users to say who they are all the same.
inline bool QDMGR__ask_Show_Wx_Login_Dialog() { return ENV_translate_variable("QDII_SHOW_WX_LOGIN_DIALOG"); }

// The three come as words of a command line; an empty one gives no switch.
inline std::string QDMGR_cmdline_switches(const std::string& user, const std::string& password,
                                          const std::string& group) {
    const auto option = [](const char* name, const std::string& value) { return value.empty() ? "" : name + value; };
    return "-pim=yes" + option(" -u=", user) + option(" -p=", password) + option(" -g=", group);
}
