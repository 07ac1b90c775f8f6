/*
 * Takes pictures through a registered driver, owns them in memory and tells two of them apart.
 * IMX__register_interface has to run before the first capture, because the driver is one static
 * table that starts out empty. An image is a header and its pixels in two SM blocks, held by an
 * Image whose deleter leads back to IMX_free_image. IMX_compare_image counts differing pixels
 * against a tolerance, while make_difference paints them; both judge single pixels with are_alike
 * and refuse sizes too far apart.
 */
#include "src/image_tests/image.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstdio>
#include <cstdlib>

#include "corebase/sm.h"
#include "corebase/text.h"

using namespace QDS::image_tests;

static IMX__interface_s driver;
void IMX__register_interface(IMX__interface_s* table) { driver = *table; }

namespace QDS::image_tests {

const IMX__interface_s& ask_driver() { return driver; }
void report_error(const std::string& message) { std::printf("ERROR:%s", message.c_str()); }

// The header is taken by value and gets pixels of its own, so those that the argument points to
// stay with their owner. Header and pixels are allocated separately because IMX_free_image gives
// them back separately.
Image make_image(IMX_data_store_t like) {
    const std::size_t count = static_cast<std::size_t>(like.width) * like.height;
    like.data_size = static_cast<int>(count * sizeof *like.pixels);
    like.pixels = SM_alloc_array<unsigned>(count);
    std::fill_n(like.pixels, count, 0);
    return Image(new (SM_alloc(sizeof like)) IMX_data_store_t(like));
}

int capture(Image* image) {
    IMX_data_store_t* captured = nullptr;
    const int error = IMX_save_image(&captured);
    // Success without an image counts as a failure too, so 0 means that the old image was
    // replaced.
    if (error || !captured) return error ? error : -1;
    image->reset(captured);
    return 0;
}

}  // namespace QDS::image_tests

int IMX_save_image(IMX_data_store_t** image) { return driver.capture ? driver.capture(image) : -1; }

int IMX_free_image(IMX_data_store_t* image) {
    if (!image) {
        report_error("Can't free null image data ! \n");
        return -1;
    }
    SM_free(image->pixels);
    SM_free(image);
    return 0;
}

// ---- Comparing ----
using Colour = std::array<int, 3>;  // blue, green, red; or the sums of several

static Colour ask_colour(const IMX_data_store_t& image, int x, int y) {
    const unsigned pixel = image.pixels[static_cast<std::size_t>(y) * image.width + x];
    // The bytes are taken in memory order, not by shifting, so blue is the first byte on any
    // machine. The fourth is ignored.
    const auto bytes = std::bit_cast<std::array<unsigned char, sizeof pixel>>(pixel);
    return {bytes[0], bytes[1], bytes[2]};
}

// Each channel may be off by half the mean channel of the second colour, so swapping the arguments
// can change the answer. For a second colour of 100, 100, 100 the threshold is 300 / 6 = 50, and
// 60 passes; for 60, 60, 60 it is 30, and 100 fails. Beside pure black only pure black passes.
static bool are_alike(const Colour& first, const Colour& second) {
    const int threshold = (second[0] + second[1] + second[2]) / 6;
    return std::ranges::equal(first, second, [=](int a, int b) { return std::abs(a - b) <= threshold; });
}

namespace {
struct Area {  // that two images have in common
    int width, height;
    Area(const IMX_data_store_t& first, const IMX_data_store_t& second)
        : width(std::min(first.width, second.width)), height(std::min(first.height, second.height)) {}
};
}  // namespace

static bool have_similar_sizes(const IMX_data_store_t& first, const IMX_data_store_t& second) {
    constexpr int most = 10;
    return std::abs(first.width - second.width) <= most && std::abs(first.height - second.height) <= most;
}

// The inner pixels weigh more than those at the reach. Beyond the area, its edge goes on.
static Colour add_up(const IMX_data_store_t& image, const Area& area, int x, int y, int reach) {
    constexpr int inner_weight = 3;
    Colour sums{};
    for (int dy = -reach; dy <= reach; ++dy)
        for (int dx = -reach; dx <= reach; ++dx) {
            // With reach 2 the inner nine pixels count three times and the 16 around them once, 43
            // shares in all. Both images get the same weights, so the sums can be compared without
            // dividing them.
            const int weight = std::max(std::abs(dx), std::abs(dy)) == reach ? 1 : inner_weight;
            const Colour colour =
                ask_colour(image, std::clamp(x + dx, 0, area.width - 1), std::clamp(y + dy, 0, area.height - 1));
            for (std::size_t i = 0; i < sums.size(); ++i) sums[i] += weight * colour[i];
        }
    return sums;
}

int IMX_compare_image(IMX_data_store_t* first, IMX_data_store_t* second, float tolerance, unsigned int mode) {
    constexpr unsigned longest_reach = 2;
    constexpr int least_contrast = 2;
    if (!have_similar_sizes(*first, *second)) {  // the first is the new one
        report_error(QDS::UString::format("Images diff size. old=%d x %d  new=%d x %d .\n", second->width,
                                          second->height, first->width, first->height)
                         .to_locale());
        return -2;
    }
    const Area area(*first, *second);
    const Colour background{first->background_blue, first->background_green, first->background_red};
    const auto shows_something = [&](const Colour& colour) {
        return !std::ranges::equal(colour, background, [](int a, int b) { return std::abs(a - b) < least_contrast; });
    };
    // The mode is how far to look around a differing pixel: 0 accepts no neighbourhood, and
    // anything above 2 works like 2. The minimum is taken while still unsigned, so a huge mode
    // can't turn negative.
    const int farthest = static_cast<int>(std::min(mode, longest_reach));
    const auto look_alike_around = [&](int x, int y) {
        for (int reach = 1; reach <= farthest; ++reach)
            if (are_alike(add_up(*first, area, x, y, reach), add_up(*second, area, x, y, reach))) return true;
        return false;
    };
    int significant = 0, differing = 0;
    for (int y = 0; y < area.height; ++y)
        for (int x = 0; x < area.width; ++x) {
            const Colour colour = ask_colour(*first, x, y);
            significant += shows_something(colour);
            differing += !are_alike(colour, ask_colour(*second, x, y)) && !look_alike_around(x, y);
        }
    // The tolerance is a percentage of the pixels that stand out from the background, not of the
    // whole area. With 1 percent of 250 such pixels, 2.5 is cut to 2: two differing pixels give 0,
    // three give 3.
    return differing > std::trunc(tolerance / 100 * static_cast<float>(significant)) ? differing : 0;
}

// The result has the size of the captured image, and what lies beyond the common area stays black.
// Neither neighbours nor tolerance count here, so pixels can turn white that IMX_compare_image
// lets pass.
int QDS::image_tests::make_difference(const IMX_data_store_t& captured, const IMX_data_store_t& stored, Image* image) {
    constexpr std::array<unsigned char, sizeof(unsigned)> white{255, 255, 255, 0};
    if (!have_similar_sizes(captured, stored)) {
        report_error(UString::format("Images diff size. new=%d x %d  old=%d x %d .\n", captured.width, captured.height,
                                     stored.width, stored.height)
                         .to_locale());
        return 1;
    }
    *image = make_image(captured);
    const Area area(captured, stored);
    for (int y = 0; y < area.height; ++y)
        for (int x = 0; x < area.width; ++x)
            if (!are_alike(ask_colour(captured, x, y), ask_colour(stored, x, y)))
                (*image)->pixels[static_cast<std::size_t>(y) * captured.width + x] = std::bit_cast<unsigned>(white);
    return 0;
}
