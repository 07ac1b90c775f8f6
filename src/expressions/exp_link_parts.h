// What the dialogs of exp_links.h share: choosing the other part, and listing those that are referred to.
#pragma once
#include <string>
#include <vector>

#include "modelstore/exp_interpart.h"
#include "widgetry/dialogs/menu_answer.h"

// The work component where references lead to components, else the work part; failing those, the assembly's root.
tag_t EXP__ask_reference_context();
std::vector<EXP_referenced_part_s> EXP__ask_referenced_parts(tag_t context);
// The file is empty where the user has named none. The excluded part is not offered.
MENU_return_code_t EXP__choose_part(std::string cue, std::string* file, tag_t excluded = NULL_TAG);
bool EXP__traces_references();
