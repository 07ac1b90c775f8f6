// The menu bar at the console.
#pragma once
#include "userwords/user.h"

std::vector<std::string> offer_menus();
bool explain_menu(const UI_words& words);  // prints the help of a command or of a menu; false: they name none
bool tells_of(const std::string& help, const std::string& word);  // in either spelling: "colour", "color"
std::vector<std::pair<std::string, std::string>> find_commands(
    const std::string& word);  // that tell of it, with their help
void print_columns(const std::vector<std::pair<std::string, std::string>>& lines);
