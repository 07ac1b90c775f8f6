// A part as the next session finds it.
#pragma once
#include <gmock/gmock.h>

#include "corebase/cfi.h"
#include "modelstore/part_file.h"

inline void save_and_open(tag_t* part) {
    const std::string file = CFI_merge_filespec(CFI_ask_temporary_directory(), CFI_create_unique_filename(), CFI_part);
    ASSERT_EQ(PART_save_as(*part, file), 0);
    PART_close(*part);
    ASSERT_EQ(PART_load(file, part, nullptr), 0);
    CFI_delete_file(file);
}
