/*
 * Keeps the names of the installed modules and a list of the entered ones, latest last. A module
 * must be registered before it can be entered.
 */
#include "scriptrec/application_module.h"

#include <algorithm>
#include <set>
#include <vector>

#include "corebase/error.h"
#include "corebase/error_texts.h"
#include "widgetry/dialogs/message.h"

constexpr int module_missing = 3520001;
static const ERROR_texts texts{{module_missing, "The application that this belongs to is not installed."}};

// Both containers are never destroyed, so static objects elsewhere can still use them while the
// program ends.
static auto& modules = *new std::set<std::string>;
static auto& active = *new std::vector<std::string>;

void JAM_register_module(const std::string& name) { modules.insert(name); }
int JAM_check_availability(const std::string& name) { return modules.contains(name) ? 0 : module_missing; }
bool JAM_ask_active_module(const std::string& name, bool only_latest) {
    return only_latest ? !active.empty() && active.back() == name : std::ranges::count(active, name) > 0;
}
int JAM_enter_module(const std::string& name) {
    const int error = JAM_check_availability(name);
    if (!error) active.push_back(name);
    return error;
}
// Removes each entry of the name, not just the latest: after entering A, B, A, leaving A once
// leaves only B.
void JAM_leave_module(const std::string& name) { std::erase(active, name); }
void JAM_display_error_message(int error) { mtErrorDialog("Error", {ERROR_decode(error)}); }
