#pragma once
#include <string>

// A new, empty file in the temporary directory that only the user can read. It is deleted when the session ends.
// Empty when none can be made.
std::string CFI_create_session_file(const std::string& beginning, const std::string& ending);
