// The dialog behind the menus that ask for one part.
#pragma once
#include <string>

#include "qdutilsint/menus/menu_select_part.h"

struct MENU_sel_part_request_s {
    std::string cue, title;
    MENU_sel_part_pref_t preference;
    MENU_part_filter_t filter;
    void* filter_data;
    MENU_apply_t apply = nullptr;  // gives the dialog an Apply button
    // The first button chooses a file rather than the work part, and the list may be empty.
    bool chooses_file = false;
    int file_type = -1;  // the kind of its file box
    bool open_chosen_file = true;
    bool release_highlight = false;  // of the chosen component, after OK
};

struct MENU_part_choice_s {
    tag_t part = NULL_TAG, occurrence = NULL_TAG;
    std::string file{};  // only where a file was chosen
};

// The choice comes in with the part and the file to begin with.
MENU_return_code_t MENU__select_part_dialog(const MENU_sel_part_request_s& request, MENU_part_choice_s* choice);
