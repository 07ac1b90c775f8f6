// What the help pages say, for whoever has no desktop to open them.
#pragma once
#include <functional>
#include <string>
#include <utility>
#include <vector>

// The sentences that are wanted, each behind the title of its page.
std::vector<std::pair<std::string, std::string>> find_in_help_pages(
    const std::function<bool(const std::string& sentence)>& is_wanted);
