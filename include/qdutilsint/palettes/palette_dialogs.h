// Dialogs about whole palettes.
#pragma once
#include "qdutilsint/export.h"

enum PAL_browse_button_type_t {
    PAL_BROWSE_NONE = 0,
    PAL_BROWSE_FILE = 1,  // for a palette file
    PAL_BROWSE_DIR = 2    // for a folder, from which a module makes its palette
};

// Asks for a location and opens the palette there; it doesn't wait for the user. With a module's id, that module makes
// the palette from the location: a folder on disk, or one of the data management. The bitmap and the id may be null.
QDUTILSINT_EXPORT void PAL_open_palette_with_dialog(const char* title, const char* label, const char* cue,
                                                    const char* bitmap, const char* module_id,
                                                    PAL_browse_button_type_t browse_type, bool is_managed_folder);

// Lists the tabs, to put them in order and to close, refresh and change them. Answers when the user is through.
QDUTILSINT_EXPORT void PAL_customize_dialog();
