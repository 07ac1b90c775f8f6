/*
 * Makes a uniquely named file with mkstemps, closes the descriptor at once, and leaves its
 * deletion by name to a termination function.
 */
#include "corebase/session_file.h"

#include <unistd.h>

#include "corebase/cfi.h"
#include "corebase/sys.h"

std::string CFI_create_session_file(const std::string& beginning, const std::string& ending) {
    const std::filesystem::path directory = CFI_ask_path(CFI_ask_temporary_directory());
    if (directory.empty()) return "";
    std::string file = std::filesystem::absolute(directory) / (beginning + "-XXXXXX" + ending);
    const int descriptor = mkstemps(file.data(), static_cast<int>(ending.size()));
    if (descriptor < 0) return "";
    close(descriptor);
    // The function holds a copy of the name, as the local string is gone by then.
    SYS_register_termination_fn([file] { CFI_delete_file(file); });
    return file;
}
