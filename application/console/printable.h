// Names come from files of others, and must not steer the terminal.
#pragma once
#include <string>

std::string printable(const std::string& text);  // without control characters, but for tabs and line breaks
