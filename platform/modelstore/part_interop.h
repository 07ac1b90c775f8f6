// Parts that stay connected with the foreign file from which they came.
#pragma once
#include <functional>
#include <string>

#include "corebase/om.h"

// Only a translator that knows what it has put into a part can renew it. 0, or an error code.
using PART_updater_t = std::function<int(tag_t part, const std::string& file)>;
void PART_register_updater(int file_type, PART_updater_t updater);
// PART_no_translator where there is none such. A part file has nothing to catch up with but its other parts.
[[nodiscard]] int PART_interop_update_part(tag_t part, const std::string& file);
