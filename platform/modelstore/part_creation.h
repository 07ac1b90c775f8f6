// Whether a new part may have a name.
#pragma once
#include <string>

constexpr int PART_name_taken = -4;  // by a file or by an open part
// 0, PART_name_taken or PART_no_cloud_access. Raises the error of a name that no file can have.
int PART_validate_part_for_creation(const std::string& name);
