// A part of one's own, or of a library, as a component.
#pragma once
#include <string>

#include "corebase/om.h"

// Puts the part of that file into the work part, as the work coordinate system stands, and says so: one step for undo.
// Where it fails, the user is told that the named part can't be placed, and nothing is left.
void add_component(const char* command, const std::string& name, const std::string& file);
// "Add a part with its origin at the WCS: 100,20,10": for the dialogs in which the user chooses one.
std::string ask_cue_for_component();
// Unless it is open already, as others have saved it by now. Errors are raised, warnings shown.
tag_t load_component(const std::string& file);
