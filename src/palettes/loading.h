// Where a window's palette comes from.
#pragma once
#include <functional>
#include <string>

#include "src/palettes/window.h"

std::string PAL__make_full_address(const std::string& url);       // the next session must find it too
PAL__window_info_s* PAL__open_address(const std::string& url);    // a file, or a page of a module
PAL__window_info_s* PAL__open_empty_tab(const std::string& url);  // as above, but not read until it is refreshed
PAL__window_info_s* PAL__open_external_palette(
    const std::string& url);  // without a window; every second call discards it
// Says something in place of a palette. The link may be null.
PAL__window_info_s* PAL__create_note_window(const char* note, const char* link, const PAL_window_data_s* data);

bool PAL__is_window_available(PAL__window_info_s* window);  // in the present application; may load the palette
bool PAL__may_reload(const PAL__window_info_s& window);     // now
bool PAL__refresh_window(PAL__window_info_s* window);       // a module has to make it anew; tells the user of trouble
// With what another session has written since, so that a change doesn't undo that. True: the window's nodes are new.
// Raises PAL_unreadable for what can't be read, which a change would replace.
bool PAL__catch_up(PAL__window_info_s* window);
void PAL__update_window_type(PAL__window_info_s* window);  // the file may have been protected or deleted since
void PAL__write_back(PAL__window_info_s* window);          // into its file, whatever the window permits
// The one way to change a palette's document: lets the function change it as other sessions have left it, and writes it
// back where that answers true. After an error, which it raises, all is as it was before. No dialog may be open
// meanwhile.
void PAL__change_palette(PAL__window_info_s* window, const std::function<bool()>& change);
bool PAL__close_window(PAL__window_info_s* window);  // false: it has to stay

std::string PAL__window_base_folder(const PAL__window_info_s* window);  // relative names start there; empty: none
const std::string& PAL__ask_run_folder();  // of this session's cached files; empty: it couldn't be made
void PAL__delete_run_folder();
