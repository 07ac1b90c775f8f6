// Buttons that aren't always there.
#pragma once
#include <vector>

void MB_set_button_states(int id, std::vector<int> states);  // it is there in any of these; none: always
