// What the palettes themselves do to menus that others have made.
#pragma once
#include "qdutilsint/palettes/palette_menu.h"

using PAL__menu_item = std::unique_ptr<UICOM_thumbnail_popup_menu_item_s>;

int PAL__find_menu_item(const UICOM_thumbnail_popup_menu_s& menu,
                        const std::string& name);                                   // not in submenus; -1: none
PAL__menu_item PAL__copy_menu_item(const UICOM_thumbnail_popup_menu_item_s& item);  // with its submenu
// Copies of all items, from this place on. Answers the place of the last; -1: none were inserted.
int PAL__insert_menu(UICOM_thumbnail_popup_menu_s* menu, const UICOM_thumbnail_popup_menu_s& added, int index);
void PAL__clean_menu_separators(UICOM_thumbnail_popup_menu_s* menu);  // none at the ends, nor two in a row

// At every level; these answer how many items they have changed.
int PAL__prefix_menu_commands(UICOM_thumbnail_popup_menu_s* menu, const std::string& prefix);
int PAL__set_menu_label(UICOM_thumbnail_popup_menu_s* menu, const std::string& name, const std::string& label);
int PAL__set_menu_bitmap(UICOM_thumbnail_popup_menu_s* menu, const std::string& name, const std::string& bitmap);
