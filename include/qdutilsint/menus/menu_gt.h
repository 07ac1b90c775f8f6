// Two plain prompts.
#pragma once
#include <cstddef>

#include "qdutilsint/export.h"
#include "widgetry/dialogs/menu_answer.h"

constexpr std::size_t MENU_name_size = 400, MENU_file_name_size = 3469;  // of the callers' buffers

struct MENU_msg_s {
    int length;
    char text[MENU_name_size];  // stars are markers, and not shown
};

QDUTILSINT_EXPORT MENU_return_code_t MENU_get_name(char* const cue, char* name);  // Back and Cancel empty the name
QDUTILSINT_EXPORT MENU_return_code_t MENU_display_file_menu(MENU_msg_s* message, char* label, char*, char*, int* length,
                                                            char* file_name);
