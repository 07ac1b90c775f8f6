// SCRATCH: until the panel's own header is there.
#pragma once
#include <algorithm>
#include <list>
#include <string>
struct DLG_cb_data_s;
struct TNL_thumbnail_list_s { int view_type = 0, visual_style = 0; bool sensitive = true; };
struct TNL_tab_s {
    std::string url, icon, title; void* client; bool note; bool (*available)(void*); void (*contents)(void*); int width = 0;
};
std::list<TNL_tab_s>& MT_tabs();
inline TNL_thumbnail_list_s* MT_ask_thumbnail_list(DLG_cb_data_s*, int) { return nullptr; }
inline TNL_tab_s* MT_register_thumbnail_list(const std::string& url, const std::string& icon, const std::string& title, void* client, bool note, bool (*available)(void*), void (*contents)(void*)) {
    return &MT_tabs().emplace_back(TNL_tab_s{url, icon, title, client, note, available, contents});
}
inline void MT_unregister_thumbnail_list(TNL_tab_s* tab) { MT_tabs().remove_if([&](auto& t) { return &t == tab; }); }
inline void MT_activate_thumbnail_list(TNL_tab_s*) {}
inline void MT_thumbnail_set_tab_width(TNL_tab_s* tab, int width) { tab->width = width; }
inline int MT_thumbnail_ask_tab_width(TNL_tab_s* tab) { return tab->width; }
inline void MT_thumbnail_set_tab_icon(TNL_tab_s* tab, const std::string& icon) { tab->icon = icon; }
inline void MT_thumbnail_set_tab_title(TNL_tab_s* tab, const std::string& title) { tab->title = title; }
inline void MT_thumbnail_reposition_tab(TNL_tab_s*, bool) {}
inline void MT_thumbnail_set_view_type(TNL_thumbnail_list_s* list, int view) { list->view_type = view; }
inline int MT_thumbnail_ask_view_type(TNL_thumbnail_list_s* list) { return list->view_type; }
inline void MT_thumbnail_set_visual_style(TNL_thumbnail_list_s* list, int style) { list->visual_style = style; }
inline void MT_thumbnail_set_sensitivity(TNL_thumbnail_list_s* list, bool on) { list->sensitive = on; }
inline void MT_thumbnail_list_reset_content(TNL_thumbnail_list_s*, bool) {}
inline void MT_thumbnail_list_reset_window_state(TNL_thumbnail_list_s*) {}
inline void MT_delete_thumbnail_list(TNL_thumbnail_list_s* list) { delete list; }
struct MT_toolbar_control_s;
inline void MT_unregister_toolbar_control(MT_toolbar_control_s*) {}
inline int LAYUI_ask_standard_dialog_width() { return 300; }
