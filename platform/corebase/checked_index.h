// For members of stored classes that answer by number.
#pragma once
#include "corebase/error.h"

inline void OM_check_index(int index, int count, const char* source) {
    constexpr int index_out_of_range = 580010;
    if (index < 0 || index >= count) ERROR_raise(index_out_of_range, source, __LINE__, "Index out of range");
}
