#include <png.h>

#include <memory>

#include "pixelio/image.h"

namespace QDS::Pixelio {

static_assert(sizeof(Pixel) == 3);

std::optional<std::string> to_png(const Image& image) {
    if (!is_size(image.width, image.height)) return {};
    png_image file{};
    file.version = PNG_IMAGE_VERSION;
    file.width = image.width;
    file.height = image.height;
    file.format = PNG_FORMAT_RGB;
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(file);
    std::string bytes(size, '\0');
    if (!png_image_write_to_memory(&file, bytes.data(), &size, 0, image.pixels.data(), 0, nullptr)) return {};
    bytes.resize(size);
    return bytes;
}

std::optional<Image> from_png(std::string_view bytes) {
    png_image file{};
    file.version = PNG_IMAGE_VERSION;
    const std::unique_ptr<png_image, decltype(&png_image_free)> freed(&file, png_image_free);
    if (!png_image_begin_read_from_memory(&file, bytes.data(), bytes.size())) return {};
    if (!is_size(file.width, file.height)) return {};
    file.format = PNG_FORMAT_RGB;
    constexpr Pixel white{255, 255, 255};  // shows through what is transparent
    Image image(static_cast<int>(file.width), static_cast<int>(file.height), white);
    if (!png_image_finish_read(&file, nullptr, image.pixels.data(), 0, nullptr)) return {};
    return image;
}

}  // namespace QDS::Pixelio
