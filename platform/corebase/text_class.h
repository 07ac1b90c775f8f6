// What the characters of a text are, of any script.
#pragma once
#include <cstddef>
#include <string>
#include <string_view>

bool TEXT_isalnum(std::string_view text);              // begins with a letter or a digit
std::size_t TEXT_count_places(std::string_view text);  // that it fills in a terminal: 穴 takes two, an accent none
std::string TEXT_to_upper(std::string_view text);
