// Pictures of what a window shows. They are painted when they are asked for.
#pragma once
#include <optional>

#include "corebase/om.h"
#include "numerix/vec3.h"
#include "pixelio/image.h"

constexpr QDS::Math::Vector3 CGP_background{0.93, 0.95, 0.97};  // of windows: red, green and blue

struct CGP_raster_attributes_s {
    // In pixels; 0: the window's. What is seen is scaled to fit, and more is seen where the proportions differ. A
    // larger picture is a finer one; in a smaller one lines and texts keep their size, so that they can still be seen.
    int width = 0, height = 0;
    tag_t view = NULL_TAG;                           // only this one, over the whole picture; no member view
    std::optional<QDS::Math::Vector3> background{};  // red, green and blue from 0 to 1, in place of the window's
    bool model_only = false;                         // without highlights, and what dialogs have drawn
};

enum { CGP_nothing_shown = 1145001, CGP_bad_size, CGP_no_font };
// 0, or an error code with the image as it was.
[[nodiscard]] int CGP_create_raster_image(int window, const CGP_raster_attributes_s& attributes,
                                          QDS::Pixelio::Image* image);
