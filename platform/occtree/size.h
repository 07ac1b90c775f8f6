// How large an assembly may be. A few small files, each with the next one twice, make more components than any memory
// holds. So opening ends with an error where there are too many, and whoever adds some asks, too.
#pragma once
#include "corebase/om.h"

constexpr int OCC_most_components = 1'000'000, OCC_too_many_components = 720060;
[[nodiscard]] int OCC_check_size(tag_t assembly);  // 0, or that code
