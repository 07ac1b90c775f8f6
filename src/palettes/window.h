// What is known of each palette window, and all of them in the order of their tabs.
#pragma once
#include <deque>
#include <memory>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "qdutilsint/palettes/palette_window.h"
#include "toolshelf/ll.h"

struct MT_toolbar_control_s;

// The filter texts that the user has entered, the latest first.
struct PAL__custom_filter_s {
    std::string current;  // empty: all entries are shown
    std::deque<std::string> recent;
};

// In the data management, the pictures of all parts are fetched together.
struct PAL__part_cache_s {
    std::set<std::string> pending;                       // parts that were announced since the last were fetched
    std::unordered_map<std::string, std::string> files;  // those that were fetched, by part; empty: it has no file
};

struct PAL__window_info_s : PAL_window_options_s {
    explicit PAL__window_info_s(const std::string& address);
    ~PAL__window_info_s();  // takes it from the screen, and deletes its cached file
    PAL__window_info_s(const PAL__window_info_s&) = delete;

    // ---- The palette ----
    const std::string url;                // its address
    std::string cached_filename;          // our copy of the document on disk; empty: none yet
    std::unique_ptr<XERCES_DOM_ctx> ctx;  // the document; null for notes, and as long as a dynamic one isn't made
    std::size_t stored = 0;               // a hash of its file as we last read or wrote it
    std::string applications;             // that it is offered in: "QD_APP_MODELING,QD_APP_STUDIO,"; empty: in all
    bool is_external = false;             // it was only read for a drop: no tab, nor is it remembered
    bool is_local_file = false;           // whether it can be written is asked before each menu
    bool in_edit = false;                 // the owner is asked about an entry in it: it can't be read anew now

    // ---- On the screen ----
    bool is_dialog = false;                          // the list is a dialog's, and there is no tab
    TNL_tab_s* tab_data = nullptr;                   // null: it has none
    TNL_thumbnail_list_s* thumbnail_list = nullptr;  // null until the tab is first shown
    bool tab_visible = true;                         // false while a dynamic palette waits to be made
    std::string tooltip, icon;                       // the tab's title, and the name or the file of its bitmap
    int tab_width;                                   // in pixels
    int view_type = PAL_previews;                    // PAL_view_t
    int visual_style = PAL_plain_style;
    int panel_toolbar = 0, second_toolbar = 0;  // above the list; 0: none
    MT_toolbar_control_s *view_type_menu = nullptr, *filter_combobox = nullptr, *reset_button = nullptr;  // on it
    PAL__custom_filter_s custom_filter;
    PAL__part_cache_s part_cache;

    // ---- A note in place of a palette ----
    bool is_note = false;
    std::string fake_window_note, note_url;  // what it says, and the page that it leads to; empty: none
};

// ---- All windows ----
const std::vector<std::unique_ptr<PAL__window_info_s>>& PAL__ask_windows();
PAL__window_info_s* PAL__add_window(std::unique_ptr<PAL__window_info_s> window);
std::unique_ptr<PAL__window_info_s> PAL__remove_window(PAL__window_info_s* window);  // null: it isn't among them

std::vector<PAL__window_info_s*> PAL__ask_tab_windows();           // without notes and what is external or in dialogs
void PAL__list_tab_windows(LL_ptr_s* palette_data);                // adds those
void PAL__move_window(PAL__window_info_s* window, bool up);        // past the next one with a tab
void PAL__reposition_window(PAL__window_info_s* window, bool up);  // with its tab

// ---- Finding one: the first that fits, or null ----
PAL__window_info_s* PAL__find_window_by_url(const std::string& url, bool is_dialog);
PAL__window_info_s* PAL__find_window_by_thumbnail_list(const TNL_thumbnail_list_s* list);
PAL__window_info_s* PAL__find_window_by_combobox(const MT_toolbar_control_s* combobox);
PAL__window_info_s* PAL__find_window_by_option_menu(const MT_toolbar_control_s* menu);
PAL__window_info_s* PAL__find_window_by_cached_file(const std::string& name);  // in any letter case, with "\" or "/"
PAL__window_info_s* PAL__find_window_by_entry_url(const std::string& text);    // "file:///C:\pal\bolts.pax#id0"
std::string PAL__ask_address_in_url(const std::string& url);  // a file's name, or a web address; empty: it has neither
PAL__window_info_s* PAL__find_history_window(const std::string& url, bool is_dialog);  // of the same folder
bool PAL__is_palette_open(const std::string& url);

// ---- One window ----
void PAL__correct_view_type(PAL__window_info_s* window);  // to one that is allowed
unsigned PAL__ask_window_type(const PAL__window_info_s* window);
bool PAL__has_pin_support(const PAL__window_info_s* window);
void PAL__set_custom_filter(PAL__window_info_s* window, const std::string& text);

struct PAL__presentation_s {
    std::string name, icon, application, url;
};
PAL__presentation_s PAL__ask_window_presentation(const PAL__window_info_s* window);
