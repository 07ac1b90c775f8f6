/*
 * Keeps the toolbar controls of all callers in one process-wide list, at most one per name when
 * registered here, and turns a table of application buttons into MB registrations. A std::list
 * leaves its elements in place, so a pointer handed out survives other controls coming and going.
 */
#include "widgetry/menus/toolbar_control.h"

#include <algorithm>

#include "widgetry/menus/mb.h"
#include "widgetry/session/ui_app.h"

using Control = MT_toolbar_control_s;

std::list<Control>& MT_ask_toolbar_controls() {
    static auto& controls = *new std::list<Control>;
    return controls;
}

Control* MT_register_toolbar_control(Control control) {
    auto& controls = MT_ask_toolbar_controls();
    const auto found = std::ranges::find(controls, control.name, &Control::name);
    // A known name keeps its element and gets new contents, so pointers from the earlier
    // registration now see the new control.
    Control& place = found == controls.end() ? controls.emplace_back() : *found;
    place = std::move(control);
    return &place;
}

void MT_unregister_toolbar_control(const Control* control) {
    MT_ask_toolbar_controls().remove_if([&](const Control& other) { return &other == control; });
}

void MT_send_toolbar_event(Control* control, const MT_toolbar_event_s& event) { control->callback(control, &event); }

void MB_register_app_std_buttons(int application, std::span<const MB_std_button_s> buttons) {
    for (const MB_std_button_s& button : buttons) {
        // Evaluated at each asking, long after this loop; so it holds copies, not the button.
        const auto obstacle = [application, state = button.state] {
            const bool on =
                UI_APP_ask_task_environment_id() == application && smUIinState(MB_ask_main_menubar(), state);
            return on ? "" : "It is switched off.";
        };
        MB_register({.id = button.id,
                     .name = button.name,
                     .label = button.label,
                     .callback = [run = button.callback](int, void*, MB_callback_info_t*) { run(); },
                     .obstacle = obstacle});
    }
}
