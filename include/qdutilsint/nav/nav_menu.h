// Menus of tree lists: joining them, hiding what is superfluous, and making them from other menus.
// An array and its labels belong to a memory area; what is added to a menu goes to the area of the menu.
#pragma once
#include "qdutilsint/export.h"
#include "widgetry/menus/dyn_pop.h"
#include "widgetry/trees/qdtl.h"

// Appends a copy, submenus included. The menu may move. Answers the number of its entries, 0 when nothing was done.
QDUTILSINT_EXPORT int NAV_tl_menu_append(bool translate, TL_menu_entry_s* from, TL_menu_entry_s** to);
QDUTILSINT_EXPORT void NAV_tl_menu_fixup_separators(TL_menu_entry_s* menu);
QDUTILSINT_EXPORT void NAV_tl_menu_hide_empty_cascades(TL_menu_entry_s* menu);

// A copy in the user's language, of the top level alone; submenus are shared.
QDUTILSINT_EXPORT TL_menu_entry_s* NAV_create_translated_menu(TL_menu_entry_s* menu);
// These two make the translation when there is none yet.
QDUTILSINT_EXPORT void NAV_tl_menu_load_trans(TL_menu_entry_s* menu, TL_menu_entry_s** translated);
QDUTILSINT_EXPORT void NAV_tl_menu_setsubmenu_trans(TL_menu_entry_s* menu, int command, TL_menu_entry_s* submenu,
                                                    TL_menu_entry_s** translated);

// The items are the user data of the entries, so they have to live as long as the menu. The list itself need not.
QDUTILSINT_EXPORT void NAV_tl_menu_from_dyn_pop(DYN_POP_manager_list_s* list, TL_menu_entry_s** menu, bool free_list);
