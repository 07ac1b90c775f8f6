// File names as palettes write them, with "\" or "/".
#pragma once
#include <string>

std::string PAL__leaf_name(const std::string& name);  // what follows the last delimiter
bool PAL__is_relative_name(const std::string& name);  // it means something only from a folder
bool PAL__is_shared_name(const std::string& name);    // an address, or a managed part: the same from everywhere
std::string PAL__resolve_relative_name(std::string base, std::string name);
