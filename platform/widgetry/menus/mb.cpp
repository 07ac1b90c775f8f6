/*
 * Keeps the menu bar of the process: its buttons and menus by number, and sets of numbers that say
 * what is hidden, switched off or checked. Registration fills the maps, and whether a button is
 * there or usable is worked out from the sets each time somebody asks. An activation asks for the
 * obstacle first and calls the command only when there is none. What a role leaves out is missing
 * from the list of buttons alone and can still be activated by number.
 */
#include "widgetry/menus/mb.h"

#include <algorithm>
#include <map>
#include <set>

#include "corebase/l10n.h"
#include "widgetry/menus/mb_commands.h"
#include "widgetry/menus/mb_state.h"
#include "widgetry/session/evt.h"

// Buttons and menus share their numbers in unavailable and explanations, so a menu with a button's
// number would be switched off along with it.
struct MB_menubar_s {
    std::map<int, MB_button_s> buttons;
    std::map<int, std::string> menus;  // their places
    // Numbers go in without a check that they are registered: a button can be switched off before
    // it is entered, and stays so when it is replaced.
    std::set<int> unavailable, hidden, checked, states;
    std::map<int, std::vector<int>> needed_states;  // one of them, by button
    std::set<std::string> left_out;                 // by their places
    std::map<std::string, int> named_states;
    std::map<int, std::vector<int>> switched_off;  // buttons, by state
    std::map<int, std::string> explanations;       // while they are switched off: by button or menu

    // The button itself or a menu that it is in; 0: nobody has switched it off.
    int find_switch(const MB_button_s& button) const {
        if (unavailable.contains(button.id)) return button.id;
        const auto takes_along = [&](const auto& menu) {
            // The separator at both ends makes whole names match: "File > Import > " starts with
            // "File > ", so a button in that menu goes along with "File", while one in "File
            // Tools" does not.
            return unavailable.contains(menu.first) && (button.menu + " > ").starts_with(menu.second + " > ");
        };
        const auto found = std::ranges::find_if(menus, takes_along);
        return found == menus.end() ? 0 : found->first;
    }
    // Either the button or a menu around it was switched off by number, or a state in force now
    // lists the button.
    bool is_switched_off(const MB_button_s& button) const {
        const auto forbids = [&](const auto& entry) {
            return states.contains(entry.first) && std::ranges::count(entry.second, button.id);
        };
        return find_switch(button) || std::ranges::any_of(switched_off, forbids);
    }
    bool is_there(int id) const {
        // No entry means no condition. With one, a single state in force is enough: {3, 5} is met
        // while only 5 is entered.
        const auto needed = needed_states.find(id);
        return !hidden.contains(id) &&
               (needed == needed_states.end() ||
                std::ranges::any_of(needed->second, [&](int state) { return states.contains(state); }));
    }
    const MB_button_s* find(int id) const {
        const auto found = buttons.find(id);
        return found == buttons.end() ? nullptr : &found->second;
    }
};

MB_menubar_s* MB_ask_main_menubar() {
    // It is never freed, so it is still there while static objects are destroyed at exit.
    static auto& menubar = *new MB_menubar_s;
    return &menubar;
}

void MB_register(MB_button_s button) { MB_ask_main_menubar()->buttons[button.id] = std::move(button); }
void MB_register_menu(int id, const std::string& place) { MB_ask_main_menubar()->menus[id] = place; }

void MB_explain(int id, const std::string& explanation) { MB_ask_main_menubar()->explanations[id] = explanation; }

void MB_set_button_states(int id, std::vector<int> states) {
    auto& needed_states = MB_ask_main_menubar()->needed_states;
    // An empty list has to remove the entry, since any_of over no states is false and the button
    // would never be there.
    if (states.empty())
        needed_states.erase(id);
    else
        needed_states[id] = std::move(states);
}

int MB_ask_button_id_by_name(const std::string& name) {
    const auto& buttons = MB_ask_main_menubar()->buttons;
    // Names may occur twice; the map is walked by rising number, so the lowest one wins.
    const auto found = std::ranges::find_if(buttons, [&](const auto& entry) { return entry.second.name == name; });
    return found == buttons.end() ? 0 : found->first;
}
const char* MB_ask_popup_label(const MB_menubar_s* menubar, int id) {
    const MB_button_s* button = menubar->find(id);
    return button ? nat110(button->label.c_str()) : nullptr;
}
const char* MB_ask_button_bitmap(const MB_menubar_s* menubar, int id) {
    const MB_button_s* button = menubar->find(id);
    // The pointer leads into the button's own string, so don't keep it across a new registration
    // of that number.
    return button && !button->bitmap.empty() ? button->bitmap.c_str() : nullptr;
}

