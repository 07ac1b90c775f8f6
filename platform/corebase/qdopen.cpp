#include "corebase/qdopen.h"

#include "corebase/cfi.h"
#include "corebase/env.h"
#include "corebase/sys.h"

std::string QDOPEN_find_file(const std::string& folder, const std::string& name, int type) {
    const std::string kit = SYS_ask_kit_directory();
    for (const char* root :
         {ENV_translate_variable("QDII_USER_DIR"), ENV_translate_variable("QDII_SITE_DIR"), kit.c_str()}) {
        if (!root || !*root) continue;
        const std::string file = CFI_merge_filespec(CFI_append_delimiter(root) + folder, name, type);
        if (!file.empty() && CFI_ask_file_exist(file) == 0) return file;
    }
    return "";
}
