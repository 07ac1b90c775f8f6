#include "pixelio/picture_files.h"

#include <gif_lib.h>
#include <tiffio.h>

#include <algorithm>
#include <cstdlib>
#include <memory>

#include "corebase/cfi.h"

namespace QDS::Pixelio {

std::optional<Image> read_tiff(const std::string& file) {
    TIFFSetErrorHandler(nullptr);  // they would write to the user's terminal
    TIFFSetWarningHandler(nullptr);
    const std::unique_ptr<TIFF, void (*)(TIFF*)> tiff(TIFFOpen(CFI_ask_path(file).c_str(), "r"), TIFFClose);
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

static std::optional<Image> read_gif(const std::string& file) {
    int error = 0;
    const auto close = [&error](GifFileType* gif) { DGifCloseFile(gif, &error); };
    const std::unique_ptr<GifFileType, decltype(close)> gif(DGifOpenFileName(CFI_ask_path(file).c_str(), &error),
                                                            close);
    if (!gif || DGifSlurp(gif.get()) != GIF_OK || gif->ImageCount < 1) return {};
    const GifImageDesc& frame = gif->SavedImages->ImageDesc;
    const ColorMapObject* palette = frame.ColorMap ? frame.ColorMap : gif->SColorMap;
    if (!palette || !is_size(frame.Width, frame.Height)) return {};
    Image image(frame.Width, frame.Height);
    const GifByteType* number = gif->SavedImages->RasterBits;
    for (Pixel& pixel : image.pixels) {
        if (*number >= palette->ColorCount) return {};
        const auto [red, green, blue] = palette->Colors[*number++];
        pixel = {red, green, blue};
    }
    return image;
}

// Only those of true colour, and without compression.
static std::optional<Image> from_bmp(std::string_view bytes) {
    enum { start_at = 10, width_at = 18, height_at = 22, depth_at = 28, compression_at = 30, header_end = 34 };
    if (bytes.size() < header_end || !bytes.starts_with("BM")) return {};
    const auto byte = [&](long at) { return static_cast<std::uint8_t>(bytes[at]); };
    const auto number = [&](long at) -> long {
        return byte(at) | byte(at + 1) << 8 | byte(at + 2) << 16 | byte(at + 3) << 24;
    };
    const long start = number(start_at), width = number(width_at), height = std::abs(number(height_at));
    const long step = byte(depth_at) / 8, stride = (width * step + 3) / 4 * 4;  // rows are filled up to whole words
    if ((step != 3 && step != 4) || number(compression_at) || !is_size(width, height) || start < header_end ||
        start + stride * height > std::ssize(bytes))
        return {};
    const bool from_top = number(height_at) < 0;
    Image image(static_cast<int>(width), static_cast<int>(height));
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const long blue = start + (from_top ? y : height - 1 - y) * stride + x * step;
            image.at(x, y) = {byte(blue + 2), byte(blue + 1), byte(blue)};
        }
    return image;
}

std::optional<Image> read_picture(const std::string& file) {
    const int type = CFI_get_file_type(file);
    if (type == CFI_tiff) return read_tiff(file);
    if (type == CFI_gif) return read_gif(file);
    const auto decode = type == CFI_bitmap ? from_bmp
                        : type == CFI_png  ? from_png
                        : type == CFI_jpeg ? from_jpeg
                                           : nullptr;
    std::string bytes;
    return decode && !CFI_read_file(file, &bytes) ? decode(bytes) : std::nullopt;
}

}  // namespace QDS::Pixelio
