/*
 * Converts positions between model, view and pixels, and puts what the user points at onto a
 * plane. The view number decides both the size of a pixel and the orientation. Projection first
 * brings the pixel position into the model, then slides it along the line of sight, so that it
 * keeps its spot on the screen.
 */
#include "widgetry/windows/uipos.h"

#include <cmath>

#include "numerix/wcs.h"
#include "viewkit/dss_dvc.h"

using QDS::Math::Point3;
using QDS::Math::Vector3;

Point3 UIPOS_view_to_vdc(int vseq, const Point3& point) {
    const double pixel = DSS_ask_length_in_view(vseq, 1 / DSS_DVC_pixels_per_inch);
    return {point.x / pixel, point.y / pixel, point.z};
}
Point3 UIPOS_vdc_to_view(int vseq, const Point3& vdc) {
    const double pixel = DSS_ask_length_in_view(vseq, 1 / DSS_DVC_pixels_per_inch);
    return {vdc.x * pixel, vdc.y * pixel, vdc.z};
}

Point3 MAP_abs_to_vdc(int vseq, const Point3& point) {
    return UIPOS_view_to_vdc(vseq, MAP_model_to_view(DISPLAY_ask_tag_of_active_vseq(vseq), point));
}
Point3 UIPOS_in_view(const Point3& vdc, int vseq) {
    const Point3 point = MAP_view_to_model(DISPLAY_ask_tag_of_active_vseq(vseq), UIPOS_vdc_to_view(vseq, vdc));
    // Who states 4.4 gets no 4.40000000000001 for its way to the device and back.
    const auto round = [](double number) { return std::round(number * 1e10) / 1e10 + 0.0; };
    // -1e-12 rounds to a minus zero, which the added 0.0 turns into a plain zero.
    return {round(point.x), round(point.y), round(point.z)};
}

Point3 UIPOS_project_onto_plane(const Point3& vdc, const Point3& on_plane, const QDS::Math::Matrix3& axes, int vseq) {
    const Point3 seen = UIPOS_in_view(vdc, vseq);
    const Vector3& sight = DSS_VIEW_ask_3x3(DISPLAY_ask_tag_of_active_vseq(vseq)).z;
    const double slope = VEC3_dot(sight, axes.z);
    if (std::abs(slope) < VEC3_length_tolerance) return seen;  // the plane is seen from its side
    // With slope 1, a point 3 below the plane moves by 3 along the sight; with slope 0.5, by 6.
    return seen + (VEC3_dot(on_plane - seen, axes.z) / slope) * sight;
}
Point3 UIPOS_in_wcs_plane(const Point3& vdc, int vseq) {
    return UIPOS_project_onto_plane(vdc, wcs.origin, wcs.axes, vseq);
}
