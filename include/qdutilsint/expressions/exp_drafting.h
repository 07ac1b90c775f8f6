// The dialog in which drafting commands let the user choose an expression for a note.
#pragma once
#include <cstddef>

#include "corebase/archive.h"
#include "corebase/text.h"
#include "qdutilsint/export.h"

// What the expression is for. These are the numbers that the dialog heeds; the others are its callers' own.
enum {
    EXP_UI_any_type = 1,  // else only numbers are listed
    EXP_UI_with_default_format = 5,
    EXP_UI_first_unformatted = 20,
    EXP_UI_last_unformatted = 22,
    EXP_UI_also_unformatted = 32
};

struct EXP_UI_data_ui_t {      // its callers rely on the layout, and free the three texts
    TEXT_s* filter = nullptr;  // of the list, as the user left it
    int callers_index = -1;
    char callers_bytes[3476] = {};
    void* callers_pointer = nullptr;
    TEXT_s* format = nullptr;      // of the value; see notework/pmtext_format.h
    bool linked = false;           // the list showed the expressions of another part
    tag_t linked_part = NULL_TAG;  // that part
    TEXT_s* chosen = nullptr;      // what a note writes for the expression; null for none, and after Cancel
    const int* context = nullptr;  // as it was given
};
static_assert(offsetof(EXP_UI_data_ui_t, format) == 3496 && offsetof(EXP_UI_data_ui_t, chosen) == 3512 &&
              sizeof(EXP_UI_data_ui_t) == 3528);

// Choosing in another part may make an expression in the work part, which the caller undoes where it is not wanted.
QDUTILSINT_EXPORT void EXP_UI_dl_drf_dialog(const int* context, EXP_UI_data_ui_t* result);
