// Positions in the graphics window. Device coordinates are pixels from the middle of a view, to the right and up; z
// keeps the depth, so that the way back is exact.
#pragma once
#include "viewkit/map.h"

constexpr double UIPOS_pixels_per_inch = 96;

QDS::Math::Point3 UIPOS_view_to_vdc(int vseq, const QDS::Math::Point3& point);
QDS::Math::Point3 UIPOS_vdc_to_view(int vseq, const QDS::Math::Point3& vdc);
QDS::Math::Point3 UIPOS_in_view(const QDS::Math::Point3& vdc, int vseq);  // the point of the displayed part
// Where the user sees a point of the work view on a plane, given by a point and axes of which the third is its normal.
QDS::Math::Point3 UIPOS_project_onto_plane(const QDS::Math::Point3& vdc, const QDS::Math::Point3& on_plane,
                                           const QDS::Math::Matrix3& axes);
