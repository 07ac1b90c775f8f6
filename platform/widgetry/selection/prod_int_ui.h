// What product interfaces (modelaid/prod_int.h) show the user.
#pragma once
#include <string>

#include "corebase/archive.h"

int PROD_INT_give_warning(const std::string& title, const std::string& message);  // 0: the user goes on all the same

// For whoever draws the part navigator; the console's doesn't show it.
void PROD_INT_highlight_in_part_nav(tag_t object, bool on);
bool PROD_INT_is_highlighted_in_part_nav(tag_t object);
