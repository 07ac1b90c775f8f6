// The commands of the menu bar by their place in it ("File > Open"), and which of them the user's role leaves out.
#pragma once
#include <set>
#include <string>
#include <vector>

std::vector<std::string> MB_ask_commands();  // also those that are left out
const std::set<std::string>& MB_ask_left_out_commands();
void MB_leave_out_commands(
    std::set<std::string> commands);  // MB_ask_buttons does; those who have their numbers can go on
