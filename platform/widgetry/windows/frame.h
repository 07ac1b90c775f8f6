// The application's main window, around the graphics: its signs of being busy, its toolbars and its web pages.
#pragma once
#include <functional>
#include <map>
#include <string>
#include <string_view>

void mtClearStatusArea();
void MT_set_working_indicator(bool on);
bool MT_is_working_indicator_on();

// For something that takes a while: says so in the status area, with the working indicator on.
class MT_working {
public:
    explicit MT_working(const std::string& status);
    ~MT_working();
    MT_working(const MT_working&) = delete;
};

// A special function runs in the middle of another command, which goes on afterwards. They nest.
void qdUIbeginSpecial();
void qdUIendSpecial();
bool qdUIisInSpecial();

class QDUI_special {
public:
    QDUI_special() { qdUIbeginSpecial(); }
    ~QDUI_special() { qdUIendSpecial(); }
    QDUI_special(const QDUI_special&) = delete;
};

// ---- Toolbars, by the file that defines them. The console draws none. ----
int MT_show_toolbar(const std::string& file, bool visible = true);  // its handle, never 0
void MT_hide_toolbar(int handle);
const std::map<int, std::string>& MT_ask_toolbars();  // those that are shown
struct MT_toolbar_state_s {
    bool visible = false;    // else it is only loaded
    bool available = false;  // the user may switch it on
};
MT_toolbar_state_s MT_ask_toolbar_state(int handle);
void MT_set_toolbar_vis(int handle, bool visible);
void MT_set_toolbar_available(int handle, bool available);

// ---- Web pages inside the window. The console prints the address of the one in front. ----
constexpr int MT_browser_page = 1001;
void MT_display_url(int page, const std::string& address);
void MT_activate_web_browser(int page);
int MT_ask_active_web_page();  // 0: none
std::string MT_ask_url(int page);

// ---- The user's role: the file of the one that was loaded last; empty when none was ----
const std::string& LAYUI_ask_last_role_filename();
void LAYUI_set_last_role_filename(const std::string& file);

// ---- A macro that is being played waits for the user when asked to ----
enum { MT_no_pause = 0, MT_pause_for_inspection = 5 };
struct MT_macro_player_s {
    bool plays_test = false;
    int pause = MT_no_pause;  // why it is to wait
};
MT_macro_player_s& MT_macro_player();

// ---- What the user sits at ----
std::string MT_ask_display_text();
void MT_output_3d_input_info(const std::function<void(std::string_view)>& add_line);
