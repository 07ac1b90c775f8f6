// What is in a directory. The names begin with it, and come in the order of the alphabet; those that start with a point
// are left out. The listing functions answer 0, or a code for ERROR_decode.
#pragma once
#include <string>
#include <vector>

// The pattern is one of CFI_merge_wildcard: "C:\pal\*.pax". Letter case doesn't matter.
int CFI_list_files(const std::string& pattern, std::vector<std::string>* files);
int CFI_list_directories(const std::string& directory, std::vector<std::string>* directories);

// A name that means the same from every default directory. A full one stays as it is.
std::string CFI_make_full(const std::string& spec);
