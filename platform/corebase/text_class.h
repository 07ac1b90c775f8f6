// What kind of character a text begins with.
#pragma once
#include <string_view>

bool TEXT_isalnum(std::string_view text);  // a letter or a digit, of any script
