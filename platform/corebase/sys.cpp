/*
 * Holds the functions that are to run when the session ends, and finds the folders of the
 * installation and of the user's profile. Folder questions about the profile end in
 * existing_folder, where an empty string stands for failure.
 */
#include "corebase/sys.h"

#include <dlfcn.h>

#include <filesystem>
#include <vector>

#include "corebase/env.h"
#include "corebase/error.h"

namespace fs = std::filesystem;

static std::vector<std::function<void()>>& termination_functions() {
    static auto& functions = *new std::vector<std::function<void()>>;
    return functions;
}

void SYS_register_termination_fn(std::function<void()> function) {
    termination_functions().push_back(std::move(function));
}

// Each function is moved out and removed before it runs, so it may register another without
// disturbing the loop; the new one then runs next.
void SYS_run_termination_fns() {
    auto& functions = termination_functions();
    while (!functions.empty()) {
        const auto function = std::move(functions.back());
        functions.pop_back();
        ERROR_contain(function);
    }
}

// dladdr names the library file that holds this very function: "/opt/lib/libx.so" leads to
// "/opt/lib/orvane". If that is no folder, the running program's own is taken.
static std::string find_kit() {
    Dl_info library{};
    dladdr(reinterpret_cast<void*>(&find_kit), &library);
    const fs::path installed = fs::absolute(library.dli_fname).replace_filename("orvane");
    return fs::is_directory(installed) ? installed : fs::read_symlink("/proc/self/exe").parent_path();
}

std::string SYS_ask_kit_directory() {
    if (const char* folder = ENV_translate_variable("QDII_BASE_DIR")) return folder;
    // Searched for once, while the variable above is looked up at each call.
    static const std::string& folder = *new std::string(find_kit());
    return folder;
}

static std::string existing_folder(const fs::path& folder, bool create) {
    std::error_code error;
    // An error here is not looked at, since the check below decides.
    if (create) fs::create_directories(folder, error);
    return fs::is_directory(folder, error) ? folder.string() : "";
}

std::string QDS::System::GetOrvaneUserProfileFolder(bool create) {
    // The XDG rules: a relative path does not count.
    if (const char* folder = ENV_translate_variable("XDG_CONFIG_HOME"); folder && folder[0] == '/')
        return existing_folder(fs::path(folder) / "orvane", create);
    const char* home = ENV_translate_variable("HOME");
    return home ? existing_folder(fs::path(home) / ".config/orvane", create) : "";
}

std::string QDS::System::GetOrvaneApplicationSubfolder(const std::string& name) {
    const std::string profile = GetOrvaneUserProfileFolder(true);
    return profile.empty() ? "" : existing_folder(fs::path(profile) / name, true);
}
