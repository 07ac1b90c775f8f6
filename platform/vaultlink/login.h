// What another program needs to reach the data management.
#pragma once
#include <string>

inline bool& QDMGR_ask_wx_is_wexaized() {  // the newer kind of installation
    static bool newer = true;
    return newer;
}

// The three come as words of a command line; an empty one gives no switch.
inline std::string QDMGR_cmdline_switches(const std::string& user, const std::string& password,
                                          const std::string& group) {
    const auto option = [](const char* name, const std::string& value) { return value.empty() ? "" : name + value; };
    return "-pim=yes" + option(" -u=", user) + option(" -p=", password) + option(" -g=", group);
}
