// A link needs the features of its source's part, and of its own.
#pragma once
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "scriptrec/part.h"

// Loads the part fully. 0, or an error code.
[[nodiscard]] inline int UI_EXTRACT__try_part_data(tag_t part) {
    if (!PART_is_partially_loaded(part)) return 0;
    KQ_PART_load_status_s status;
    if (const int error = OrvaneOpen::BasePart.LoadFully(part, &status)) return error;
    return status.entries.empty() ? 0 : status.entries.front().code;
}

inline void UI_EXTRACT__load_part_data(tag_t part) {  // the same, but raises the error
    if (const int error = UI_EXTRACT__try_part_data(part))
        ERROR_raise(error, "ui_extract", __LINE__, nat110("The feature data of the part could not be loaded."));
}
