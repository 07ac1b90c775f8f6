#include "viewkit/view_size.h"

#include "viewkit/dss_dvc.h"

DSS_size_on_screen_s DSS_ask_size_on_screen(tag_t view, tag_t layout) {
    const DSS_DVC_window_s window = DSS_DVC_ask_window(DISPLAY_ask_device_for_layout(layout));
    const LAYOUT_rectangle_s place = LAYOUT_ask_rectangle(layout, view);
    const auto inches = [](int pixels, int share) {
        return pixels / DSS_DVC_pixels_per_inch * share / (2 * LAYOUT_edge);
    };
    return {inches(window.width, place.right - place.left), inches(window.height, place.top - place.bottom)};
}
DSS_size_on_screen_s DSS_ask_size_on_screen(tag_t view) {
    return DSS_ask_size_on_screen(view, DISPLAY_ask_active_layout_of_view(view));
}
