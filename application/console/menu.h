// The menu bar at the console.
#pragma once
#include "userwords/user.h"

std::vector<std::string> offer_menus();
bool explain_menu(const UI_words& words);  // prints the help of a command or of a menu; false: they name none
// In either spelling, and in the plural, too: "colour" has "Colors". But "press" has no "Expressions".
bool tells_of(const std::string& help, const std::string& word);
// Those that tell of it, or only those that have it in their name, with their help.
std::vector<std::pair<std::string, std::string>> find_commands(const std::string& word, bool by_name = false);
void print_folded(std::string line, std::size_t indent);  // between words, where the terminal ends
void print_columns(const std::vector<std::pair<std::string, std::string>>& lines);
