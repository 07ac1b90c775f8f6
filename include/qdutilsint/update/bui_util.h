// Small services for the dialogs of other libraries.
#pragma once
#include "qdutilsint/export.h"
#include "widgetry/selection/sel.h"

QDUTILSINT_EXPORT void BUI_DoFitOnShowOrHide();  // fits the work view, where the user wants that
QDUTILSINT_EXPORT void bui_Util_MakeOkSensitive(DLG_cb_data_s* dialog, void* = nullptr, void* = nullptr);

// What warns of open issues before the user quits; null when nothing does.
using bui_Session_issue_warning_t = int (*)();
QDUTILSINT_EXPORT void bui_Session_register_issue_warning_func(bui_Session_issue_warning_t function);
QDUTILSINT_EXPORT bui_Session_issue_warning_t bui_Session_ask_issue_warning_func();

// ---- A list of views, which may also be picked on the screen ----
struct bui_View_row_s {
    tag_t view = NULL_TAG;  // none ends the rows
    char name[388] = "";
    int selected = 0;
    int vseq = 0;  // its number on the screen, once it was picked
};
struct bui_View_list_s {
    bui_View_row_s* rows;
    int item;  // the list, in its dialog
    int count;
    bool single;  // only one row may be selected
};

// Hands each row to the loader, and unselects it.
QDUTILSINT_EXPORT void bui_View_LoadList(void* list, void (*loader)(void* list, const char* name, int selected),
                                         bui_View_row_s* rows);
// Exactly the rows with these indices are selected.
QDUTILSINT_EXPORT void bui_View_SelectedInList(bui_View_row_s* rows, int count, const char* const* names,
                                               const int* indices);
// A selection's callback: selects the row of the picked view. 1 when that completes a single selection, else 0.
QDUTILSINT_EXPORT int bui_View_SelectViewInList(DLG_cb_data_s* dialog, bui_View_list_s* list,
                                                QDUI_DIALOG_PICK_CB_s* pick);
