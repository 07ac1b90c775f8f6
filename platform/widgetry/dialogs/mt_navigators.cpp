/*
 * Keeps the list of registered navigators, one for each identifier.
 */
#include "widgetry/dialogs/mt_navigators.h"

#include <utility>

static std::vector<MT_navigator_s> navigators;

void MT_register_navigator(std::string identifier, std::string bitmap, std::string title, bool (*is_available)(),
                           void (*create)()) {
    // Registering again moves a navigator to the end. It also changes the very vector that
    // MT_ask_navigators hands out by reference.
    std::erase_if(navigators, [&](const MT_navigator_s& known) { return known.identifier == identifier; });
    navigators.push_back({std::move(identifier), std::move(bitmap), std::move(title), is_available, create});
}
const std::vector<MT_navigator_s>& MT_ask_navigators() { return navigators; }
