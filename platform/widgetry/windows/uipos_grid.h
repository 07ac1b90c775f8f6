// Positions on planes, caught by the grid of the work plane.
#pragma once
#include "widgetry/windows/uipos.h"

struct UIPOS_grid_s {  // of the session
    bool shown = false;
    double spacing = 0;  // 0: it catches nothing
};
UIPOS_grid_s& UIPOS_grid();

// The place that the user has stated, wherever it lies; caught by the grid along the first two axes.
QDS::Math::Point3 UIPOS_in_view_with_snap(const QDS::Math::Point3& vdc, int vseq, const QDS::Math::Matrix3& axes);
// On the plane of the first two axes, where the grid's steps are counted from the work coordinate system's origin.
QDS::Math::Point3 UIPOS_in_plane_with_snap(const QDS::Math::Point3& vdc, int vseq, const QDS::Math::Point3& on_plane,
                                           const QDS::Math::Matrix3& axes);
// On the plane of the work coordinate system, caught by the grid if it is to snap. False where the view shows that
// plane from its side: then it is the position itself.
bool UIPOS_project_onto_wcs_plane(const QDS::Math::Point3& vdc, int vseq, bool snap, QDS::Math::Point3* point);
