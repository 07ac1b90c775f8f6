#pragma once
#include <string>
#include <vector>

// Of the open part that goes by this file name, wherever its file is: which file it is, and who has it as a component.
std::vector<std::string> ASSY_part_referenced_messages(const std::string& file);
