/*
 * Converts points between model, view and sheet by the view's centre, axes, place and scale.
 * Multiplying by the axes from the left turns into the view, from the right turns back.
 */
#include "viewkit/map.h"

using QDS::Math::Point3;
using QDS::Math::Vector3;

QDS::Math::Transform MAP_ask_view_space(tag_t view) { return {DSS_VIEW_ask(view).centre, DSS_VIEW_ask(view).axes}; }

Point3 MAP_model_to_view(tag_t view, const Point3& point) {
    const DSS_view_s& as = DSS_VIEW_ask(view);
    return Point3() + as.axes * (point - as.centre);
}
Point3 MAP_view_to_model(tag_t view, const Point3& point) {
    const DSS_view_s& as = DSS_VIEW_ask(view);
    return as.centre + (point - Point3()) * as.axes;
}
Point3 MAP_model_point_to_drawing_view(tag_t view, const Point3& point) {
    const DSS_view_s& as = DSS_VIEW_ask(view);
    const Point3 seen = MAP_model_to_view(view, point);
    // Depth is dropped: with scale 2 and place (100, 50), a point seen at (3, 4, 9) lands on (106,
    // 58).
    return as.place + as.scale * Vector3{seen.x, seen.y, 0};
}
Point3 MAP_drawing_to_model(tag_t view, const Point3& point) {
    const DSS_view_s& as = DSS_VIEW_ask(view);
    return MAP_view_to_model(view, {(point.x - as.place.x) / as.scale, (point.y - as.place.y) / as.scale, 0});
}
