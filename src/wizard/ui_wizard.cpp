/*
 * Puts a Flowbench button in the menus that starts whichever function was registered last, and
 * keeps a stack value for its callers.
 */
#include "qdutilsint/wizard/wiz.h"
#include "widgetry/menus/mb.h"

constexpr int flowbench_button = 59001;
static void (*start_wizard)(void*) = nullptr;
static void* wizard_data = nullptr;
static int wizard_stack = 0;

void UI_WIZARD_register_buttons() {
    const auto start = [](int, void*, MB_callback_info_t*) {
        // Read at the press, so the function may be registered after the button or replaced;
        // without one the press does nothing.
        if (start_wizard) start_wizard(wizard_data);
    };
    MB_register({.id = flowbench_button,
                 .name = "QD_FLOWBENCH",
                 .label = "Flowbench",
                 .callback = start,
                 .bitmap = "wizard_strength"});
}

void UI_WIZARD_register_function(void (*function)(void*), void* data) {
    start_wizard = function;
    wizard_data = data;
}

void UI_WIZARD_set_button_states(bool available) { MB_main_set_availability(flowbench_button, available); }
void UI_WIZARD_set_wizard_stack(int value) { wizard_stack = value; }
int UI_WIZARD_ask_wizard_stack() { return wizard_stack; }
