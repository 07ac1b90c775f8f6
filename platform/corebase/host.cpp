#include "corebase/host.h"

#include <unistd.h>

#include "corebase/cfi.h"
#include "corebase/env.h"

SYS_host_s& SYS_host() {
    static auto& host = *new SYS_host_s;
    return host;
}

void QDS::System::Encryption::SecurityManager::AskPassword(const std::string& file) {
    if (SYS_host().ask_password) SYS_host().ask_password(file);
}

void QDS::System::Encryption::SecurityManager::TakePassword(const std::string& file, const std::string& password) {
    SYS_host().rights[file] = SYS_host().check_password ? SYS_host().check_password(file, password) : SYS_no_rights;
}

std::string QDS::System::SearchServices::LocateExecutable(const std::string& name, const std::string& folder) {
    const char* path = folder.starts_with('$') ? ENV_translate_variable(folder.c_str() + 1) : folder.c_str();
    if (!path || !*path) return "";
    const std::string program = CFI_merge_filespec(path, name);
    return CFI_ask_file_exist(program) == 0 && CFI_is_access_permitted(program, X_OK) ? program : "";
}
