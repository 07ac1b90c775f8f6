// What the dialog that lists the palettes stands on.
#pragma once
#include <functional>
#include <list>
#include <string>

#include "corebase/listeners.h"
#include "qdutilsint/palettes/customize_action.h"
#include "src/palettes/window.h"

struct PAL__customize_action_s {
    std::string name, label, bitmap;  // "blank" is no picture
    int section;                      // PAL_customize_section_e
    bool (*available_cb)(const char* name);
    bool (*sensitive_cb)(const char* name);
    void (*activate_cb)(const char* name);
};
const std::list<PAL__customize_action_s>& PAL__ask_customize_actions();  // in the order of their registration
const PAL__customize_action_s* PAL__find_customize_action(const std::string& name);

// The dialog listens while it is open. The window is the one to select; null: none.
QDS::Listeners<std::function<void(PAL__window_info_s* window)>>& PAL__tabs_changed();
void PAL__refresh_customize_dialog(PAL__window_info_s* window);
