// The test driver of this application: images of the active window, shown by the desktop.
#include "application/command.h"
#include "application/start.h"
#include "application/window/picture.h"
#include "corebase/cfi.h"
#include "corebase/machine.h"
#include "corebase/session_file.h"
#include "corebase/sm.h"
#include "qdutilsint/image_tests/drivertest.h"
#include "qdutilsint/image_tests/gat_imx.h"
#include "qdutilsint/image_tests/imx.h"
#include "viewkit/cgp.h"
#include "widgetry/windows/desktop.h"

using QDS::Pixelio::Image;
using QDS::Pixelio::Pixel;

// Returns 0 when the image was captured, otherwise the error of the painting, with the output
// pointer untouched. The store and its pixels both come from the SM allocator, so they have to be
// released through it and not with delete.
static int capture(IMX_data_store_t** captured) {
    constexpr int depth = 24, most = 255;
    Image image;
    if (const int error = paint_active_window(&image)) return error;
    // Turns a part of 1 into a level from 0 to 255, rounded to the nearest: 0.5 gives 127.5 + 0.5,
    // so 128.
    const auto level = [](double part) { return static_cast<int>(part * most + 0.5); };
    *captured = new (SM_alloc(sizeof(IMX_data_store_t)))
        IMX_data_store_t{.byte_order = MACH_ask_local_byte_order(),
                         .background_red = level(CGP_background.x),
                         .background_green = level(CGP_background.y),
                         .background_blue = level(CGP_background.z),
                         .depth = depth,
                         .width = image.width,
                         .height = image.height,
                         .data_size = static_cast<int>(image.pixels.size() * sizeof(unsigned)),
                         .pixels = SM_alloc_array<unsigned>(image.pixels.size())};
    auto* bytes = reinterpret_cast<unsigned char*>((*captured)->pixels);
    // Written byte by byte, so the order in memory is the same on every machine: red 255, green
    // 128, blue 0 becomes 0, 128, 255, 0. The fourth byte only fills up the unsigned that each
    // pixel takes.
    for (const auto& [red, green, blue] : image.pixels)
        for (const unsigned char byte : {blue, green, red, std::uint8_t{0}}) *bytes++ = byte;
    return 0;
}

// Reads the layout that capture() writes. Unlike there, 0 means failure here and 1 success.
static int display(IMX_data_store_t* shown) {
    Image image(shown->width, shown->height);
    const auto* bytes = reinterpret_cast<const unsigned char*>(shown->pixels);
    // The image's size sets the number of steps, so the store must hold width times height pixels.
    for (Pixel& pixel : image.pixels) {
        pixel = {bytes[2], bytes[1], bytes[0]};
        bytes += sizeof(unsigned);
    }
    const std::string file = CFI_create_session_file("image", ".png");
    const auto png = to_png(image);
    // No file name, no picture or a failed write all end here, before the desktop is asked to open
    // anything.
    if (file.empty() || !png || CFI_replace_file(file, *png)) return 0;
    // Results up to DESKTOP_last_error are error codes; only a greater one means that the file was
    // opened.
    return DESKTOP_ask_port().Open(file, "file://" + file) > DESKTOP_last_error;
}

// The two functions are registered before the test module is initialised.
static const SessionStep step{{.name = "image tests", .start = [] {
                                   IMX__interface_s driver{.capture = capture, .display = display};
                                   IMX__register_interface(&driver);
                                   GAT_imx_init();
                               }}};

static const Command command{{.name = "Image Comparison Tools",
                              .menu = "Tools > Developer",
                              .help = "Saves what the graphics window shows as a reference, and later tells how many "
                                      "pixels differ from it, and where.",
                              .obstacle = needs_work_part,
                              .run = [] { showDriverTesting(0, nullptr, nullptr); }}};
