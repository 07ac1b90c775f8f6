#include "viewkit/dss_octr.h"

#include <cmath>

#include "viewkit/dss_dvc.h"
#include "viewkit/layout.h"
#include "viewkit/map.h"

bool DSS_OCTR_is_point_in_view_frustum(tag_t view, const QDS::Math::Point3& point) {
    const DSS_DVC_window_s window = DSS_DVC_ask_window(DSS_VIEW_ask_window_for_view(view));
    const LAYOUT_rectangle_s place = LAYOUT_ask_rectangle(DISPLAY_ask_active_layout_of_view(view), view);
    const auto half = [view](int pixels, int share) {
        const double inches = pixels / DSS_DVC_pixels_per_inch * share / (2 * LAYOUT_edge);
        return DSS_ask_length_in_view(DSS_VIEW_ask_active_vseq_of_tag(view), inches / 2);
    };
    const QDS::Math::Point3 seen = MAP_model_to_view(view, point);
    return std::abs(seen.x) <= half(window.width, place.right - place.left) &&
           std::abs(seen.y) <= half(window.height, place.top - place.bottom);
}
