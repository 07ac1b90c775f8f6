// Preferences: named choices of the user and the site. One that nobody has set has a sensible value.
#pragma once
#include <string>

int PMAN_ask_int(const std::string& name);
inline bool PMAN_ask_logical(const std::string& name) { return PMAN_ask_int(name); }
void PMAN_set(const std::string& name, int value);
