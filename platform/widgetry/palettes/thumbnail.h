// Thumbnail lists: entries with a name and pictures, in groups. Each stands in a tab of the palettes' panel, or in a
// dialog as an item of the kind MT_THUMBNAIL_LIST.
//
// A tab's list is made when the tab is first shown:
//     tab = MT_register_thumbnail_list({.url = "/home/bolts.pax", .title = "Bolts", .client = window,
//                                       .create_contents = fill});
//     void fill(void* window) {
//         list = MT_create_thumbnail_list(tab, {.activate = apply, .popup_menu = show_menu});
//         const int group = MT_insert_group(list, {"my_group"});
//         MT_insert_item(list, {.type = "Part", .label = "M8 bolt", .client = entry}, group);
//     }
// Nothing is drawn before the user's step is over, and then only what is in sight: drawing needs no suspending, and a
// long list costs nothing while it stays as it is.
#pragma once
#include <array>
#include <functional>
#include <list>
#include <optional>
#include <string>
#include <vector>

#include "widgetry/palettes/thumbnail_menu.h"

struct DLG_cb_data_s;
struct TNL_tab_s;
struct TNL_thumbnail_list_s;

inline constexpr int MT_THUMBNAIL_LIST = 71;  // a kind of dialog item: {MT_THUMBNAIL_LIST, "Palette"}

// ---- What a list holds ----
enum UICOM_thumbnail_viewtype_t {
    UICOM_previews,
    UICOM_list,
    UICOM_icons,
    UICOM_tiles,
    UICOM_compact_previews,
    UICOM_note  // the text of the only item
};
enum UICOM_thumbnail_image_e : unsigned { UICOM_transparent = 1, UICOM_stretch = 2, UICOM_shrink = 4 };
struct UICOM_thumbnail_image_s {
    std::string location;  // a file, or what the list's load_preview reads; empty: none
    unsigned flags = 0;    // UICOM_thumbnail_image_e
};
enum UICOM_pin_state_e { UICOM_no_pin, UICOM_unpinned, UICOM_pinned };

struct UICOM_thumbnail_item_s {
    std::string type, label;  // "Part", "M8 bolt"
    std::string description{};
    bool describes = false;  // the description also stands beside the label, not only in the tooltip
    void* client = nullptr;
    std::array<UICOM_thumbnail_image_s, 5> images{};  // by view type
    int pin_state = UICOM_no_pin;
};
struct UICOM_thumbnail_group_s {
    std::string name;
    std::string closed_icon{}, open_icon{};
    bool has_title = false;  // else its items stand there without one
};
inline UICOM_thumbnail_group_s* MT_allocate_group(const std::string& name) { return new UICOM_thumbnail_group_s{name}; }

// Where an item was inserted. That holds whatever a filter makes of the list.
struct TNL_place_s {
    int group = -1, item = -1;  // both -1: the empty space below the items
    bool operator==(const TNL_place_s&) const = default;
};

// Shows the items in other groups, and hides some.
enum UICOM_thumbnail_filter_action_t { UICOM_filter_start, UICOM_filter_classify };  // of filters that are one function
struct TNL_filter_s {
    std::function<std::optional<std::vector<UICOM_thumbnail_group_s>>(TNL_thumbnail_list_s* list)> start;  // none: stay
    std::function<std::optional<int>(TNL_thumbnail_list_s* list, const UICOM_thumbnail_item_s& item)> classify;
};

// What the list asks and tells its owner. Each may be missing. It may change, reload or delete the list.
struct TNL_callbacks_s {
    std::function<void(TNL_thumbnail_list_s* list, TNL_place_s place)> activate{};    // a double click
    std::function<void(TNL_thumbnail_list_s* list, TNL_place_s place)> toggle_pin{};  // the item isn't changed yet
    // Shows one by MT_thumbnail_show_item_popup_menu, and carries out what that answers.
    std::function<void(TNL_thumbnail_list_s* list, TNL_place_s place)> popup_menu{};
    std::function<void(TNL_thumbnail_list_s* list, TNL_place_s place)> start_drag{};
    // The content of a picture file, for a location that is none itself. All that come into sight are announced first.
    std::function<std::optional<std::string>(TNL_thumbnail_list_s* list, const std::string& location)> load_preview{};
    std::function<void(TNL_thumbnail_list_s* list, const std::string& location)> announce_file{};
    std::function<std::string(TNL_thumbnail_list_s* list, TNL_place_s place)> ask_icon{};  // a bitmap's name
    TNL_filter_s filter{};  // in force whenever no other one is
};

