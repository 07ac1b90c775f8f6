// The help pages and what they say, for whoever has no desktop to open them.
#pragma once
#include <filesystem>
#include <set>
#include <string>
#include <utility>
#include <vector>

std::set<std::filesystem::path> ask_help_files(const char* ending);  // in the installation's folder

// Every sentence, behind the title of its page.
std::vector<std::pair<std::string, std::string>> read_help_pages();
