// The navigators that libraries offer for the resource bar. Each is made when the user first asks for it.
#pragma once
#include <string>
#include <vector>

struct MT_navigator_s {
    std::string identifier, bitmap, title;
    bool (*is_available)();
    void (*create)();  // does nothing when it is there already
};
// In place of an earlier one with that identifier.
void MT_register_navigator(std::string identifier, std::string bitmap, std::string title, bool (*is_available)(),
                           void (*create)());
const std::vector<MT_navigator_s>& MT_ask_navigators();
