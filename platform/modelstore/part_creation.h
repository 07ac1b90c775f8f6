// New parts, and whether they may have a name.
#pragma once
#include <string>

#include "corebase/archive.h"

constexpr int PART_name_taken = -4;  // by a file or by an open part
// Where a new part goes whose name the user has typed: into the vault, as revision "A" unless he names another one
// ("0042/B"), or into the default folder in a session without a vault. 0, or CFI_bad_name for a name that no part can
// have, or that means a file of another format.
[[nodiscard]] int PART_place_new(const std::string& name, std::string* file);
// 0, PART_name_taken, PART_no_cloud_access, CFI_bad_name, or CFI_not_found for its folder. Raises the error of a name
// that no file can have.
int PART_validate_part_for_creation(const std::string& name);
// An empty one, neither saved nor displayed. Raises an error for a name that it can't have.
tag_t PART_create_part(const std::string& name, bool inches);
