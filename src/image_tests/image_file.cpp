// Image files: a record for each field, and one for the pixels. The machine that writes leaves its numbers as they are,
// and whoever reads turns them round.
#include <algorithm>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "corebase/fm.h"
#include "corebase/machine.h"
#include "corebase/text.h"
#include "src/image_tests/image.h"

namespace QDS::image_tests {

using Words = std::vector<unsigned>;
// This order is the file format: record 0 holds the byte order, records 1 to 9 these fields,
// record 10 the pixels. Writer and reader both walk this list, so a change here makes existing
// files unreadable or misread.
static constexpr int IMX_data_store_t::*fields[] = {
    &IMX_data_store_t::background_red, &IMX_data_store_t::background_green, &IMX_data_store_t::background_blue,
    &IMX_data_store_t::compressed,     &IMX_data_store_t::capture_info,     &IMX_data_store_t::depth,
    &IMX_data_store_t::width,          &IMX_data_store_t::height,           &IMX_data_store_t::data_size};
static constexpr std::int64_t most_bytes = 10'000'000;  // of a compressed image, in the file and in memory

// ---- Runs: how many pixels, in the top byte, and their colour below ----
static constexpr int count_shift = 24;
static constexpr unsigned colour_mask = (1U << count_shift) - 1, longest_run = 128;

// A run ends when the colour changes or the count reaches 128, so 300 pixels of one colour become
// three words with the counts 128, 128 and 44. Without equal neighbours there is one word for each
// pixel, so the result is no longer than the input. The top byte of a pixel is lost.
static Words compress(std::span<const unsigned> pixels) {
    Words runs;
    for (const unsigned pixel : pixels) {
        const unsigned colour = pixel & colour_mask;
        const bool goes_on =
            !runs.empty() && (runs.back() & colour_mask) == colour && runs.back() >> count_shift < longest_run;
        // A new run starts with count 0, and the next line counts its first pixel just as it
        // counts later ones.
        if (!goes_on) runs.push_back(colour);
        runs.back() += 1U << count_shift;
    }
    return runs;
}

static bool expand(const Words& runs, std::span<unsigned> pixels) {  // false unless they fill them exactly
    for (const unsigned run : runs) {
        const unsigned count = run >> count_shift;
        // The count is checked against the room left before anything is filled, so a damaged file
        // can't write past the pixels.
        if (count < 1 || count > longest_run || count > pixels.size()) return false;
        std::ranges::fill(pixels.first(count), run & colour_mask);
        pixels = pixels.subspan(count);
    }
    return pixels.empty();
}

// ---- Writing ----
static std::string to_record(std::span<const unsigned> words) {
    return {reinterpret_cast<const char*>(words.data()), words.size_bytes()};
}

int write_image(const IMX_data_store_t& image, bool compressed, const std::string& file) {
    const std::span<const unsigned> pixels(image.pixels, static_cast<std::size_t>(image.width) * image.height);
    // A run needs the top byte for its count, so deeper images are written as they are. So are
    // those above the limit that read_image enforces: 2000 x 1500 pixels take 12,000,000 bytes and
    // stay uncompressed.
    const bool can_be_compressed = image.depth <= count_shift && std::int64_t(pixels.size_bytes()) <= most_bytes;
    IMX_data_store_t header = image;
    // The header is a copy that says what was really done, not what was asked for, because
    // read_image decides by this flag.
    header.compressed = compressed && can_be_compressed;
    const std::string data = header.compressed ? to_record(compress(pixels)) : to_record(pixels);
    // In the file this is the length of the pixel record, which read_image checks; in memory it is
    // the size of the expanded pixels.
    header.data_size = static_cast<int>(data.size());

    // The byte order comes first and is a single character, so it can be read before anyone knows
    // how to read the numbers.
    std::vector<std::string> records{{MACH_ask_local_byte_order()}};
    for (const auto field : fields) records.push_back(to_record({{static_cast<unsigned>(header.*field)}}));
    records.push_back(data);
    return FM_write_file(file, records) ? -1 : 0;
}

// ---- Reading ----
static std::optional<Words> to_words(const std::string& record, bool reversed) {
    Words words(record.size() / sizeof(unsigned));
    // The division rounds down, so a record of 10 bytes gives 2 words, and 8 is not 10: broken
    // words are refused.
    if (record.size() != words.size() * sizeof(unsigned)) return std::nullopt;
    record.copy(reinterpret_cast<char*>(words.data()), record.size());
    if (reversed)
        for (unsigned& word : words) word = __builtin_bswap32(word);
    return words;
}

static bool is_compressed_size(std::int64_t size, const char* complaint) {
    if (size >= 1 && size <= most_bytes) return true;
    report_error(UString::format(complaint, size).to_locale());
    return false;
}

static bool read_header(const std::vector<std::string>& records, bool reversed, IMX_data_store_t* image) {
    for (std::size_t i = 0; i < std::size(fields); ++i) {
        const auto value = to_words(records[i + 1], reversed);
        if (!value || value->size() != 1) return false;
        image->*fields[i] = static_cast<int>(value->front());
    }
    return true;
}

int read_image(const std::string& file, Image* image) {
    const auto records = FM_read_file(file);
    // This check comes first because the code below takes records by position, the fields from 1
    // on and the pixels from the back.
    if (!records || records->size() != std::size(fields) + 2 || records->front().size() != 1) return -1;
    IMX_data_store_t header{.byte_order = records->front().front()};
    const bool reversed = header.byte_order != MACH_ask_local_byte_order();
    const auto data = to_words(records->back(), reversed);
    if (!data || !read_header(*records, reversed, &header)) return -1;

    const bool has_area = header.width > 0 && header.height > 0;
    // The product is formed in 64 bits, since 65536 x 65536 would already overflow an int. A count
    // of 0 stands for a width or height that isn't positive, and is refused below.
    const std::int64_t count = has_area ? std::int64_t{header.width} * header.height : 0;
    // The count can come close to 2 to the 62nd, and four times that doesn't fit. Cutting it to
    // INT32_MAX first avoids this and still leaves a size far above the limit.
    const auto size = static_cast<std::int64_t>(std::min<std::int64_t>(count, INT32_MAX) * sizeof(unsigned));
    if (header.compressed &&
        !(is_compressed_size(size, "READ bad image size=%d.\n") &&
          is_compressed_size(header.data_size, "IMX_ERROR: read_image bad image compressSize=%d.\n")))
        return -1;
    // The checks down to here tie the size to what the file really holds, or for compressed images
    // to the limit, before make_image allocates anything.
    if (!count || std::int64_t{header.data_size} != std::int64_t(records->back().size())) return -1;
    if (!header.compressed && std::int64_t(data->size()) != count) return -1;

    Image read = make_image(header);
    const std::span<unsigned> pixels(read->pixels, static_cast<std::size_t>(count));
    // The pixels go into a local image, so a failed expansion frees it and leaves the caller's
    // image as it was.
    if (!header.compressed)
        std::ranges::copy(*data, pixels.begin());
    else if (!expand(*data, pixels))
        return -1;
    *image = std::move(read);
    return 0;
}

}  // namespace QDS::image_tests
