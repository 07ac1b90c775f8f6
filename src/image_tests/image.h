// Images as the sequences use them.
#pragma once
#include <memory>
#include <string>

#include "qdutilsint/image_tests/imx.h"

namespace QDS::image_tests {

struct FreeImage {
    void operator()(IMX_data_store_t* image) const { IMX_free_image(image); }
};
using Image = std::unique_ptr<IMX_data_store_t, FreeImage>;

const IMX__interface_s& ask_driver();
Image make_image(IMX_data_store_t like);  // a black one of the same size

// 0, or an error with the image as it was.
int capture(Image* image);
int make_difference(const IMX_data_store_t& captured, const IMX_data_store_t& stored, Image* image);  // white on black

// In image_file.cpp. What can't be compressed is written as it is.
int write_image(const IMX_data_store_t& image, bool compress, const std::string& file);
int read_image(const std::string& file, Image* image);

void report_error(const std::string& message);

}  // namespace QDS::image_tests
