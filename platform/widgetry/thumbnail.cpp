/*
 * Keeps the panel's tabs in one list, whose order is that of the panel, and a pointer to the
 * active one. A tab is known by its address, which registering returns and the other functions
 * take back. The functions for thumbnail lists merely store settings.
 */
#include "widgetry/thumbnail.h"

#include <algorithm>
#include <iterator>

// ---- Lists ----
struct TNL_thumbnail_list_s {
    int view_type = UICOM_previews, visual_style = 0;
    bool sensitive = true;
};
TNL_thumbnail_list_s* MT_ask_thumbnail_list(DLG_cb_data_s*, int) { return nullptr; }  // no kind of item is one so far
void MT_delete_thumbnail_list(TNL_thumbnail_list_s* list) { delete list; }
void MT_thumbnail_list_reset_content(TNL_thumbnail_list_s*) {}       // there is nothing in it yet
void MT_thumbnail_list_reset_window_state(TNL_thumbnail_list_s*) {}  // nor is it scrolled
void MT_thumbnail_set_view_type(TNL_thumbnail_list_s* list, int type) { list->view_type = type; }
int MT_thumbnail_ask_view_type(const TNL_thumbnail_list_s* list) { return list->view_type; }
void MT_thumbnail_set_visual_style(TNL_thumbnail_list_s* list, int style) { list->visual_style = style; }
void MT_thumbnail_set_sensitivity(TNL_thumbnail_list_s* list, bool on) { list->sensitive = on; }

// ---- Tabs ----
static auto& tabs() {
    // Never destroyed, so it can still be used while other static objects are torn down.
    static auto& tabs = *new std::list<TNL_tab_s>;
    return tabs;
}
static const TNL_tab_s* active = nullptr;

static auto find(const TNL_tab_s* tab) {
    return std::ranges::find_if(tabs(), [&](const TNL_tab_s& other) { return &other == tab; });
}

TNL_tab_s* MT_register_thumbnail_list(TNL_tab_s tab) { return &tabs().emplace_back(std::move(tab)); }
void MT_unregister_thumbnail_list(const TNL_tab_s* tab) {
    // Otherwise the active pointer would outlive its tab. The tab must be registered, since the
    // end of the list cannot be erased.
    if (active == tab) active = nullptr;
    tabs().erase(find(tab));
}
void MT_thumbnail_set_tab_title(TNL_tab_s* tab, const std::string& title) { tab->title = title; }
const std::list<TNL_tab_s>& MT_ask_thumbnail_tabs() { return tabs(); }

void MT_activate_thumbnail_list(const TNL_tab_s* tab) { active = tab; }
const TNL_tab_s* MT_ask_active_thumbnail_tab() { return active; }

void MT_thumbnail_reposition_tab(const TNL_tab_s* tab, bool up) {
    const auto place = find(tab);
    // Splicing relinks the node without moving the tab in memory, so its address stays good. In A,
    // B, C, moving C up gives A, C, B; the topmost tab stays put.
    if (up && place != tabs().begin()) tabs().splice(std::prev(place), tabs(), place);
    // Moving down lifts the next tab over this one: in A, B, C, moving A down puts B before it.
    // The last tab stays put.
    if (!up && std::next(place) != tabs().end()) tabs().splice(place, tabs(), std::next(place));
}
