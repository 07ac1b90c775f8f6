// Choosing a part file to open, and telling the user what came of an operation on one.
#pragma once
#include <cstddef>
#include <string>

#include "qdutilsint/export.h"
#include "widgetry/dialogs/menu_answer.h"

struct KQ_PART_load_status_s;
struct MT_fsb_tools_registration_data_s;

// ---- The dialog ----
constexpr std::size_t UI_PART_name_size = 3469;  // of the buffer for a file's name

// The name is what the dialog starts with, and the choice after MT_OK; `replaced` says that it is a part of the
// database. Answers 0, with `name_error`, when the first name is not that of a file. The filter is a kind of file box.
QDUTILSINT_EXPORT int UI_PART_display_open_dialog(bool* replaced, char* title, char* file_name, int filter_index,
                                                  int* name_error);
QDUTILSINT_EXPORT int UI_PART_display_open_dialog(bool* replaced, char* title, char* file_name, int filter_index,
                                                  int* name_error, MT_fsb_tools_registration_data_s* tools);
// With "Options...", which runs the procedure for part files. It asks again until the file is one that may be opened.
QDUTILSINT_EXPORT int UI_PART_display_open_dialog_with_options(bool* replaced, char* title, char* file_name,
                                                               int filter_index, int* name_error,
                                                               MENU_return_code_t (*options_proc)(void));

// ---- The site's user exit ----
using FSPEC = std::string;
enum bui_Part_exit_mode_e {
    bui_Part_exit_open = 0,
    bui_Part_exit_save = 1,
    bui_Part_exit_save_as = 2,
    bui_Part_exit_reopen = 3,
    bui_Part_exit_import = 5
};
// 0: go on, with the name that the exit has left, which may be empty. Above 0: the exit did it. Below: it failed.
QDUTILSINT_EXPORT int bui_Part__fileUI(FSPEC* file, int mode);

// ---- Reports ----
// The name and the status may be null. False when there was nothing to tell.
QDUTILSINT_EXPORT bool bui_Part__OpenError(bool as_information, const char* file_name, int error,
                                           KQ_PART_load_status_s* status);
QDUTILSINT_EXPORT bool bui_Part_OpenError(const char* file_name, int error, KQ_PART_load_status_s* status);

enum bui_Part_operation_e {
    bui_Part_open = 0,
    bui_Part_save = 1,
    bui_Part_save_as = 2,
    bui_Part_save_user_feature = 6,
    bui_Part_save_all = 8
};
// An error of the file system may come as it is, or in its short form: 1020000 less the code.
QDUTILSINT_EXPORT void bui_Part__display_operation_error(bool as_information, int operation, int error);
QDUTILSINT_EXPORT void bui_Part__ReportOperationResult(bool as_information, int operation, int error);  // 0 as well

QDUTILSINT_EXPORT bool bui_Part_needs_templates_installed();  // warns once of a database without any; always false
