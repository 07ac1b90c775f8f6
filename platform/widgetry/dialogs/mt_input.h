// What the user does to a dialog, for whoever carries out the steps: the console, or a test.
#pragma once
#include "widgetry/dialogs/mt_dialog.h"

struct DYN_POP_manager_list_s;

struct UI_source {
    virtual ~UI_source() = default;
    virtual bool step() = 0;  // takes the next step for a loop; false when nobody is there any more
};
extern UI_source* UI_user;

bool MT_enter(DLG_cb_data_s* dialog, int item, const std::string& value);            // false: no value for this item
bool MT_press(DLG_cb_data_s* dialog, int item);                                      // false: nothing to press
bool MT_spin(DLG_cb_data_s* dialog, int item, int steps);                            // false: it has no arrows
void MT_press_button(DLG_cb_data_s* dialog, int button);                             // an MT_nav_button
void MT_select_rows(DLG_cb_data_s* dialog, int item, const std::vector<int>& rows);  // of a multiple list, anew
// Typing goes key by key and leaves the field open, until Enter is pressed or something else is touched.
bool MT_type(DLG_cb_data_s* dialog, int item, const std::string& text);  // false: no text field
bool MT_press_enter();                                                   // false: no field is open
// Told to the open field, else to the in-graphics field with the focus, as an MT_KEY with this key. False: there is
// none.
constexpr int MT_tab_key = 1 << 30;
bool MT_press_tab();
bool MT_choose_completion(const std::string& text);  // by its beginning; false: the open field offers no such thing
std::shared_ptr<DYN_POP_manager_list_s> MT_open_popup_menu(DLG_cb_data_s* dialog, int item);  // null: it has none
