#include "widgetry/ui_app.h"

static std::string task_environment;
static bool interpart = false;

const std::string& UI_APP_ask_task_environment_name() { return task_environment; }
void UI_APP_enter_task_environment(const std::string& name) { task_environment = name; }

bool cdUIaskInterpart() { return interpart; }
void cdUIsetInterpart(bool on) { interpart = on; }
