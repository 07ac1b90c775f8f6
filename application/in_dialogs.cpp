#include "application/in_dialogs.h"

#include <map>

static auto& commands() {
    static auto& by_button = *new std::map<int, std::function<bool()>>;
    return by_button;
}
CommandInDialogs::CommandInDialogs(int button, std::function<bool()> when) { commands()[button] = std::move(when); }
bool can_begin_in_dialog(int button) {
    const auto found = commands().find(button);
    return found != commands().end() && found->second();
}
