#include "widgetry/mt_filebox.h"

#include "corebase/cfi.h"
#include "widgetry/mt.h"

int MT_create_filebox(const std::string& cue, const std::string& title, const std::string& pattern,
                      const std::string& default_name, std::string* answer) {
    std::string filter = pattern, name = default_name, file;
    const auto check = [&](auto*, auto*) {
        const auto [directory, leaf] = CFI_split_filespec(name);
        file = CFI_merge_filespec(directory.empty() ? CFI_split_filespec(filter).directory : directory, leaf);
        if (!leaf.empty() && !file.empty() && CFI_ask_directory_exist(file) != 0) return true;
        mtErrorDialog(title, {"Enter the name of a file."});
        return false;
    };
    const int response =
        mtDialogExtended(cue, title, {{MT_TEXT, "Filter", &filter}, {MT_TEXT, "File Name", &name}, {MT_OK_CB, check}});
    if (response == MT_OK) *answer = file;
    return response;
}
