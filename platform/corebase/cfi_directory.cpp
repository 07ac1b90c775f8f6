#include "corebase/cfi_directory.h"

#include <fcntl.h>
#include <fnmatch.h>
#include <unistd.h>

#include <algorithm>
#include <functional>

#include "corebase/cfi.h"

namespace fs = std::filesystem;
using Test = std::function<bool(const fs::directory_entry&, const std::string& name)>;

static int list(const std::string& directory, const Test& fits, std::vector<std::string>* specs) {
    constexpr int file_errors = 1020000;
    specs->clear();
    std::error_code error;
    const fs::path path = CFI_ask_path(directory.empty() ? "." : directory);
    for (fs::directory_iterator entry(path, error), end; !error && entry != end; entry.increment(error)) {
        const std::string name = entry->path().filename();
        if (name.starts_with('.') || !fits(*entry, name)) continue;
        specs->push_back((directory.empty() ? "" : CFI_append_delimiter(directory)) + name);
    }
    std::ranges::sort(*specs);
    return error ? file_errors + error.value() : 0;
}

int CFI_list_files(const std::string& pattern, std::vector<std::string>* files) {
    const auto [directory, wildcard] = CFI_split_filespec(pattern);
    const auto fits = [&](const fs::directory_entry& entry, const std::string& name) {
        std::error_code none;
        return fnmatch(wildcard.c_str(), name.c_str(), FNM_CASEFOLD) == 0 && entry.is_regular_file(none);
    };
    return list(directory, fits, files);
}

int CFI_list_directories(const std::string& directory, std::vector<std::string>* directories) {
    const auto is_directory = [](const fs::directory_entry& entry, const std::string&) {
        std::error_code none;
        return entry.is_directory(none);
    };
    return list(directory, is_directory, directories);
}

std::string CFI_ask_real_directory(const std::string& directory) {
    std::error_code none;
    return fs::canonical(CFI_ask_path(directory), none);
}

CFI_default_directory::CFI_default_directory(const std::string& directory)
    : m_before(open(".", O_PATH | O_DIRECTORY | O_CLOEXEC)), m_error(CFI_set_default_directory(directory)) {}
CFI_default_directory::~CFI_default_directory() {
    if (m_before < 0) return;
    if (!m_error) static_cast<void>(!fchdir(m_before));
    close(m_before);
}

std::string CFI_make_full(const std::string& spec) {
    const CFI_character_checking unchecked(false);
    const std::string merged = CFI_merge_filespec(CFI_get_default_directory(), spec);
    return merged == spec ? spec : CFI_ask_path(merged).lexically_normal().string();
}
