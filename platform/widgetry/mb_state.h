// What can be done with a button of the menu bar now.
#pragma once
#include "widgetry/mb.h"

bool MB_is_button_currently_defined(const MB_menubar_s* menubar, int id, bool* sensitive, bool* visible);
bool MB_is_button_available(const MB_menubar_s* menubar, int id);  // nobody has switched it off
