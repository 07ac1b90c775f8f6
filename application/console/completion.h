// What Tab makes of a line.
#pragma once
#include <string>
#include <vector>

struct Completion {
    std::string line;                       // as far as it is sure
    std::vector<std::string> candidates{};  // where there are several
};
Completion complete(const std::string& typed);

std::string write_in_columns(const std::vector<std::string>& names, std::size_t width);  // of very many, the first
