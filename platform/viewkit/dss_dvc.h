// Graphics windows, by their numbers. The main one is always there and shows the main layout of the displayed part;
// the others show the layout that they are given. Opening and closing one is undone only through DSS_UNDO_add_entry.
#pragma once
#include <string>
#include <vector>

#include "corebase/om.h"

constexpr int DSS_DVC_UNKNOWN_DEVICE = -1, DSS_DVC_main_window = 1;
int DSS_DVC_get_unused_window();  // the spare one, which never shows anything: 0, until another is released
void DSS_DVC_release_unused_window(int window);
constexpr double DSS_DVC_pixels_per_inch = 96;

struct DSS_DVC_window_s {
    tag_t part = NULL_TAG;  // that it is for, while it has no layout
    std::string title{};
    int width = 800, height = 600;  // in pixels
    bool in_dialog = false;
};
int DSS_DVC_open_window(const DSS_DVC_window_s& window);  // numbers are not used again
void DSS_DVC_close_window(int window);                    // the main one stays
std::vector<int> DSS_DVC_GetWindows();                    // in ascending order
std::vector<int> DSS_DVC_GetWindowsForPart(tag_t part);
bool DSS_DVC_is_window(int window);
DSS_DVC_window_s DSS_DVC_ask_window(int window);
void DSS_DVC_resize_window(int window, int width, int height);
tag_t DSS_DVC_ask_part_for_device(int window);
inline bool DSS_DVC_is_window_in_dialog(int window) { return DSS_DVC_ask_window(window).in_dialog; }
// To the session log, behind a label.
void DSS_DVC_PrintDeviceValues(int window, const char* label);
void DSS_DVC_PrintCurrentValues(const char* label);

// A layout is in one window at most, and leaves any other; that of the main window stays there. Undo takes this back.
tag_t DSS_DVC_ask_layout_for_device(int window);
void DSS_DVC_set_layout_for_device(int window, tag_t layout);
int DISPLAY_ask_device_for_layout(tag_t layout);
tag_t DISPLAY_ask_active_layout_of_view(tag_t view);  // none unless a window shows the view
int DSS_VIEW_ask_window_for_view(tag_t view);

// ---- What is current. Each falls back on the main window when its own is gone. ----
int DSS_DVC_ask_current_device();  // where the program draws
void DSS_DVC_set_current_device(int window);
int DSS_DVC_GetActiveWindow();  // where the user works
void DSS_DVC_SetActiveWindow(int window);
int DSS_DVC_GetFocusWindow();  // where the keys go
void DSS_DVC_SetFocusWindow(int window);
int DSS_DVC_ask_device_time_stamp(int window);  // the higher, the later it was made current

tag_t DISPLAY_ask_current_layout();  // the one with the work view; always one of the displayed part
void DISPLAY_set_current_layout(tag_t layout);
void DSS_LYT_change_layout(tag_t layout);  // shows it in place of the current one

// ---- Undo ----
enum { DSS_UNDO_window_created = 9, DSS_UNDO_window_closing = 10 };
struct DSS_UNDO_entry_s {
    int kind;
    tag_t layout;  // that the window shows
    int device;
};
void DSS_UNDO_add_entry(const DSS_UNDO_entry_s* entry);  // undo will close the window, or open it again
