// Folders whose parts may come from anyone. What such a part refers to is only looked for in its folder, and a file
// that lies there by a link is not opened.
#pragma once
#include <string>

void PART_confine_folder(const std::string& folder);  // for the session
// The folder that the file's path leads into; empty for an ordinary file.
std::string PART_ask_confining_folder(const std::string& file);
bool PART_may_refer(const std::string& file, const std::string& other);
bool PART_lies_in_its_folder(const std::string& file);  // true for an ordinary file, too
