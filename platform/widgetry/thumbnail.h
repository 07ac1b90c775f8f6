// The tabs of the palettes' panel, and the thumbnail lists that they and dialogs show.
#pragma once
#include <list>
#include <string>
#include <vector>

struct DLG_cb_data_s;

// ---- Lists ----
struct UICOM_thumbnail_group_s {
    std::string name;
};
struct TNL_thumbnail_list_s {
    std::vector<UICOM_thumbnail_group_s> groups;
    int view_type = 0, visual_style = 0;
    bool sensitive = true;  // to the user's clicks
};
TNL_thumbnail_list_s* MT_ask_thumbnail_list(DLG_cb_data_s* dialog, int item);  // null: the item is no such list
void MT_delete_thumbnail_list(TNL_thumbnail_list_s* list);
void MT_thumbnail_list_reset_content(TNL_thumbnail_list_s* list);

inline void MT_thumbnail_set_view_type(TNL_thumbnail_list_s* list, int type) { list->view_type = type; }
inline int MT_thumbnail_ask_view_type(const TNL_thumbnail_list_s* list) { return list->view_type; }
inline void MT_thumbnail_set_visual_style(TNL_thumbnail_list_s* list, int style) { list->visual_style = style; }
inline void MT_thumbnail_set_sensitivity(TNL_thumbnail_list_s* list, bool on) { list->sensitive = on; }

// ---- Tabs ----
struct TNL_tab_s {
    std::string url, icon, title;
    void* client;                           // handed to the functions
    bool is_note;                           // it shows a text
    bool (*is_available)(void* client);     // in the present application
    void (*create_contents)(void* client);  // called when it is shown for the first time
    int width = 0;                          // in pixels
};
TNL_tab_s* MT_register_thumbnail_list(TNL_tab_s tab);
void MT_unregister_thumbnail_list(const TNL_tab_s* tab);
const std::list<TNL_tab_s>& MT_ask_thumbnail_tabs();  // from the top down

void MT_activate_thumbnail_list(const TNL_tab_s* tab);
const TNL_tab_s* MT_ask_active_thumbnail_tab();                   // null: none
void MT_thumbnail_reposition_tab(const TNL_tab_s* tab, bool up);  // past the next one

inline int LAYUI_ask_standard_dialog_width() { return 300; }  // of a new tab
inline void MT_thumbnail_set_tab_width(TNL_tab_s* tab, int width) { tab->width = width; }
inline int MT_thumbnail_ask_tab_width(const TNL_tab_s* tab) { return tab->width; }
inline void MT_thumbnail_set_tab_icon(TNL_tab_s* tab, const std::string& icon) { tab->icon = icon; }
inline void MT_thumbnail_set_tab_title(TNL_tab_s* tab, const std::string& title) { tab->title = title; }
