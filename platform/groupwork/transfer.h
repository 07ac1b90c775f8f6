// Objects to and from part files that don't stay open. These answer 0, or an error code with the session as it was.
#pragma once
#include <string>
#include <vector>

#include "corebase/om.h"

constexpr int PART_some_not_exported = 641075;  // the others were

// A part as its file holds it, though it may be open. The copy's own file is gone by then.
[[nodiscard]] int ASSY_load_copy(const std::string& file, tag_t* part);
// A part to copy from. The open one serves, unless another session has saved it since: then its user means the file.
[[nodiscard]] int ASSY_load_source(const std::string& file, tag_t* part);

// Into a new part in the work part's unit, or into one that is there.
[[nodiscard]] int PART_export_part(const std::string& file, const std::vector<tag_t>& objects, bool new_part);
// All that it holds, into the work part as it stands. The step is what undo calls it.
[[nodiscard]] int base_import_part(const std::string& file, const char* step = "Import");
