/*
 * Keeps the toolbar controls and lets the user list and set them with the verb "toolbar". Before
 * controls are listed, set or offered, their callbacks are asked to bring them up to date. A new
 * value is first stored in the control and then told to its callback.
 */
#include "widgetry/toolbar_control.h"

#include <algorithm>

#include "widgetry/mb.h"
#include "widgetry/ui_app.h"
#include "widgetry/user_names.h"

using Control = MT_toolbar_control_s;

std::deque<Control>& MT_ask_toolbar_controls() {
    // A deque that grows at its end leaves its elements where they are, so the pointers that
    // registering returns stay good.
    static auto& controls = *new std::deque<Control>;
    return controls;
}

Control* MT_register_toolbar_control(Control control) {
    auto& controls = MT_ask_toolbar_controls();
    const auto found = std::ranges::find(controls, control.name, &Control::name);
    // A name that is registered again overwrites its control in place: older pointers then see the
    // new control, and the former text and choice are gone.
    Control& place = found == controls.end() ? controls.emplace_back() : *found;
    place = std::move(control);
    return &place;
}

void MT_send_toolbar_event(Control* control, const MT_toolbar_event_s& event) { control->callback(control, &event); }

void MB_register_app_std_buttons(int application, std::span<const MB_std_button_s> buttons) {
    for (const MB_std_button_s& button : buttons) {
        // Evaluated anew at each call, with copies of the application and the state, so it does
        // not depend on the span. An empty text means that nothing is in the way.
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

// ---- The user's words ----
static UI_names<Control*> name_controls() {
    UI_names<Control*> names("control", "Type \"toolbar\" for the list.");
    for (Control& control : MT_ask_toolbar_controls()) {
        MT_send_toolbar_event(&control, {MT_TOOLBAR_SHOW});
        MT_send_toolbar_event(&control, {MT_TOOLBAR_ASK_SENSITIVITY});
        // Added after both events, because the callback gets the control itself and may change its
        // label.
        names.add(control.label, &control);
    }
    return names;
}

static void print(const Control& control) {
    // A control with rows shows the chosen one, so chosen must be a valid index into them; one
    // without rows shows its text.
    UI_print(control.label + ": " + (control.rows.empty() ? control.text : control.rows[control.chosen].label) +
             (control.sensitive ? "" : " (switched off)"));
}

static void use_toolbar(const UI_dialogs&, const UI_words& words) {
    const UI_names<Control*> names = name_controls();
    if (words.empty()) {
        std::ranges::for_each(MT_ask_toolbar_controls(), print);
        return;
    }
    const auto [control, length] = names.take(words);
    // Nothing follows the name, so the control is just shown. This comes before the test for
    // sensitivity: one that is switched off can still be looked at.
    if (length == words.words().size()) return print(*control);
    if (!control->sensitive) throw UI_refused(UI_quote(control->label) + " is switched off.");
    if (control->rows.empty()) {
        control->text = words.after(length);
    } else {
        UI_names<int> rows("choice");
        // The labels stand for row numbers, so what is found below can serve as the index chosen.
        for (int row = 0; row < std::ssize(control->rows); ++row) rows.add(control->rows[row].label, row);
        control->chosen = rows.find(words, length);
    }
    MT_send_toolbar_event(control, {MT_TOOLBAR_CHANGED, control->chosen, control->text});
}

static const UI_verb toolbar_verb{{.name = "toolbar",
                                   .usage = "[CONTROL VALUE]",
                                   .help = "Lists the controls of the toolbars, or sets one.",
                                   .run = use_toolbar,
                                   .offers = [](const UI_dialogs&) { return name_controls().all(); }}};
