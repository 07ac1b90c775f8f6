// The menu bar. The application enters its buttons; everybody else asks for them by number or name.
#pragma once
#include <functional>
#include <string>
#include <vector>

struct MB_menubar_s;
struct MB_callback_info_t {
    std::string name;  // of the button
};
struct MB_button_s {
    int id = 0;
    std::string name, label;
    std::function<void(int id, void* data, MB_callback_info_t* info)> callback{};
    void* data = nullptr;
    std::string bitmap{};
    std::string menu{};                       // where it stands: "File > Import"; empty: in none
    std::string help{};                       // one line
    std::function<std::string()> obstacle{};  // why it can't be used now, in a sentence; empty when it can
};

MB_menubar_s* MB_ask_main_menubar();
void MB_register(MB_button_s button);                                   // replaces the one with its number
void MB_register_menu(int id, const std::string& place);                // "File > Import", to be known by number
int MB_ask_button_id_by_name(const std::string& name);                  // 0: none
const char* MB_ask_popup_label(const MB_menubar_s* menubar, int id);    // in the user's language; null: none
const char* MB_ask_button_bitmap(const MB_menubar_s* menubar, int id);  // null: none
bool MB_activate_button(MB_menubar_s* menubar, int id);  // false when there is nothing to call, or not now
std::vector<MB_button_s> MB_ask_buttons(const MB_menubar_s* menubar);
std::string MB_ask_obstacle(const MB_menubar_s* menubar, int id);  // why it can't be activated now; empty when it can
// Of a button, or of a menu with all that is in it.
void MB_set_availability(MB_menubar_s* menubar, int id, bool available);
inline void MB_set_button_availability(MB_menubar_s* menubar, int id, bool available, bool /*reserved*/ = false) {
    MB_set_availability(menubar, id, available);
}
inline void MB_main_set_availability(int id, bool available) {
    MB_set_availability(MB_ask_main_menubar(), id, available);
}
inline bool MB_ask_sensitivity(const MB_menubar_s* menubar, int id) { return MB_ask_obstacle(menubar, id).empty(); }
void MB_hide_and_set_unavailable(MB_menubar_s* menubar, int id);  // MB_ask_buttons leaves it out
void MB_show_and_set_available(MB_menubar_s* menubar, int id);
int MB_main_ask_toggle_state(int id, bool* on);  // 0 when there is such a button
void MB_set_toggle_state(MB_menubar_s* menubar, int id, bool on);
inline void MB_main_set_toggle_state(int id, bool on) { MB_set_toggle_state(MB_ask_main_menubar(), id, on); }

// What the user is doing, by number: commands that go together with it ask for its state.
bool smUIinState(const MB_menubar_s* menubar, int state);
void smUIenterState(MB_menubar_s* menubar, int state);
void smUIexitState(MB_menubar_s* menubar, int state);

// A state with a name, in which these buttons are switched off. Answers its number.
int STATE_define(const std::string& name, std::vector<int> buttons);
int STATE_get_state_id(const std::string& name);  // 0: none
