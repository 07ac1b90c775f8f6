// Dialogs in which the user chooses features of the work part for a command: from a list that a name narrows, or in the
// graphics window. What was picked before the command is taken over, and then no dialog may be needed.
//
// A candidate function hands out a new list, which is deleted here:
//   mode -1, no feature    all that can be chosen
//   mode 1                 what is chosen with a feature, itself first; no list refuses it
//   mode 3, or a gesture   what goes with a feature that is taken out (only asked by UI_MODL_frec_sel_for_edit)
// Its flag is not 0 where a feature that was picked before doesn't count as accepted.
//
// Arrays of features come from SM_alloc, and are the caller's. Filters have a buffer of 400 bytes.
#pragma once
#include <vector>

#include "qdutilsint/export.h"

class FEATURE_RECORD;
struct QDUI_selection_s;
namespace QDS {
using CM_LIST = std::vector<FEATURE_RECORD*>;
}

enum { UI_MODL_back = 1, UI_MODL_cancel = 2, UI_MODL_ok = 3, UI_MODL_apply = 5 };  // responses

// Two lists: the candidates, and those that are chosen, each with what goes with it while the toggle is on.
//   apply            hears of the features on Apply (5) and on OK (-2); may be null. It sets its last argument to keep
//                    the dialog open on Apply, or to refuse on OK.
//   preselected      asked in place of the candidate function about what was picked before; may be null
//   keep_toggle      the toggle stays as it was in the former call; and without a list of candidates no dialog opens
QDUTILSINT_EXPORT void UI_MODL_frec_selection(
    char* cue, char* title, char* toggle_label,
    void (*candidates)(int mode, void* feature, QDS::CM_LIST** list, int* flag),
    void (*preselected)(int mode, void* feature, QDS::CM_LIST** list, int* flag),
    void (*apply)(QDS::CM_LIST* features, int response, int* keep), int keep_toggle, char* filter,
    FEATURE_RECORD*** features, int* count, int* response);

// One list. The chosen features stay highlighted after OK and Apply.
//   mode              1 for one feature, 2 for several
//   ok_lock, apply_lock, apply_follows   a locked button isn't switched with the choice; Apply only if it follows
//   from_preselection   in: take over what was picked before; out: that was enough, and no dialog came up
// True after OK or Apply in the dialog.
QDUTILSINT_EXPORT bool UI_MODL_frec_sel_for_edit(
    char* cue, char* title, int mode, int ok_lock, int apply_lock, bool apply_follows,
    void (*candidates)(int mode, FEATURE_RECORD* feature, QDS::CM_LIST** list, int* flag), bool* from_preselection,
    char* filter, FEATURE_RECORD*** features, int* count, int* response);
QDUTILSINT_EXPORT bool UI_MODL_frec_sel_for_edit(char* cue, char* title, int mode, int ok_lock, int apply_lock,
                                                 void (*candidates)(int mode, FEATURE_RECORD* feature,
                                                                    QDS::CM_LIST** list, int* flag),
                                                 bool* from_preselection, char* filter, FEATURE_RECORD*** features,
                                                 int* count, int* response);

// Puts a feature on a selection's list, highlighted unless the flag is set; or takes it off, and out of its highlight
// if the flag is 1.
enum { UI_MODL_add_to_selection = 1, UI_MODL_take_from_selection = 2 };
QDUTILSINT_EXPORT void UI_MODL_select_feature(FEATURE_RECORD* feature, QDUI_selection_s* selection, int mode, int flag);
