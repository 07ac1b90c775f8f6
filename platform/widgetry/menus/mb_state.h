// What can be done with a button of the menu bar now, and when it is there.
#pragma once
#include <string>
#include <vector>

#include "widgetry/menus/mb.h"

bool MB_is_button_currently_defined(const MB_menubar_s* menubar, int id, bool* sensitive, bool* visible);
bool MB_is_button_available(const MB_menubar_s* menubar, int id);  // nobody has switched it off

void MB_set_button_states(int id, std::vector<int> states);  // it is there in any of these; none: always
// What to do while the button or the menu is switched off, in a sentence.
void MB_explain(int id, const std::string& explanation);
