/*
 * Keeps the entered environment's name and setup, which are replaced together; the setup is a bare
 * pointer that this code does not free. The interpart switch is independent of both.
 */
#include "widgetry/session/ui_app.h"

static std::string task_environment;
static void* task_setup = nullptr;
static bool interpart = false;

const std::string& UI_APP_ask_task_environment_name() { return task_environment; }
void UI_APP_enter_task_environment(const std::string& name, void* setup) {
    task_environment = name;
    task_setup = setup;
}
void* UI_APP_ask_task_setup() { return task_setup; }

bool cdUIaskInterpart() { return interpart; }
void cdUIsetInterpart(bool on) { interpart = on; }
