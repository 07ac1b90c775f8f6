// The work coordinate system, in which users give and read coordinates.
#pragma once
#include "numerix/mtx3.h"

struct WCS_s {
    QDS::Math::Point3 origin;
    QDS::Math::Matrix3 axes;
};
extern WCS_s wcs;

inline QDS::Math::Point3 map12(const QDS::Math::Point3& in_wcs) {  // to absolute coordinates
    return wcs.origin + (in_wcs - QDS::Math::Point3()) * wcs.axes;
}
