#include <csetjmp>
#include <cstdio>
#include <cstdlib>

#include "pixelio/image.h"
// It needs the standard headers before it.
#include <jpeglib.h>

namespace QDS::Pixelio {
namespace {

// Left to itself, the library ends the process at an error, and paints grey what is damaged.
struct Errors : jpeg_error_mgr {
    Errors() {
        jpeg_std_error(this);
        error_exit = [](j_common_ptr codec) { std::longjmp(static_cast<Errors*>(codec->err)->way_out, 1); };
        emit_message = [](j_common_ptr codec, int level) {
            if (level < 0) codec->err->error_exit(codec);
        };
    }
    std::jmp_buf way_out;
};

// The jump skips destructors, so all that has one belongs to the callers of these two.
bool compress(jpeg_compress_struct& codec, Errors& errors, const Image& image, unsigned char** bytes,
              unsigned long* size) {
    codec.err = &errors;
    if (setjmp(errors.way_out)) return false;
    jpeg_create_compress(&codec);
    jpeg_mem_dest(&codec, bytes, size);
    codec.image_width = image.width;
    codec.image_height = image.height;
    codec.input_components = sizeof(Pixel);
    codec.in_color_space = JCS_RGB;
    jpeg_set_defaults(&codec);
    jpeg_start_compress(&codec, TRUE);
    while (codec.next_scanline < codec.image_height) {
        auto* row = const_cast<JSAMPROW>(image.at(0, static_cast<int>(codec.next_scanline)).data());
        jpeg_write_scanlines(&codec, &row, 1);
    }
    jpeg_finish_compress(&codec);
    return true;
}

bool decompress(jpeg_decompress_struct& codec, Errors& errors, std::string_view bytes, Image& image) {
    codec.err = &errors;
    if (setjmp(errors.way_out)) return false;
    jpeg_create_decompress(&codec);
    jpeg_mem_src(&codec, reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());
    jpeg_read_header(&codec, TRUE);
    if (!is_size(codec.image_width, codec.image_height)) return false;
    codec.out_color_space = JCS_RGB;
    jpeg_start_decompress(&codec);
    image = Image(static_cast<int>(codec.output_width), static_cast<int>(codec.output_height));
    while (codec.output_scanline < codec.output_height) {
        JSAMPROW row = image.at(0, static_cast<int>(codec.output_scanline)).data();
        jpeg_read_scanlines(&codec, &row, 1);
    }
    jpeg_finish_decompress(&codec);
    return true;
}

}  // namespace

std::optional<std::string> to_jpeg(const Image& image) {
    if (!is_size(image.width, image.height)) return {};
    jpeg_compress_struct codec{};
    Errors errors;
    unsigned char* bytes = nullptr;
    unsigned long size = 0;
    std::optional<std::string> file;
    if (compress(codec, errors, image, &bytes, &size)) file.emplace(bytes, bytes + size);
    jpeg_destroy_compress(&codec);
    std::free(bytes);
    return file;
}

std::optional<Image> from_jpeg(std::string_view bytes) {
    jpeg_decompress_struct codec{};
    Errors errors;
    Image image;
    const bool good = decompress(codec, errors, bytes, image);
    jpeg_destroy_decompress(&codec);
    if (!good) return {};
    return image;
}

}  // namespace QDS::Pixelio
