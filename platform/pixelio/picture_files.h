// Picture files of the kinds that are only read. Each gives its first picture, or nothing when it can't be read.
#pragma once
#include "pixelio/image.h"

namespace QDS::Pixelio {

std::optional<Image> read_tiff(const std::string& file);
std::optional<Image> read_picture(const std::string& file);  // by its extension: BMP, GIF, JPEG, PNG or TIFF

}  // namespace QDS::Pixelio
