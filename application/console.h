// What the user can say at the console besides what any dialog understands: picking, the menu bar, deleting, undoing.
#pragma once
#include <string>
#include <vector>

#include "corebase/om.h"

void register_console_commands();

// What the user can name in the work part: its features in their order, then its expressions.
std::vector<tag_t> ask_named_objects();
