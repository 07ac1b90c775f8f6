// Objects to and from part files that don't stay open. These answer 0, or an error code with the session as it was.
#pragma once
#include <string>
#include <vector>

#include "corebase/om.h"

constexpr int PART_some_not_exported = 641075;  // the others were

// Into a new part in the work part's unit, or into one that is there.
[[nodiscard]] int PART_export_part(const std::string& file, const std::vector<tag_t>& objects, bool new_part);
// All that it holds, into the work part as it stands. The step is what undo calls it.
[[nodiscard]] int base_import_part(const std::string& file, const char* step = "Import");
