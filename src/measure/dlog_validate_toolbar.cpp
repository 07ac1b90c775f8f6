// The toolbar with which the user steers the checking of requirements in a motion.
#include <charconv>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "dlog_asmo.h"
#include "qdutilsint/measure/dlog_measure_requirement.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/menus/toolbar_control.h"
#include "widgetry/session/interlocks.h"
#include "widgetry/session/ui_app.h"

using Control = MT_toolbar_control_s;

constexpr const char* source = "dlog_validate_toolbar";
constexpr int all_off_state = 1, violation_state = 186;  // of the menu bar
constexpr int states_without_violation_menu[] = {all_off_state, 14, 46, 68};

// ---- What happens at a violation ----
static Control* violation_menu = nullptr;

// Needs violation_menu to be set. The menu is usable when the menu bar is in none of the listed
// states and the motion is not stopped for a violation.
static void set_menu_sensitivity() {
    violation_menu->sensitive =
        std::ranges::none_of(states_without_violation_menu, smUI_is_in) && !DLOG__is_stopped_for_violation();
}

// The rows must stand in the order of the violation option values, because the current option is
// used as the chosen row here and on_menu_event passes the chosen value back as the option.
static void fill_menu() {
    violation_menu->rows = {
        {"Highlight Measurement", "highlight_measure",
         "Highlights measurements violating requirements while continuing to move the components."},
        {"Stop after Violation", "stop_playback_after_violation",
         "Stops the motion just after a requirement violation occurs and highlights the measurement."}};
    violation_menu->chosen = DLOG__ask_violation_option();
    set_menu_sensitivity();
}

static void on_menu_event(Control* control, const MT_toolbar_event_s* event) {
    ERROR_check(control == violation_menu, source, "id == violation_menu");
    if (!ERROR_check(event, source, "callback_data != 0")) return;
    // Asking for sensitivity and showing only refresh the control. A change alone goes on to store
    // a new option.
    if (event->event == MT_TOOLBAR_ASK_SENSITIVITY) set_menu_sensitivity();
    if (event->event == MT_TOOLBAR_SHOW) fill_menu();
    if (event->event != MT_TOOLBAR_CHANGED) return;
    ERROR_check(event->value <= DLOG_stop_after_violation, source, "false");
    DLOG__set_violation_option(event->value);
}

// Has no effect outside the motion environment. Otherwise the menu bar's state and the violation
// menu move in opposite directions: entering the state makes the menu insensitive, leaving it
// makes the menu usable.
void DLOG__set_violation_state(bool on) {
    if (UI_APP_ask_task_environment_id() != UI_APP_motion_environment) return;
    (on ? smUIenterState : smUIexitState)(MB_ask_main_menubar(), violation_state);
    // The state can be set before the controls are registered, when there is no menu yet.
    if (violation_menu) violation_menu->sensitive = !on;
}

static void ignore_violations() {
    DLOG__set_violation_state(false);
    DLOG__acknowledge_violations();
}

// ---- How often measures are taken ----
constexpr const char* frequency_label = "Measurement Update Frequency";

// Also used by apply_frequency to put the valid number back after a refused entry.
static void show_frequency(Control* box) { box->text = std::to_string(DLOG__ask_frame_frequency()); }

static void apply_frequency(Control* box, const std::string& text, bool in_dialog) {
    // Digits only, so "-5", "2.5" and an empty text are not numbers here. The test is needed
    // beside from_chars, which would read 12 from "12abc" and ignore the rest.
    const bool is_number = !text.empty() && text.find_first_not_of("0123456789") == std::string::npos;
    int frequency = 0;  // stays so when the number is too large
    std::from_chars(text.data(), text.data() + text.size(), frequency);
    // "12" is stored as 12. "0" and "99999999999" both arrive here with frequency 0 and are
    // refused as not being a positive integer.
    if (is_number && frequency > 0) return DLOG__set_frame_frequency(frequency);

    const char* complaint =
        nat110(is_number ? "Invalid frame rate - must be a positive integer." : "Frame rate must be a number");
    // A changed text is answered with a dialog; when the user merely leaves the field, the
    // complaint goes to the status area.
    if (in_dialog)
        mtErrorDialog(frequency_label, {complaint});
    else
        mtStatusAreaImmediate(complaint);
    show_frequency(box);
}

// A change and leaving the field both apply the text, so a number that was typed but not confirmed
// is taken over too.
static void on_frequency_event(Control* box, const MT_toolbar_event_s* event) {
    if (event->event == MT_TOOLBAR_CHANGED || event->event == MT_TOOLBAR_LEFT)
        apply_frequency(box, event->text, event->event == MT_TOOLBAR_CHANGED);
    if (event->event == MT_TOOLBAR_ASK_SENSITIVITY) box->sensitive = !smUI_is_in(all_off_state);
    if (event->event == MT_TOOLBAR_SHOW) show_frequency(box);
}

// ---- For the application ----
void DLOG_register_validate_ui() {
    static constexpr MB_std_button_s buttons[] = {{DLOG_ignore_violations_button,
                                                   "QD_MEASURE_ASMO_REQ_VIOLATIONS_IGNORE", "Ignore Violations",
                                                   violation_state, ignore_violations}};
    MB_register_app_std_buttons(UI_APP_motion_environment, buttons);
    // The pointer doubles as the mark that the control exists, so a second call keeps the first
    // menu.
    if (!violation_menu) {
        violation_menu = MT_register_toolbar_control({.name = "QD_MEASURE_REQ_VIOLATIONS_OPTIONS",
                                                      .label = "Measurement Violation Action",
                                                      .callback = on_menu_event});
        // Fills the rows right away, without waiting for the first show event. The pointer has to
        // be set by then, as fill_menu writes through it.
        fill_menu();
    }
    // The text given here is a starting value; each show event replaces it with the frequency in
    // force.
    MT_register_toolbar_control(
        {.name = "QD_MEASURE_ASMO_FRAME_FREQUENCY",
         .label = frequency_label,
         .tooltip =
             "Defines how often (in frames) the display of the measurement dimensions are updated during the motion.",
         .callback = on_frequency_event,
         .text = "5"});
}

// Answers unknown unless there are a check and a value and the check belongs to this very
// expression, compared by pointer.
JA_VALIDATION_result DLOG_evaluate_requirements(const QDS::VALIDATION* check, const QDS::EXP_generic* expression,
                                                double* value) {
    if (!check || !value || check->GetExpression() != expression) return JA_VALIDATION_unknown;
    return MQC_check_measure_exp_requirements(check, *value);
}
