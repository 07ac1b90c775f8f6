// The component that the assembly menus have in hand. It moves along the way from the one that was set up to the root.
#pragma once
#include "corebase/om.h"

tag_t MENU_set_selected_occurrence(tag_t occurrence);  // of an object, its component; answers that
inline void MENU_clear_selected_occurrence() { MENU_set_selected_occurrence(NULL_TAG); }
tag_t MENU_ask_selected_occurrence();

// These answer the new one; none at the end of the way, where it stays.
tag_t MENU_set_selected_parent();
tag_t MENU_set_selected_child();
bool MENU_is_selected_highest();
bool MENU_is_selected_lowest();
