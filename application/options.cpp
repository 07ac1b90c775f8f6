/*
 * Gathers the options that static Option objects add, then matches the command line against them
 * or describes them. Each argument is handed to its option's own function, so no option is known
 * by name here, apart from the empty one.
 */
#include "application/options.h"

#include <cerrno>
#include <map>

#include "userwords/names.h"

// Made on first use and never deleted, so Option objects in other files can be initialized in any
// order.
static auto& options() {
    static auto& options = *new std::map<std::string, Option_s>;
    return options;
}
Option::Option(Option_s option) { options()[option.name] = option; }

void take_options(const std::vector<std::string>& arguments) {
    UI_names<const Option_s*> names("option", "--help lists them.");
    for (const auto& [name, option] : options()) names.add(name, &option);
    for (auto argument = arguments.begin(); argument != arguments.end(); ++argument) {
        if (!argument->starts_with('-') && options().contains("")) {
            options()[""].take(*argument);
            continue;
        }
        const Option_s& option = *names.find(UI_words(*argument));
        // For "--size 300" this steps on to "300", which is then taken; "--size" as the last
        // argument is refused.
        if (!option.value.empty() && ++argument == arguments.end())
            throw UI_refused(option.name + " needs its " + option.value + ".");
        option.take(option.value.empty() ? "" : *argument);
    }
}

std::string describe_options() {
    constexpr std::size_t column = 24;
    std::string text = std::string("Usage: ") + program_invocation_short_name + " [ARGUMENT]...\n";
    for (const auto& [name, option] : options()) {
        std::string line = "  " + name + (name.empty() ? "" : " ") + option.value + "  ";
        line.resize(std::max(line.size(), column), ' ');
        text += line + option.help + "\n";
    }
    return text;
}
