// What the files of this area share.
#pragma once

#include "corebase/om.h"
#include "widgetry/session/interlocks.h"

struct PVT_view_info_s;
struct PVT_view_prefs_s;

enum { held_on_top_state = 128, preview_tools_state = 447 };  // of the menu bar
inline void set_menu_bar_state(int state, bool on) {
    (on ? smUIenterState : smUIexitState)(MB_ask_main_menubar(), state);
}

// ---- Windows ----
void MGW__check_window(int window, const std::string& argument_name);
void MGW__raise(int reason, int window);
void MGW__watch_parts();

// ---- Previews ----
void PVT__trace(const std::string& text);
void PVT__note_reference_orientation(PVT_view_info_s* info);
void PVT__apply_orientation(PVT_view_info_s* info, const PVT_view_prefs_s& prefs);
void PVT__hide_at_creation(PVT_view_info_s* info, int count, const tag_t* objects);
void PVT__open_window(PVT_view_info_s* info, const PVT_view_prefs_s& prefs, bool selection_client);
void PVT__close_window(PVT_view_info_s* info);
