#include "viewkit/so_temp.h"

#include <map>

#include "modelaid/px.h"
#include "spacework/dirr.h"
#include "viewkit/dss_temp.h"
#include "viewkit/layout.h"
#include "viewkit/map.h"

using QDS::Math::Point3, QDS::Math::Vector3;

static auto& labels = *new std::map<tag_t, int>;

static void show(tag_t object, const Point3& at, const Vector3& direction, tag_t view = NULL_TAG) {
    SO_temp_display_delete(object);
    const DSS_TEMP_label label(labels[object] = DSS_TEMP_new_label());
    DSS_TEMP_display_cone_head(at, direction, {}, view);
}

static DIRR_value_s as_seen(tag_t direction) {
    const QDS::Math::Transform seen = PX_ask_seen_transform(direction);
    const auto& [origin, vector] = SO_ask_own_value<DIRR_value_s>(direction);
    return {seen(origin), seen(vector)};
}

void DIRR_temp_display(tag_t direction) {
    const auto [origin, vector] = as_seen(direction);
    show(direction, origin, vector);
}

static tag_t ask_sheet(tag_t member_view) {
    for (const tag_t layout : LAYOUT_ask_layouts_containing_view(member_view))
        if (LAYOUT_is_drawing(layout)) return DSS_LYT_ask_list_of_views(layout).front();
    return NULL_TAG;
}

void DIRR_temp_display_on_drawing(tag_t direction, tag_t member_view) {
    const auto [origin, vector] = as_seen(direction);
    const Point3 from = MAP_model_point_to_drawing_view(member_view, origin);
    Vector3 on_sheet = MAP_model_point_to_drawing_view(member_view, origin + vector) - from;
    VEC3_unitize(on_sheet);
    show(direction, from, on_sheet, ask_sheet(member_view));
}

void AXIS_temp_display(tag_t axis) {
    const QDS::Math::Transform seen = PX_ask_seen_transform(axis);
    const auto& [point, direction] = SO_ask_own_value<AXIS_value_s>(axis);
    show(axis, seen(point), seen(direction));
}

void SO_temp_display_delete(tag_t object) {
    if (const auto label = labels.extract(object)) DSS_TEMP_delete_by_label(label.mapped());
}
