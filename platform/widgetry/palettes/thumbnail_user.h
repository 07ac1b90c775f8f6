// What the user sees of thumbnail lists, and does to them: for whoever carries out the steps.
#pragma once
#include <memory>

#include "pixelio/image.h"
#include "widgetry/palettes/thumbnail.h"

// A line of the list: the title of a group, or an item.
struct TNL_row_s {
    const UICOM_thumbnail_group_s* title = nullptr;
    const UICOM_thumbnail_item_s* item = nullptr;
    TNL_place_s place{};
    bool is_selected = false;
};
inline constexpr int TNL_most_rows_in_sight = 20;

int MT_count_thumbnail_rows(TNL_thumbnail_list_s* list);
TNL_row_s MT_ask_thumbnail_row(TNL_thumbnail_list_s* list, int row);
int MT_ask_top_thumbnail_row(TNL_thumbnail_list_s* list);
void MT_scroll_thumbnails(TNL_thumbnail_list_s* list, int top_row);  // as far as the list's end allows

bool MT_is_thumbnail_list_sensitive(const TNL_thumbnail_list_s* list);
bool MT_has_thumbnail_pins(const TNL_thumbnail_list_s* list);
std::string MT_ask_thumbnail_tooltip(const TNL_thumbnail_list_s* list, TNL_place_s place);
bool MT_is_thumbnail_panel(const DLG_cb_data_s* dialog);  // it shows the tab in front

QDS::Pixelio::Image MT_paint_thumbnails(TNL_thumbnail_list_s* list);  // those in sight; empty: there is no font

// Calls that function of the list's owner, which may delete the list. False: the owner has none.
bool MT_use_thumbnail(TNL_thumbnail_list_s* list, TNL_place_s place,
                      std::function<void(TNL_thumbnail_list_s*, TNL_place_s)> TNL_callbacks_s::*callback);

// Who chooses in the lists' popup menus, for as long as this lives.
using TNL_choose_t = std::function<std::string(const UICOM_thumbnail_popup_menu_s& menu)>;
class TNL_menu_reader {
public:
    explicit TNL_menu_reader(TNL_choose_t choose);
    ~TNL_menu_reader();
    TNL_menu_reader(const TNL_menu_reader&) = delete;

private:
    TNL_choose_t m_before;
};
