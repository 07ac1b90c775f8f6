#pragma once
#include "corebase/error.h"
#include "modelstore/part_file.h"
#include "modelstore/update.h"
#include "userwords/user.h"

// A part that was only partly loaded follows other parts from the moment it is displayed or worked in, so it catches up
// then.
inline void enter_part(tag_t part, const auto& enter) {
    const bool is_behind = PART_is_partially_loaded(part);
    enter();
    if (const int error = is_behind ? UPDATE_do_update() : 0) UI_print(ERROR_decode(error));
}
