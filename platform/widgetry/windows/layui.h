// Graphics windows as the user has them: opening and closing them, and which one has the focus.
#pragma once
#include <array>
#include <functional>

#include "viewkit/dss_dvc.h"

enum LAYUI_style_e { LAYUI_docked_style = 17, LAYUI_floating_style = 24, LAYUI_spare_style = 28 };
constexpr int LAYUI_all_fields = 31;

struct MGW_info_t {   // how a window is to be made
    int fields_mask;  // which of the fields are given
    int style;
    const char *bitmap, *title;  // null: none
    int reserved[3];
    tag_t part;
    int option, mode_a, mode_b, reserved_too;  // for a window system
    int rectangle[4];                          // x, y, width and height, in pixels
};

struct LAYUI_window_s {  // the frame around a window
    std::string bitmap{};
    bool floats = false;
    bool closable = true;        // by its close button
    bool switchable = true;      // it has an item in the window switch, as those in dialogs have not
    bool may_activate = true;    // its item in the window switch isn't barred for now
    bool takes_gestures = true;  // one in a dialog only with a selection client
    std::function<void()> on_focus{};
};
LAYUI_window_s* LAYUI_ask_window(int window);  // null when there is no such window
bool LAYUI_ask_float(int window);
bool LAYUI_ask_close_button_sensitivity(int window);
bool UI_WINDOW_SWITCH_can_activate_window(int window);  // its item is the active one, or may become that
void GIT_create_client_on_device(int window);
std::string LAYUI_ask_title(int window);  // as it is now

int LAYUI_create_gfx_window(const MGW_info_t* info);          // -1 for one without an area, or for what is no part
int LAYUI_create_gfx_window(const DSS_DVC_window_s& window);  // empty, until it is given a layout
void LAYUI_close_gfx_window(int window);                      // the main one gets the focus, if this one had it

// Gives it the focus, as a click into it does. False when there is no such window.
bool LAYUI_activate_graphics_window(int window);

// Whoever manages the windows is told who loses and who gains the focus, and decides what becomes current. Without
// anyone, the window does, with its layout.
void LAYUI_set_focus_handler(std::function<void(int window, bool gained)> handler);

// The docked windows share the room of the main one, which has it all again when it is left alone.
enum { LAYUI_side_by_side = 0, LAYUI_stacked = 1 };
void LAYUI_tile_graphics_windows(int mode);

// ---- Facts about the front end ----
struct LAYUI_front_end_s {
    bool classic = true;         // it needs no spare window
    bool peek_and_pump = false;  // it takes events in the middle of a long task
};
LAYUI_front_end_s& LAYUI_front_end();
inline bool MDI_is_classic_system() { return LAYUI_front_end().classic; }
inline bool MT_is_in_peek_and_pump() { return LAYUI_front_end().peek_and_pump; }

// ---- Macros hold the user's words, also those for windows, and need nothing else about these ----
inline void MACRO_record_mgw_handler(int /*window*/, int /*reason*/, int /*mode*/) {}
inline void MACRO_record_focus_change(int /*window*/, bool /*gained*/) {}

// The icon of the application that the part was last worked on in. There is only one.
inline const char* UI_APP_ask_part_last_application_bitmap(tag_t /*part*/) { return "modeling"; }
