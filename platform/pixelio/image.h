// Pictures, and the files that hold them.
#pragma once
#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace QDS::Pixelio {

using Pixel = std::array<std::uint8_t, 3>;  // red, green, blue
constexpr int longest_side = 8192;          // nothing larger is read or written

struct Image {
    int width = 0, height = 0;
    std::vector<Pixel> pixels{};  // by rows, from the top left

    Image() = default;
    Image(int width, int height, Pixel colour = {})
        : width(width), height(height), pixels(static_cast<std::size_t>(width) * height, colour) {}
    Pixel& at(int x, int y) { return pixels[static_cast<std::size_t>(y) * width + x]; }
    const Pixel& at(int x, int y) const { return pixels[static_cast<std::size_t>(y) * width + x]; }
    bool operator==(const Image&) const = default;
};

constexpr bool is_size(long width, long height) {
    return width > 0 && height > 0 && width <= longest_side && height <= longest_side;
}
Image scaled(const Image& image, int width, int height);  // each pixel is the mean of those that it covers

// The bytes of a whole file. Nothing for an empty image, and for bytes that are damaged or of another kind.
std::optional<std::string> to_png(const Image& image);
std::optional<std::string> to_jpeg(const Image& image);
std::optional<Image> from_png(std::string_view bytes);
std::optional<Image> from_jpeg(std::string_view bytes);

}  // namespace QDS::Pixelio
