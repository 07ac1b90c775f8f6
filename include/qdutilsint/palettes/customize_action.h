// What the dialog that lists the palettes offers besides: a button for each action that was registered.
#pragma once
#include "qdutilsint/export.h"

enum PAL_customize_section_e {
    PAL_OPEN_CUST_SECTION = 0,   // buttons with pictures, above the list
    PAL_ACTION_CUST_SECTION = 1  // buttons with labels, below it
};

// Each function is told the action's name.
struct PAL_customize_dialog_action_data_s {
    const char* name = nullptr;
    const char *label = nullptr, *bitmap = nullptr;  // null: the name, and no picture
    int section = PAL_ACTION_CUST_SECTION;
    int reserved = 0;
    bool (*available_cb)(const char* name) = nullptr;  // whether it is shown; null: always
    bool (*sensitive_cb)(const char* name) = nullptr;  // whether it can be used; null: always
    void (*activate_cb)(const char* name) = nullptr;
    int pal_init = 0;
};

QDUTILSINT_EXPORT void PAL_init_customize_dialog_action_data(PAL_customize_dialog_action_data_s* data, const char* name,
                                                             void (*activate_cb)(const char* name));
QDUTILSINT_EXPORT bool PAL_register_customize_dialog_action(const PAL_customize_dialog_action_data_s* data);
