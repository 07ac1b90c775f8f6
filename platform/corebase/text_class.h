// What the characters of a text are.
#pragma once
#include <cstddef>
#include <string_view>

bool TEXT_isalnum(std::string_view text);              // begins with a letter or a digit, of any script
std::size_t TEXT_count_places(std::string_view text);  // that it fills in a terminal: 穴 takes two, an accent none
