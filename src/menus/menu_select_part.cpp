/*
 * Offers three ways into the part dialog, for callers that want tags, a file name, or a file name
 * with a family member. Each of the first two packs its arguments into a request, passes the
 * caller's present value as the initial choice and converts the result back. The third wraps the
 * second in a loop, so that the user can go back from the family question to the part.
 */
#include "qdutilsint/menus/menu_select_part.h"

#include "corebase/l10n.h"
#include "corebase/sm.h"
#include "modelstore/part.h"
#include "modelstore/part_names.h"
#include "qdutilsint/menus/menu_part_file.h"
#include "src/menus/part_chooser.h"
#include "src/menus/part_file.h"
#include "src/menus/part_list.h"
#include "widgetry/dialogs/mt_filebox.h"

// *part is read as the initial choice; *occurrence is just an output. Both are written whatever
// the return code.
MENU_return_code_t MENU_select_part(char* const title, char* const cue, MENU_sel_part_pref_t preference,
                                    MENU_part_filter_t filter, void* filter_data, MENU_apply_t apply, tag_t* occurrence,
                                    tag_t* part) {
    MENU_part_choice_s choice{.part = *part};
    const MENU_return_code_t code =
        MENU__select_part_dialog({cue, nat110(title), preference, filter, filter_data, apply}, &choice);
    *occurrence = choice.occurrence;
    *part = choice.part;
    return code;
}

MENU_return_code_t MENU_select_part_with_dfr(char* const cue, MENU_part_filter_t filter, void* filter_data,
                                             bool open_chosen_file, bool release_highlight, int file_type,
                                             bool offer_displayed_part, bool, char** file_name) {
    const MENU_sel_part_request_s request{.cue = cue,
                                          .title = nat110("Select Part"),
                                          .preference = offer_displayed_part ? MENU_offer_both : MENU_offer_work_part,
                                          .filter = filter,
                                          .filter_data = filter_data,
                                          .chooses_file = true,
                                          .file_type = file_type,
                                          .open_chosen_file = open_chosen_file,
                                          .release_highlight = release_highlight};
    MENU_part_choice_s choice;
    // A name that belongs to a known part starts the dialog on that part; otherwise it is passed
    // as a file, the starting name for the file box.
    if (*file_name) choice.part = PART_ask_part_of_filename_tol(*file_name);
    if (*file_name && !choice.part) choice.file = *file_name;
    const MENU_return_code_t code = MENU__select_part_dialog(request, &choice);
    // A chosen part takes precedence over a file. Its tag may be that of a component, hence the
    // step to the part. With neither, *file_name becomes null.
    MENU__set_file_name(file_name,
                        choice.part ? PART_ask_filename_of_part(MENU__ask_part_of_entry(choice.part)) : choice.file);
    return code;
}

MENU_return_code_t MENU_select_part_filename(char* const cue, MENU_part_filter_t filter, void* filter_data,
                                             bool open_chosen_file, bool open_dialog_type, bool offer_displayed_part,
                                             bool flag, char** file_name, KQ_FAM_intent_data_s** intent) {
    // An intent that the caller passes in stays the caller's; one that comes into being here is
    // freed below unless the result is MENU_OK.
    const bool owns_intent = intent && !*intent;
    const int box = open_dialog_type ? BUI_open_component_box : BUI_choose_component_box;
    MENU_return_code_t code;
    do {
        code = MENU_select_part_with_dfr(cue, filter, filter_data, open_chosen_file, true, box, offer_displayed_part,
                                         flag, file_name);
        // The family question needs a successful choice, a loaded part and a place for the intent.
        // A MENU_BACK from the part dialog itself also leaves here, so the loop repeats just for a
        // MENU_BACK from the family question, with the last file name as the new starting point.
        if (code != MENU_OK || !*file_name || !PART_is_part_loaded(*file_name) || !intent) break;
        code = MENU_select_family_member(file_name, intent);
    } while (code == MENU_BACK);
    if (owns_intent && code != MENU_OK) SM_free(std::exchange(*intent, nullptr));
    return code;
}
