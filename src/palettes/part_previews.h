// The pictures of entries that name a part file: its preview is shown. Both are for the thumbnail list.
#pragma once
#include <array>
#include <optional>

#include "corebase/cfi.h"
#include "src/palettes/window.h"

inline constexpr std::array PAL__part_types{CFI_part, CFI_simulation_part, CFI_fem_part, CFI_assembly_fem_part};

std::optional<std::string> PAL__load_preview(TNL_thumbnail_list_s* list, const std::string& file);
void PAL__announce_file(TNL_thumbnail_list_s* list, const std::string& file);  // managed parts are fetched together
