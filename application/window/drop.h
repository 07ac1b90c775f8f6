// Dragging entries of palettes onto the graphics window.
#pragma once
#include "userwords/user.h"

bool drag_entry(const UI_dialogs& dialogs, const UI_words& words);          // false: the words begin with none
std::vector<std::string> offer_what_is_dragged(const UI_dialogs& dialogs);  // objects and entries
