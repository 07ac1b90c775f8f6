/*
 * Scales an image by giving each new pixel the mean colour of the block of old pixels that it
 * covers.
 */
#include "pixelio/image.h"

#include <algorithm>

namespace QDS::Pixelio {

static Pixel mean(const Image& image, int left, int right, int top, int bottom) {
    std::array<long, 3> sum{};
    for (int y = top; y < bottom; ++y)
        for (int x = left; x < right; ++x)
            for (int i = 0; i < 3; ++i) sum[i] += image.at(x, y)[i];
    const long count = static_cast<long>(right - left) * (bottom - top);
    Pixel pixel;
    // Adding half the count rounds to the nearest: a sum of 5 over 2 pixels gives 3, not 2.
    for (int i = 0; i < 3; ++i) pixel[i] = static_cast<std::uint8_t>((sum[i] + count / 2) / count);
    return pixel;
}

Image scaled(const Image& image, int width, int height) {
    if (image.pixels.empty() || !is_size(width, height)) return {};
    Image result(width, height);
    for (int y = 0; y < height; ++y) {
        // From 5 rows to 2, the blocks are 0 to 1 and 2 to 4, without gaps. When enlarging, a
        // block could be empty, so it gets at least one row.
        const int top = y * image.height / height, bottom = std::max(top + 1, (y + 1) * image.height / height);
        for (int x = 0; x < width; ++x) {
            const int left = x * image.width / width, right = std::max(left + 1, (x + 1) * image.width / width);
            result.at(x, y) = mean(image, left, right, top, bottom);
        }
    }
    return result;
}

}  // namespace QDS::Pixelio
