// The menu's buttons for user-defined features. Their commands belong to the modeller.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"

struct MB_callback_info_t;

enum UI_UDF_button_e {
    UI_UDF_wizard = 33793,
    UI_UDF_insert = 33794,
    UI_UDF_replace = 33795,
    UI_UDF_palette = 33796,
    UI_UDF_library_setup = 33797
};
QDUTILSINT_EXPORT void UI_UDF_register_buttons();
// Inserting, the palette and replacing can only be used in the modelling application.
QDUTILSINT_EXPORT void UI_UDF_enter_modeling();
QDUTILSINT_EXPORT void UI_UDF_exit_modeling();

// For a button whose data points to a `void (*)()`: runs that in the dialog area.
QDUTILSINT_EXPORT void UI_UDF_enter_udf(int button, void* data, MB_callback_info_t* info);
QDUTILSINT_EXPORT bool UI_UDF_is_valid_to_replace(tag_t feature);
