// Named flags for developers. All are off until run-time debugging is switched on.
#pragma once
#include <string>
#include <vector>

void RDEBUG_set_enabled(bool on);
int RDEBUG_ask_flag(const std::string& name, int state = 1);  // the state is that of a flag never set
void RDEBUG_set_flag(const std::string& name, int state);
void RDEBUG_register_token(const std::string& name);  // so that the flag is listed before anyone sets it
std::vector<std::string> RDEBUG_get_list();
