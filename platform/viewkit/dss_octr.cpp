/*
 * Tells whether a model point falls within a view's rectangle: its view-space x and y, not its
 * depth, are compared with half the screen size in model lengths.
 */
#include "viewkit/dss_octr.h"

#include <cmath>

#include "viewkit/map.h"
#include "viewkit/view_size.h"

bool DSS_OCTR_is_point_in_view_frustum(tag_t view, const QDS::Math::Point3& point) {
    const auto [width, height] = DSS_ask_size_on_screen(view);
    const QDS::Math::Point3 seen = MAP_model_to_view(view, point);
    const double inch = DSS_ask_length_in_view(DSS_VIEW_ask_active_vseq_of_tag(view), 1);
    return std::abs(seen.x) <= inch * width / 2 && std::abs(seen.y) <= inch * height / 2;
}
