// Putting together the popup menus of palettes. Commands go by their inner names, exactly. Those that say "at every
// level" answer how many items they have found.
#pragma once
#include "qdutilsint/export.h"
#include "widgetry/palettes/thumbnail_menu.h"

QDUTILSINT_EXPORT UICOM_thumbnail_popup_menu_s* PAL_create_empty_menu();   // the caller deletes it
QDUTILSINT_EXPORT void PAL_free_menu(UICOM_thumbnail_popup_menu_s* menu);  // of its items: it can be filled again
QDUTILSINT_EXPORT UICOM_thumbnail_popup_menu_item_s* PAL_create_menu_item(const char* command, const char* label,
                                                                          const char* bitmap, int type, unsigned flags);

// The menu takes the item over. -1 appends; answers the index, or -1 where there is no such place.
QDUTILSINT_EXPORT int PAL_insert_menu_item(UICOM_thumbnail_popup_menu_s* menu, UICOM_thumbnail_popup_menu_item_s* item,
                                           int index);
QDUTILSINT_EXPORT int PAL_insert_menu_separator(UICOM_thumbnail_popup_menu_s* menu, int index);
// False, with the submenu still the caller's, unless the menu itself has a cascade of this name.
QDUTILSINT_EXPORT bool PAL_add_sub_menu(UICOM_thumbnail_popup_menu_s* menu, const char* name,
                                        UICOM_thumbnail_popup_menu_s* submenu);

// At every level.
QDUTILSINT_EXPORT int PAL_remove_menu_item_by_command_name(UICOM_thumbnail_popup_menu_s* menu, const char* name);
QDUTILSINT_EXPORT int PAL_set_menu_item_sensitivity_by_command_name(UICOM_thumbnail_popup_menu_s* menu,
                                                                    const char* name, bool sensitive);
