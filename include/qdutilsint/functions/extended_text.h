// "Extended Text Entry": a long formula in several lines, and what its builders learn about the dialogs that are open.
#pragma once
#include <optional>

#include "corebase/text.h"
#include "qdutilsint/export.h"

struct DLG_cb_data_s;

// ---- The text that is edited. The store owns the lines and their array, which comes from SM_alloc ----
QDUTILSINT_EXPORT void DLOG_set_bigtext_data(TEXT_s** lines, int count, int caret);
QDUTILSINT_EXPORT int DLOG_ask_bigtext_data(TEXT_s*** lines, int* caret);  // answers the count
QDUTILSINT_EXPORT void DLOG_free_bigtext_data();

// MT_OK with the edited text in the store; MT_CANCEL and MT_BACK leave that empty.
QDUTILSINT_EXPORT int DLOG_do_big_textbox(bool methods);
QDUTILSINT_EXPORT bool DLOG_ask_bigtext_active();
// All of that for a formula, which keeps its lines. None where the user gives up.
QDUTILSINT_EXPORT std::optional<std::string> DLOG_edit_extended_text(const std::string& formula, std::size_t caret);

// ---- Which dialog is at work ----
enum DLOG_subdialog_t {
    DLOG_no_dialog = -1,
    DLOG_extended_text_dialog = 7,
    DLOG_function_dialog = 8,
    DLOG_arguments_dialog = 9,
    DLOG_conditional_dialog = 10,
    DLOG_loop_dialog = 11
};
QDUTILSINT_EXPORT void DLOG_set_reference_dialog(int state);  // the one that references are inserted into
QDUTILSINT_EXPORT int DLOG_ask_reference_dialog();
QDUTILSINT_EXPORT void DLOG_set_subdialog_active(int state);
QDUTILSINT_EXPORT int DLOG_ask_subdialog_active();
QDUTILSINT_EXPORT void DLOG_set_builder_dialog_data(DLG_cb_data_s* dialog);
QDUTILSINT_EXPORT DLG_cb_data_s* DLOG_get_builder_dialog_data();
