#include "rulebase/class_folders.h"

#include <algorithm>

#include "corebase/cfi.h"

static std::vector<std::string> user_folders;
const std::vector<std::string>& KBL_ask_user_class_dir() { return user_folders; }

int KBL_set_user_class_dir(std::vector<std::string> folders) {
    if (std::ranges::any_of(folders, CFI_ask_directory_exist)) return CFI_not_found;
    user_folders = std::move(folders);
    return 0;
}
