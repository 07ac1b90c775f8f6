#include "pixelio/tiff.h"

#include <tiffio.h>

#include <algorithm>
#include <memory>

std::optional<QDS::Pixelio::Image> QDS::Pixelio::read_tiff(const std::string& file) {
    TIFFSetErrorHandler(nullptr);  // they would write to the user's terminal
    TIFFSetWarningHandler(nullptr);
    const std::unique_ptr<TIFF, void (*)(TIFF*)> tiff(TIFFOpen(file.c_str(), "r"), TIFFClose);
    std::uint32_t width = 0, height = 0;
    if (!tiff || !TIFFGetField(tiff.get(), TIFFTAG_IMAGEWIDTH, &width) ||
        !TIFFGetField(tiff.get(), TIFFTAG_IMAGELENGTH, &height) || !is_size(width, height))
        return {};
    Image image(static_cast<int>(width), static_cast<int>(height));
    std::vector<std::uint32_t> packed(image.pixels.size());
    if (!TIFFReadRGBAImageOriented(tiff.get(), width, height, packed.data(), ORIENTATION_TOPLEFT, true)) return {};
    std::ranges::transform(packed, image.pixels.begin(), [](std::uint32_t pixel) {
        return Pixel{std::uint8_t(TIFFGetR(pixel)), std::uint8_t(TIFFGetG(pixel)), std::uint8_t(TIFFGetB(pixel))};
    });
    return image;
}