// ---- Lists ----
TNL_thumbnail_list_s* MT_create_thumbnail_list(TNL_tab_s* tab, TNL_callbacks_s callbacks);
TNL_thumbnail_list_s* MT_ask_thumbnail_list(DLG_cb_data_s* dialog, int item);  // null: the item is no such list
void MT_set_thumbnail_list_callbacks(TNL_thumbnail_list_s* list, TNL_callbacks_s callbacks);
void MT_delete_thumbnail_list(TNL_thumbnail_list_s* list);         // of a tab; a dialog deletes its own
void MT_thumbnail_list_reset_content(TNL_thumbnail_list_s* list);  // without groups and items, and without a filter

int MT_insert_group(TNL_thumbnail_list_s* list, UICOM_thumbnail_group_s group);  // at the end; its index
void MT_insert_item(TNL_thumbnail_list_s* list, UICOM_thumbnail_item_s item, int group, int index = -1);  // -1: the end
void MT_update_item(TNL_thumbnail_list_s* list, UICOM_thumbnail_item_s item, TNL_place_s place);
int MT_thumbnail_ask_group_count(const TNL_thumbnail_list_s* list);
int MT_thumbnail_ask_item_count(const TNL_thumbnail_list_s* list, int group);
const UICOM_thumbnail_item_s* MT_ask_item_by_index(const TNL_thumbnail_list_s* list, TNL_place_s place);  // or null

void MT_thumbnail_apply_filter(TNL_thumbnail_list_s* list, const TNL_filter_s& filter);  // once, on what is there now
void MT_thumbnail_list_reset(TNL_thumbnail_list_s* list, bool has_pins);                 // without that filter again
void MT_thumbnail_select_item(TNL_thumbnail_list_s* list, TNL_place_s place);  // alone, and brings it into sight
void MT_thumbnail_list_reset_window_state(TNL_thumbnail_list_s* list);         // scrolled to the top

void MT_thumbnail_set_view_type(TNL_thumbnail_list_s* list, int type);  // UICOM_thumbnail_viewtype_t
int MT_thumbnail_ask_view_type(const TNL_thumbnail_list_s* list);
void MT_thumbnail_set_visual_style(TNL_thumbnail_list_s* list, int style);
void MT_thumbnail_set_sensitivity(TNL_thumbnail_list_s* list, bool on);  // to the user's clicks
void MT_thumbnail_enable_pin_support(TNL_thumbnail_list_s* list, bool on);
void MT_thumbnail_show_description_in_tooltip(TNL_thumbnail_list_s* list, bool on);

// The command that the user chooses; empty: none.
std::string MT_thumbnail_show_item_popup_menu(TNL_thumbnail_list_s* list, const UICOM_thumbnail_popup_menu_s& menu);

// ---- Tabs ----
struct TNL_tab_s {
    std::string url, icon{}, title{};
    void* client = nullptr;                           // handed to the functions
    bool is_note = false;                             // it shows a text
    bool (*is_available)(void* client) = nullptr;     // in the present application; null: always
    void (*create_contents)(void* client) = nullptr;  // called when it is shown for the first time
    int width = 0;                                    // in pixels
    TNL_thumbnail_list_s* list = nullptr;             // from then on
};
TNL_tab_s* MT_register_thumbnail_list(TNL_tab_s tab);
void MT_unregister_thumbnail_list(const TNL_tab_s* tab);  // and deletes its list, if it still has one
const std::list<TNL_tab_s>& MT_ask_thumbnail_tabs();      // from the top down

void MT_activate_thumbnail_list(const TNL_tab_s* tab);            // opens the panel with it; null closes the panel
const TNL_tab_s* MT_ask_active_thumbnail_tab();                   // null: the panel is closed
void MT_thumbnail_reposition_tab(const TNL_tab_s* tab, bool up);  // past the next one

inline int LAYUI_ask_standard_dialog_width() { return 300; }  // of a new tab
inline void MT_thumbnail_set_tab_width(TNL_tab_s* tab, int width) { tab->width = width; }
inline int MT_thumbnail_ask_tab_width(const TNL_tab_s* tab) { return tab->width; }
inline void MT_thumbnail_set_tab_icon(TNL_tab_s* tab, const std::string& icon) { tab->icon = icon; }
inline void MT_thumbnail_set_tab_title(TNL_tab_s* tab, const std::string& title) { tab->title = title; }

// ---- The toolbar above the list of a tab ----
// Its controls are those of toolbar_control.h that name it, in their order. MT_set_toolbar_vis shows it, and
// MT_hide_toolbar deletes it. When they come into sight, the panel has them fill in their rows, which leaves the chosen
// one as it was; after each step it asks what their lists offer, and whether they can be used.
int MT_create_panel_toolbar(TNL_thumbnail_list_s* list);  // hidden so far; 0: lists in dialogs have none
