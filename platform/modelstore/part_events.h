// Reasons of callbacks for those who see to the parts' files. Others follow the parts themselves (part_file.h).
#pragma once
#include <string>

#include "corebase/callback.h"

// Told the file, as a std::string. After the first comes PART_open_complete_reason, or the second.
inline int PART_start_open_reason() { return CALLBACK_add_reason("PART_start_open_reason"); }
inline int PART_open_failed_reason() { return CALLBACK_add_reason("PART_open_failed_reason"); }
inline int PART_load_any_part_reason() { return CALLBACK_add_reason("PART_load_any_part_reason"); }  // each component

struct PART_renamed_s {
    std::string from, to;  // files
};
inline int PART_post_rename_part_reason() { return CALLBACK_add_reason("PART_post_rename_part_reason"); }
