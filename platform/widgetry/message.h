// Messages that the user can ask not to see again.
#pragma once
#include <string>

// MT_OK, also when the user has had enough of the messages with this identifier.
int MT_user_controlled_message(const std::string& identifier, const std::string& title, const std::string& text);
