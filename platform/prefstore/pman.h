// Preferences: named choices of the user and the site. One that nobody has set has a sensible value.
#pragma once
#include <functional>
#include <string>

double PMAN_ask_real(const std::string& name);
inline int PMAN_ask_int(const std::string& name) { return static_cast<int>(PMAN_ask_real(name)); }
inline bool PMAN_ask_logical(const std::string& name) { return PMAN_ask_int(name); }
bool PMAN_is_known_default(const std::string& name);   // the site has a customer default of that name
std::string PMAN_ask_string(const std::string& name);  // its text; empty without one
void PMAN_set(const std::string& name, double value);

// Dialogs show a preference unless its owner says no; they ask each time they open.
void PMAN_add_visibility_cb(const std::string& name, std::function<bool()> is_visible);  // replaces the one before
bool PMAN_is_visible(const std::string& name);
