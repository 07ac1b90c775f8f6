// The update at a dialog's end.
#pragma once
#include <string>

bool UI_update_model(const std::string& title);  // false: the user has been told that it failed
