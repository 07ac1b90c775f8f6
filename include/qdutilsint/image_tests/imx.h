// Pictures of the screen for tests of graphics drivers: captured, compared, and kept in files that any machine can
// read. How they are captured and shown, a test driver says.
#pragma once
#include "qdutilsint/export.h"

// Test drivers make these too: the fields keep their order. The record and its pixels come from SM_alloc.
struct IMX_data_store_t {
    char byte_order = 0;  // of the machine that made it (MACH_ask_local_byte_order)
    int background_red = 0, background_green = 0, background_blue = 0;  // from 0 to 255
    int compressed = 0;                                                 // 1: it was so in its file
    int capture_info = 0;                                               // the driver's own
    int depth = 0;                                                      // bits of a pixel
    int width = 0, height = 0;
    int data_size = 0;               // bytes of the pixels: 4 * width * height
    unsigned int* pixels = nullptr;  // by rows; in memory each is blue, green, red and a byte of the driver's own
};

struct IMX__interface_s {                                // what a test driver does. Null functions are not called.
    int (*capture)(IMX_data_store_t** image) = nullptr;  // 0 and a new image
    int (*display)(IMX_data_store_t* image) = nullptr;   // 0: it isn't shown
    void (*unused_3)() = nullptr;
    void (*unused_4)() = nullptr;
    int (*after_display)(IMX_data_store_t* image) = nullptr;  // 0: the user is asked when he has seen enough
    void (*unused_6)() = nullptr;
    void (*unused_7)() = nullptr;
    void (*end_display)(IMX_data_store_t* image) = nullptr;
    void (*unused_9)() = nullptr;
};
QDUTILSINT_EXPORT void IMX__register_interface(IMX__interface_s* table);  // it is copied, in place of the last one

QDUTILSINT_EXPORT int IMX_save_image(IMX_data_store_t** image);  // captures one: 0, or -1 without a driver
QDUTILSINT_EXPORT int IMX_free_image(IMX_data_store_t* image);   // 0, or -1 for null

// The number of pixels that differ; 0 while they are at most so many percent of those that show something in the first
// image; -2 when a side differs by more than 10 pixels. A pixel also counts as equal when the images look alike around
// it: mode 0 looks at the pixel alone, 1 at its neighbours too, 2 also at theirs.
QDUTILSINT_EXPORT int IMX_compare_image(IMX_data_store_t* first, IMX_data_store_t* second, float tolerance,
                                        unsigned int mode);
