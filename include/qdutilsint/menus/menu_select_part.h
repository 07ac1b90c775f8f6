// Asking the user for one open part. File names that come and go by `char**` are the memory manager's.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"
#include "widgetry/dialogs/menu_answer.h"

struct KQ_FAM_intent_data_s;

using MENU_part_filter_t = bool (*)(bool, tag_t part, void* data);  // whether it is listed; null lists all
using MENU_apply_t = int (*)(tag_t occurrence, tag_t part);

enum MENU_sel_part_pref_t {  // the buttons above the list
    MENU_offer_work_part = 0,
    MENU_offer_displayed_part = 1,
    MENU_offer_both = 2,
    MENU_offer_neither = 3
};

// The part comes in as the first choice. The occurrence is the one through which it was chosen, if it has any. A typed
// name may be that of a part which the filter refuses, and OK may come with no part at all.
QDUTILSINT_EXPORT MENU_return_code_t MENU_select_part(char* const title, char* const cue,
                                                      MENU_sel_part_pref_t preference, MENU_part_filter_t filter,
                                                      void* filter_data, MENU_apply_t apply, tag_t* occurrence,
                                                      tag_t* part);

// With "Choose Part File", which brings up a file box of that kind. The answer is the name of the part's file.
QDUTILSINT_EXPORT MENU_return_code_t MENU_select_part_with_dfr(char* const cue, MENU_part_filter_t filter,
                                                               void* filter_data, bool open_chosen_file,
                                                               bool release_highlight, int file_type,
                                                               bool offer_displayed_part, bool flag, char** file_name);

// The same; where an intent is asked for, the template of a family leads on to its members.
QDUTILSINT_EXPORT MENU_return_code_t MENU_select_part_filename(char* const cue, MENU_part_filter_t filter,
                                                               void* filter_data, bool open_chosen_file,
                                                               bool open_dialog_type, bool offer_displayed_part,
                                                               bool flag, char** file_name,
                                                               KQ_FAM_intent_data_s** intent);

// ---- The list ----
// Answers the count, and writes nothing when that is 0. The caller frees the arrays and their texts. Users and statuses
// come in managed mode only, and may hold nulls. With `use_part_occs` and a filter, components are listed.
QDUTILSINT_EXPORT int MENU_get_sorted_part_names(MENU_part_filter_t filter, void* filter_data, char*** names,
                                                 tag_t** tags, char*** users, char*** statuses, bool with_status,
                                                 bool use_part_occs);
QDUTILSINT_EXPORT int MENU_get_sorted_part_names(MENU_part_filter_t filter, void* filter_data, char*** names,
                                                 tag_t** tags, char*** users, char*** statuses, bool with_status);
QDUTILSINT_EXPORT void MENU_set_use_part_occs(bool on);  // for all lists from now on; undo takes it back
// The occurrence through which the entry's part is best reached: the highest that is not suppressed.
QDUTILSINT_EXPORT tag_t MENU_get_occ_from_list_entry(int index, tag_t* tags);
