// What kind of work the user has entered the application for.
#pragma once
#include <string>

const std::string& UI_APP_ask_task_environment_name();  // empty for the usual work
inline bool UI_APP_is_task_environment() { return !UI_APP_ask_task_environment_name().empty(); }
void UI_APP_enter_task_environment(const std::string& name, void* setup = nullptr);
void* UI_APP_ask_task_setup();                 // what its starter has for it
constexpr int UI_APP_motion_environment = 86;  // where the motions of an assembly are played
inline int UI_APP_ask_task_environment_id() {  // 0 for all others
    return UI_APP_ask_task_environment_name() == "QD_ASSY_SEQ_MOT" ? UI_APP_motion_environment : 0;
}

bool cdUIaskInterpart();  // whether objects of other parts can be selected for what is kept in the work part
void cdUIsetInterpart(bool on);
