#include "application/command.h"
#include "corebase/scope.h"
#include "corebase/sm.h"
#include "modelstore/part.h"
#include "qdutilsint/menus/menu_select_part.h"
#include "undoledger/undo.h"
#include "userwords/user.h"

static void choose_displayed_part() {
    UNDO_change change("Displayed Part");
    char cue[] = "Choose the part to display";
    char* file = SM_string_copy(PART_ask_filename_of_part(CONTEXT_ask_work_part()).c_str());
    KQ_FAM_intent_data_s* intent = nullptr;
    const QDS::AtEnd freed([&] {
        SM_free(file);
        SM_free(intent);
    });
    if (MENU_select_part_filename(cue, nullptr, nullptr, true, true, false, false, &file, &intent) != MENU_OK) return;
    const tag_t part = file ? PART_ask_part_of_filename(file) : NULL_TAG;
    if (!part) throw UI_refused("No part was chosen.");
    CONTEXT_set_root_part(part);
    change.keep();
    UI_print("The displayed part is " + PART_name_for_display(part) + ".");
}

static const Command command{{.name = "Displayed Part",
                              .menu = "File",
                              .help = "Displays another open part, or one from a file.",
                              .run = choose_displayed_part}};
