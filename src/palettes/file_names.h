// File names as palettes write them, with "\" or "/".
#pragma once
#include <string>

std::string PAL__leaf_name(const std::string& name);  // what follows the last delimiter
bool PAL__is_relative_name(const std::string& name);  // it means something only from a folder
bool PAL__is_shared_name(const std::string& name);    // an address, or a managed part: the same from everywhere
bool PAL__is_web_address(const std::string& name);
std::string PAL__without_escapes(std::string url);        // with blanks for "%20"
std::string PAL__ask_local_name(const std::string& url);  // of "file:///home/bolts.pax"; others stay as they are
std::string PAL__resolve_relative_name(std::string base, std::string name);
