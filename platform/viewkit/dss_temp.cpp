#include "viewkit/dss_temp.h"

#include <algorithm>

#include "tracer/evc.h"

using QDS::Math::Point3;

void DSS_TEMP_display_cone_head(const Point3& at, const QDS::Math::Vector3& direction, const DSS_style_s& style) {
    DSS_ask_picture().push_back({DSS_primitive_s::arrow, {at, at + direction}, style});
}

void DSS_TEMP_display_objects(int count, const tag_t* objects, const DSS_style_s& style) {
    constexpr int pieces = 16;
    for (int i = 0; i < count; ++i) {
        double limits[2];
        if (EVC_ask_curve_limits(objects[i], limits)) continue;
        std::vector<Point3> points(pieces + 1);
        for (int piece = 0; piece <= pieces; ++piece)
            EVC_evaluate(objects[i], limits[0] + piece * (limits[1] - limits[0]) / pieces, &points[piece]);
        DSS_ask_picture().push_back({DSS_primitive_s::line, points, style});
    }
}

void DSS_TEMP_display_text(const std::string& text, const Point3& at, const DSS_style_s& style) {
    DSS_ask_picture().push_back({DSS_primitive_s::text, {at}, style, text});
}

void DSS_TEMP_erase() {
    std::erase_if(DSS_ask_picture(), [](const DSS_primitive_s& primitive) { return !primitive.object; });
}
