// The history: a palette of the parts that the user has opened and of the palette entries that he has used. The next
// session has it again.
#pragma once
#include "qdutilsint/export.h"

QDUTILSINT_EXPORT void HIST_PAL_register_palette();          // once, at the start
QDUTILSINT_EXPORT bool HIST_PAL_activate_history_palette();  // brings its tab to the front; false: there is none

// ---- Recording ----
struct HIST_PAL_item_s {
    const char *file_name, *name;  // its full name, and what the user sees
    bool is_bookmark;              // the file says how the part is loaded
};
QDUTILSINT_EXPORT void HIST_PAL_append_item(const HIST_PAL_item_s* item);  // the user has opened a part
QDUTILSINT_EXPORT void HIST_PAL_save_history();

// Both answer the setting before. While the record flag is off, the next part that is opened isn't recorded, which
// switches the flag on again. In migration mode none is recorded.
QDUTILSINT_EXPORT bool HIST_PAL_set_record_flag(bool record);
QDUTILSINT_EXPORT bool HIST_PAL_set_migration_mode(bool on);
QDUTILSINT_EXPORT bool HIST_PAL_migration_mode();
