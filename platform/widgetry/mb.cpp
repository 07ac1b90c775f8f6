#include "widgetry/mb.h"

#include <algorithm>
#include <map>
#include <set>

#include "corebase/l10n.h"

struct MB_menubar_s {
    std::map<int, MB_button_s> buttons;
    std::set<int> unavailable, states;
    const MB_button_s* find(int id) const {
        const auto found = buttons.find(id);
        return found == buttons.end() ? nullptr : &found->second;
    }
};

MB_menubar_s* MB_ask_main_menubar() {
    static auto& menubar = *new MB_menubar_s;
    return &menubar;
}

void MB_register(MB_button_s button) { MB_ask_main_menubar()->buttons[button.id] = std::move(button); }

int MB_ask_button_id_by_name(const std::string& name) {
    const auto& buttons = MB_ask_main_menubar()->buttons;
    const auto found = std::ranges::find_if(buttons, [&](const auto& entry) { return entry.second.name == name; });
    return found == buttons.end() ? 0 : found->first;
}
const char* MB_ask_popup_label(const MB_menubar_s* menubar, int id) {
    const MB_button_s* button = menubar->find(id);
    return button ? nat110(button->label.c_str()) : nullptr;
}
const char* MB_ask_button_bitmap(const MB_menubar_s* menubar, int id) {
    const MB_button_s* button = menubar->find(id);
    return button && !button->bitmap.empty() ? button->bitmap.c_str() : nullptr;
}

std::vector<MB_button_s> MB_ask_buttons(const MB_menubar_s* menubar) {
    std::vector<MB_button_s> buttons;
    for (const auto& [id, button] : menubar->buttons) buttons.push_back(button);
    return buttons;
}

std::string MB_ask_obstacle(const MB_menubar_s* menubar, int id) {
    const MB_button_s* button = menubar->find(id);
    if (!button || !button->callback || menubar->unavailable.contains(id)) return "It is switched off.";
    return button->obstacle ? button->obstacle() : "";
}

bool MB_activate_button(MB_menubar_s* menubar, int id) {
    if (!MB_ask_obstacle(menubar, id).empty()) return false;
    const MB_button_s button = *menubar->find(id);  // its command may enter other buttons
    MB_callback_info_t info{button.name};
    button.callback(id, button.data, &info);
    return true;
}

void MB_main_set_availability(int id, bool available) {
    auto& unavailable = MB_ask_main_menubar()->unavailable;
    if (available)
        unavailable.erase(id);
    else
        unavailable.insert(id);
}

bool smUIinState(const MB_menubar_s* menubar, int state) { return menubar->states.contains(state); }
void smUIenterState(MB_menubar_s* menubar, int state) { menubar->states.insert(state); }
void smUIexitState(MB_menubar_s* menubar, int state) { menubar->states.erase(state); }