static std::string place_of(const MB_button_s& button) {
    // "Open" in the menu "File" gives "File > Open". Left-out commands are compared by this text,
    // so a button entered again under another label no longer matches them.
    return (button.menu.empty() ? "" : button.menu + " > ") + button.label;
}
std::vector<MB_button_s> MB_ask_buttons(const MB_menubar_s* menubar) {
    // Switched-off buttons stay in the list, which holds copies in the order of their numbers.
    std::vector<MB_button_s> buttons;
    for (const auto& [id, button] : menubar->buttons)
        if (menubar->is_there(id) && !menubar->left_out.contains(place_of(button))) buttons.push_back(button);
    return buttons;
}

std::vector<std::string> MB_ask_commands() {
    // The set sorts the places and gives two buttons at the same place one entry.
    std::set<std::string> places;
    for (const auto& [id, button] : MB_ask_main_menubar()->buttons)
        if (button.callback && MB_ask_main_menubar()->is_there(id)) places.insert(place_of(button));
    return {places.begin(), places.end()};
}
const std::set<std::string>& MB_ask_left_out_commands() { return MB_ask_main_menubar()->left_out; }
void MB_leave_out_commands(std::set<std::string> commands) { MB_ask_main_menubar()->left_out = std::move(commands); }

std::string MB_ask_obstacle(const MB_menubar_s* menubar, int id) {
    const MB_button_s* button = menubar->find(id);
    if (!button || !button->callback || !menubar->is_there(id) || menubar->is_switched_off(*button)) {
        // The sentence is that of the switch found, so a button taken along by its menu gets the
        // menu's. One that is merely out of its states or has no callback is looked up under 0,
        // which leads to the general sentence unless 0 was given one.
        const auto explanation = menubar->explanations.find(button ? menubar->find_switch(*button) : 0);
        return explanation == menubar->explanations.end() ? "It is switched off." : explanation->second;
    }
    try {
        return button->obstacle ? button->obstacle() : "";
    } catch (...) { return EVT_explain_exception(); }  // the other commands can still be listed and used
}

// Looks at switches and states in force only: a button outside its needed states, or with an
// obstacle of its own, still counts as available.
bool MB_is_button_available(const MB_menubar_s* menubar, int id) {
    const MB_button_s* button = menubar->find(id);
    return button && !menubar->is_switched_off(*button);
}
// Both answers are written even for an unknown number. Asking for sensitivity may run the button's
// obstacle function.
bool MB_is_button_currently_defined(const MB_menubar_s* menubar, int id, bool* sensitive, bool* visible) {
    *sensitive = MB_ask_sensitivity(menubar, id);
    *visible = menubar->find(id) && menubar->is_there(id);
    return menubar->find(id);
}

bool MB_activate_button(MB_menubar_s* menubar, int id) {
    // This also keeps unknown numbers and empty callbacks from the lines below, as long as no
    // explanation is an empty string.
    if (!MB_ask_obstacle(menubar, id).empty()) return false;
    const MB_button_s button = *menubar->find(id);  // its command may enter other buttons
    MB_callback_info_t info{button.name};
    button.callback(id, button.data, &info);
    return true;
}

static void set_member(std::set<int>* set, int id, bool on) {
    if (on)
        set->insert(id);
    else
        set->erase(id);
}
void MB_set_availability(MB_menubar_s* menubar, int id, bool available) {
    set_member(&menubar->unavailable, id, !available);
}

void MB_hide_and_set_unavailable(MB_menubar_s* menubar, int id) {
    menubar->hidden.insert(id);
    menubar->unavailable.insert(id);
}
void MB_show_and_set_available(MB_menubar_s* menubar, int id) {
    menubar->hidden.erase(id);
    // Switches aren't counted: this also lifts one that came from MB_set_availability.
    menubar->unavailable.erase(id);
}

int MB_main_ask_toggle_state(int id, bool* on) {
    *on = MB_ask_main_menubar()->checked.contains(id);
    return !MB_ask_main_menubar()->find(id);
}
void MB_set_toggle_state(MB_menubar_s* menubar, int id, bool on) { set_member(&menubar->checked, id, on); }

int STATE_define(const std::string& name, std::vector<int> buttons) {
    constexpr int first_named = 10000;
    MB_menubar_s& menubar = *MB_ask_main_menubar();
    // The first name gets 10000, the second 10001. A known name keeps its number and only has its
    // buttons replaced. States without a name share the set of those in force, so their numbers
    // must keep clear of these.
    const int next = first_named + static_cast<int>(menubar.named_states.size());
    const int state = menubar.named_states.try_emplace(name, next).first->second;
    menubar.switched_off[state] = std::move(buttons);
    return state;
}
int STATE_get_state_id(const std::string& name) {
    const auto& states = MB_ask_main_menubar()->named_states;
    return states.contains(name) ? states.at(name) : 0;
}

bool smUIinState(const MB_menubar_s* menubar, int state) { return menubar->states.contains(state); }
void smUIenterState(MB_menubar_s* menubar, int state) { menubar->states.insert(state); }
void smUIexitState(MB_menubar_s* menubar, int state) { menubar->states.erase(state); }
