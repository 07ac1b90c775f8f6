// What stands above a palette's list: its filter, and how it is shown.
#pragma once
#include "qdutilsint/palettes/palette_menu.h"
#include "src/palettes/window.h"

void PAL__build_panel_toolbar(PAL__window_info_s* window);
TNL_filter_s PAL__make_filter(PAL_filter_cb_t filter);  // for the toolkit

// "PAL_MD_PREVIEWS", "PAL_MD_LIST" and so on, as far as the window allows these views. The caller deletes the menu.
UICOM_thumbnail_popup_menu_s* PAL__view_type_menu(const PAL__window_info_s* window);
