// The folders in which the user keeps classes of rules, in the order in which they are searched. They hold for the
// session.
#pragma once
#include <string>
#include <vector>

const std::vector<std::string>& KBL_ask_user_class_dir();
[[nodiscard]] int KBL_set_user_class_dir(std::vector<std::string> folders);  // one that is missing changes nothing
