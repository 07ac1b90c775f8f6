// Loading several parts, and telling the user of the trouble.
#pragma once
#include "modelstore/part_file.h"

// Where a part has no tag, the file in its place is opened. Then the model catches up.
void PART_ensure_parts_fully_loaded(const std::vector<tag_t>& parts, const std::vector<std::string>& files,
                                    KQ_PART_load_status_s* status);
void PART_process_load_status(const KQ_PART_load_status_s& status);  // a message with a line for each file
