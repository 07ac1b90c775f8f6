/*
 * Keeps the state of the main window in file-level variables and reports it as text: the status
 * area for long tasks, printed lines for web pages. The busy indicator is a plain flag, while
 * special functions are counted so that they can nest. Toolbars are held in two maps under one
 * handle, the file in one and the flags in the other, so both must be changed together.
 */
#include "widgetry/windows/frame.h"

#include <utility>

#include "corebase/env.h"
#include "corebase/error.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/session/answer.h"

static bool working = false;
void mtClearStatusArea() { mtStatusAreaImmediate(""); }
void MT_set_working_indicator(bool on) { working = on; }
bool MT_is_working_indicator_on() { return working; }

MT_working::MT_working(const std::string& status) {
    mtStatusAreaImmediate(status);
    MT_set_working_indicator(true);
}
MT_working::~MT_working() {
    MT_set_working_indicator(false);
    mtClearStatusArea();
}

static int special_depth = 0;
void qdUIbeginSpecial() { ++special_depth; }
void qdUIendSpecial() {
    // An end without a begin leaves the depth at 0 and goes to ERROR_check. Begin, begin, end
    // leaves 1, so the outer function still counts as running.
    if (ERROR_check(special_depth > 0, "frame", "special_depth > 0")) --special_depth;
}
bool qdUIisInSpecial() { return special_depth > 0; }

static std::map<int, std::string> toolbars;
static std::map<int, MT_toolbar_state_s> toolbar_states;
int MT_show_toolbar(const std::string& file, bool visible) {
    // The counter only rises, so the first handle is 1 and a hidden toolbar's handle is not given
    // out again.
    static int last_handle = 0;
    toolbars[++last_handle] = file;
    toolbar_states[last_handle] = {visible, visible};
    return last_handle;
}
void MT_hide_toolbar(int handle) {
    toolbars.erase(handle);
    toolbar_states.erase(handle);
}
MT_toolbar_state_s MT_ask_toolbar_state(int handle) { return toolbar_states[handle]; }
void MT_set_toolbar_vis(int handle, bool visible) { toolbar_states[handle].visible = visible; }
void MT_set_toolbar_available(int handle, bool available) { toolbar_states[handle].available = available; }
const std::map<int, std::string>& MT_ask_toolbars() { return toolbars; }

static std::map<int, std::string> addresses;  // by page
static int active_page = 0;

static void print_active_page() {
    if (!addresses[active_page].empty()) UI_print("Web page: " + addresses[active_page]);
}
void MT_display_url(int page, const std::string& address) {
    addresses[page] = address;
    // An address for a page at the back is only stored. It is printed once that page is activated.
    if (page == active_page) print_active_page();
}
void MT_activate_web_browser(int page) {
    // The exchange hands back the former page, so activating page 1001 twice prints its address
    // once.
    if (std::exchange(active_page, page) != page) print_active_page();
}
int MT_ask_active_web_page() { return active_page; }
std::string MT_ask_url(int page) { return addresses[page]; }

static std::string role_file;
const std::string& LAYUI_ask_last_role_filename() { return role_file; }
void LAYUI_set_last_role_filename(const std::string& file) { role_file = file; }

MT_macro_player_s& MT_macro_player() {
    static MT_macro_player_s player;
    return player;
}

std::string MT_ask_display_text() {
    // Wayland is asked first, since a Wayland session often sets DISPLAY as well for X programs. A
    // variable that is set but empty counts as missing.
    for (const char* variable : {"WAYLAND_DISPLAY", "DISPLAY"})
        if (const char* display = ENV_translate_variable(variable); display && *display) return display;
    return "Console";
}
void MT_output_3d_input_info(const std::function<void(std::string_view)>& add_line) {
    add_line("3D input devices are not used at the console.");
}
