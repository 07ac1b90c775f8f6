// For those who see to the parts' files: reasons of callbacks, and more. Others follow the parts themselves
// (part_file.h).
#pragma once
#include <functional>
#include <string>

#include "corebase/callback.h"
#include "corebase/om.h"

// Told the file, as a std::string. After the first comes PART_open_complete_reason, or the second.
inline int PART_start_open_reason() { return CALLBACK_add_reason("PART_start_open_reason"); }
inline int PART_open_failed_reason() { return CALLBACK_add_reason("PART_open_failed_reason"); }
inline int PART_load_any_part_reason() { return CALLBACK_add_reason("PART_load_any_part_reason"); }  // each component

// Asked of each part that is opened, once its components are there. Another answer than 0 is an error code, which ends
// the opening and closes them all.
void PART_check_opened_by(int (*check)(tag_t part));

// Asked before files of parts are replaced, while none is held. One for which the answer is false stays as it is.
void PART_ask_before_replacing(std::function<bool(const std::string& file)> may_replace);
constexpr int PART_not_to_be_replaced = 641440;

// As the part would be saved, but into another file, which can take the place of its own later. 0, or an error code.
[[nodiscard]] int PART_write_aside(tag_t part, const std::string& file);

struct PART_renamed_s {
    std::string from, to;  // files
};
inline int PART_post_rename_part_reason() { return CALLBACK_add_reason("PART_post_rename_part_reason"); }
