// Asking the user for part files. File names that come and go by `char**` are the memory manager's, and may be null.
#pragma once
#include <vector>

#include "corebase/text.h"
#include "qdutilsint/export.h"
#include "widgetry/dialogs/menu_answer.h"

struct KQ_FAM_intent_data_s;

// Negative units leave out that choice; 0 starts it on millimetres, any other number on inches. They come back as 1 for
// millimetres and 2 for inches. The file type is a kind of file box.
QDUTILSINT_EXPORT MENU_return_code_t MENU_get_part_filename(char* title, char** file_name, int* units, int file_type,
                                                            bool flag);
// Appends the chosen names; with `open`, those of the parts that could be opened.
QDUTILSINT_EXPORT MENU_return_code_t MENU_get_part_filename_and_load(char* title, bool open, bool several,
                                                                     int file_type, std::vector<QDS::UString>& names);

// Whether the part that a foreign file becomes may be replaced: MT_OK, and its file is deleted, or MT_CANCEL. Without
// asking, MT_OK for a file that is not translated and 0 when there is no such part.
QDUTILSINT_EXPORT int MENU_check_translated_file_for_overwrite(const char* file_name);
// For a translator that can't work beside a preview. Null takes it away.
QDUTILSINT_EXPORT void MENU_register_delete_preview_callback(int (*callback)(bool));

// Turns the name of a family's template into that of the member which the user chooses. An intent record is made where
// there is none, and is gone when the template itself, or no template, was chosen.
QDUTILSINT_EXPORT MENU_return_code_t MENU_select_family_member(char** file_name, KQ_FAM_intent_data_s** intent);
