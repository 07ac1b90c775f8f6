// Nothing is overwritten unasked: whoever writes a file under a name that the user gives asks here first. A file box
// for writing does it by itself.
#pragma once
#include <string>
#include <vector>

// False for the file of an open part, which is refused, and for one that the user wants to keep.
bool MT_may_write_file(const std::string& title, const std::string& file);

// For those with words of their own.
bool MT_confirm_replacing(const std::string& title, const std::vector<std::string>& lines, const std::string& file);
bool MT_refuse_open_part(const std::string& title, const std::string& file);  // true: it is one, and the user was told

// True while the user is asked. Macros keep his answer apart: there may be no such file the next time.
bool MT_is_asking_to_replace();
std::string MT_ask_file_to_replace();  // in full
