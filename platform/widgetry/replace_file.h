// Nothing is overwritten unasked: whoever writes a file under a name that the user gives asks here first. A file box
// for writing does it by itself.
#pragma once
#include <string>
#include <vector>

// False for the file of an open part, which is refused, and for one that the user wants to keep.
bool MT_may_write_file(const std::string& title, const std::string& file);

// For those with words of their own. The answer belongs to the file that lies there now, so it isn't recorded in a
// macro; whoever plays one is asked himself.
bool MT_confirm_replacing(const std::string& title, const std::vector<std::string>& lines);
bool MT_refuse_open_part(const std::string& title, const std::string& file);  // true: it is one, and the user was told
