// What libraries put on the toolbars: option menus, combo boxes, and the buttons of an application.
#pragma once
#include <functional>
#include <list>
#include <span>
#include <string>
#include <vector>

enum MT_toolbar_event_e {
    MT_TOOLBAR_CHANGED = 1,  // a row was chosen, or a text entered
    MT_TOOLBAR_ASK_SENSITIVITY = 2,
    MT_TOOLBAR_SHOW = 3,   // it comes into sight: fill in what it shows
    MT_TOOLBAR_OPENS = 4,  // its list does: fill in the rows or offers
    MT_TOOLBAR_LEFT = 5    // with a text that was not entered
};
struct MT_toolbar_event_s {
    MT_toolbar_event_e event;
    int value = 0;  // the row
    std::string text{};
};

struct MT_toolbar_control_s {
    struct Row {
        std::string label, name{}, message{};
        std::string bitmap{};
        bool visible = true;
    };
    std::string name, label, tooltip{};
    void (*callback)(MT_toolbar_control_s* control, const MT_toolbar_event_s* event) = nullptr;
    std::vector<Row> rows{};  // of an option menu, with the one that it shows
    int chosen = 0;
    std::string text{};                 // of a combo box, which has no rows
    std::vector<std::string> offers{};  // for that text
    bool sensitive = true;
    bool is_button = false;  // it has no value: pressing it is MT_TOOLBAR_CHANGED
    std::string bitmap{};
    int toolbar = 0;  // the panel's that it stands on, see thumbnail.h; 0: one of the window's
    void* client = nullptr;
};

// Takes the place of one with that name. The answer is good until it is unregistered.
MT_toolbar_control_s* MT_register_toolbar_control(MT_toolbar_control_s control);
void MT_unregister_toolbar_control(const MT_toolbar_control_s* control);
std::list<MT_toolbar_control_s>& MT_ask_toolbar_controls();
void MT_send_toolbar_event(MT_toolbar_control_s* control, const MT_toolbar_event_s& event);

struct MB_std_button_s {
    int id;
    const char *name, *label;
    int state;  // of the menu bar, without which it is switched off
    void (*callback)();
};
void MB_register_app_std_buttons(int application, std::span<const MB_std_button_s> buttons);
