// Most commands wait until no dialog does. A few can begin inside one:
//
//   static const CommandInDialogs inside{UI_WCSDYN_button, &WCS_follower::is_there};
#pragma once
#include <functional>

struct CommandInDialogs {
    CommandInDialogs(int button, std::function<bool()> when);
};
bool can_begin_in_dialog(int button);
