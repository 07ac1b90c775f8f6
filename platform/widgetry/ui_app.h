// What kind of work the user has entered the application for.
#pragma once
#include <string>

const std::string& UI_APP_ask_task_environment_name();  // empty for the usual work
inline bool UI_APP_is_task_environment() { return !UI_APP_ask_task_environment_name().empty(); }
void UI_APP_enter_task_environment(const std::string& name);

bool cdUIaskInterpart();  // whether objects of other parts can be selected for what is kept in the work part
void cdUIsetInterpart(bool on);
