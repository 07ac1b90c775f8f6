// TIFF files.
#pragma once
#include "pixelio/image.h"

namespace QDS::Pixelio {
std::optional<Image> read_tiff(const std::string& file);  // its first picture; nothing when it can't be read
}
