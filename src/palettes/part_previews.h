// The pictures of entries that name a part file: its preview is shown. Both are for the thumbnail list.
#pragma once
#include <optional>

#include "src/palettes/window.h"

std::optional<std::string> PAL__load_preview(TNL_thumbnail_list_s* list, const std::string& file);
void PAL__announce_file(TNL_thumbnail_list_s* list, const std::string& file);  // managed parts are fetched together
