// Positions in the graphics window. Device coordinates are pixels from the middle of a view, to the right and up; z
// keeps the depth, so that the way back is exact.
#pragma once
#include "viewkit/map.h"

QDS::Math::Point3 UIPOS_view_to_vdc(int vseq, const QDS::Math::Point3& point);
QDS::Math::Point3 UIPOS_vdc_to_view(int vseq, const QDS::Math::Point3& vdc);

// Between the displayed part and the device. A number that no displayed view has stands for the work view.
QDS::Math::Point3 MAP_abs_to_vdc(int vseq, const QDS::Math::Point3& point);
QDS::Math::Point3 UIPOS_in_view(const QDS::Math::Point3& vdc, int vseq);
// Where the user sees a position on a plane, given by a point and axes of which the third is its normal. On a plane
// that is seen from its side, it is the position itself.
QDS::Math::Point3 UIPOS_project_onto_plane(const QDS::Math::Point3& vdc, const QDS::Math::Point3& on_plane,
                                           const QDS::Math::Matrix3& axes, int vseq = 0);
QDS::Math::Point3 UIPOS_in_wcs_plane(const QDS::Math::Point3& vdc, int vseq);  // that of its X and Y
