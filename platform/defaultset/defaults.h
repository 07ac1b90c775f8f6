// Customer defaults: the values that a site wants its users to start from. Each is a text; none is set at first.
#pragma once
#include <optional>
#include <string>

std::optional<std::string> CD_ask_default(const std::string& name);
void CD_set_default(const std::string& name, const std::string& text);

enum CD_value_type { CD_integer = 2, CD_colour = 10 };  // a colour is its index in the palette
inline constexpr int CD_found = 1;
// CD_found; or 0, with the value as it was, when the default is unset or is no whole number.
int cdUIgetDefault(const std::string& name, CD_value_type type, int flags, int* value);
