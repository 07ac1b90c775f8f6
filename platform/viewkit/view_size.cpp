#include "viewkit/view_size.h"

#include "viewkit/dss_dvc.h"

DSS_size_on_screen_s DSS_ask_size_on_screen(tag_t view, tag_t layout) {
    constexpr double unit = 1 / (2.0 * LAYOUT_edge * DSS_DVC_pixels_per_inch);
    const DSS_DVC_window_s window = DSS_DVC_ask_window(DISPLAY_ask_device_for_layout(layout));
    const LAYOUT_rectangle_s place = LAYOUT_ask_rectangle(layout, view);
    return {unit * window.width * (place.right - place.left), unit * window.height * (place.top - place.bottom)};
}
DSS_size_on_screen_s DSS_ask_size_on_screen(tag_t view) {
    return DSS_ask_size_on_screen(view, DISPLAY_ask_active_layout_of_view(view));
}
