// The command line. An area adds what it understands from a file of its own:
//
//   const Option option{{.name = "--size", .value = "PIXELS", .help = "…", .take = [](auto& text) { … }}};
//
// Options are taken before the session starts: keep the value, and use it in a SessionStep.
#pragma once
#include <functional>
#include <string>
#include <vector>

struct Option_s {
    std::string name;                                    // empty: it takes each argument that is no option
    std::string value{};                                 // what the next argument stands for; empty: it takes none
    std::string help;                                    // one line
    std::function<void(const std::string& value)> take;  // may throw UI_refused
};
struct Option {
    explicit Option(Option_s option);
};

void take_options(const std::vector<std::string>& arguments);  // throws UI_refused
std::string describe_options();
