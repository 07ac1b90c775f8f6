// How the user is asked for a secret: not in the words of a step, which macros and transcripts keep.
#pragma once
#include <functional>
#include <optional>
#include <string>

extern std::function<std::optional<std::string>(const std::string& field)> UI_ask_secret;  // none: the user breaks off
