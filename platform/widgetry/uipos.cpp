#include "widgetry/uipos.h"

#include <cmath>

using QDS::Math::Point3;
using QDS::Math::Vector3;

Point3 UIPOS_view_to_vdc(int vseq, const Point3& point) {
    const double pixel = DSS_ask_length_in_view(vseq, 1 / UIPOS_pixels_per_inch);
    return {point.x / pixel, point.y / pixel, point.z};
}
Point3 UIPOS_vdc_to_view(int vseq, const Point3& vdc) {
    const double pixel = DSS_ask_length_in_view(vseq, 1 / UIPOS_pixels_per_inch);
    return {vdc.x * pixel, vdc.y * pixel, vdc.z};
}

Point3 UIPOS_in_view(const Point3& vdc, int vseq) { return MAP_view_to_model(NULL_TAG, UIPOS_vdc_to_view(vseq, vdc)); }

Point3 UIPOS_project_onto_plane(const Point3& vdc, const Point3& on_plane, const QDS::Math::Matrix3& axes) {
    const tag_t view = DSS_VIEW_ask_work_view();
    const Point3 seen = MAP_view_to_model(view, UIPOS_vdc_to_view(DSS_VIEW_ask_active_vseq_of_tag(view), vdc));
    const Vector3& sight = DSS_VIEW_ask_3x3(view).z;
    const double slope = VEC3_dot(sight, axes.z);
    if (std::abs(slope) < VEC3_length_tolerance) return seen;  // the plane is seen from its side
    return seen + (VEC3_dot(on_plane - seen, axes.z) / slope) * sight;
}
