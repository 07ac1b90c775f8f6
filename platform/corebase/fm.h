// Record files: records of any length, one after the other. They are written whole or not at all.
#pragma once
#include <optional>
#include <string>
#include <vector>

int FM_write_file(const std::string& spec, const std::vector<std::string>& records);  // 0, or an error code
std::optional<std::vector<std::string>> FM_read_file(const std::string& spec);  // nothing for a missing or damaged one
