// The work coordinate system, in which users give and read coordinates.
#pragma once
#include "corebase/archive.h"
#include "numerix/mtx3.h"

struct WCS_s {
    QDS::Math::Point3 origin;
    QDS::Math::Matrix3 axes;
    tag_t csys = NULL_TAG;  // where an object stands for it
};
extern WCS_s wcs;

inline QDS::Math::Point3 map12(const QDS::Math::Point3& in_wcs) {  // to absolute coordinates
    return wcs.origin + (in_wcs - QDS::Math::Point3()) * wcs.axes;
}
inline QDS::Math::Point3 map13(const QDS::Math::Point3& absolute) {  // to work coordinates
    return QDS::Math::Point3() + wcs.axes * (absolute - wcs.origin);
}
// Directions, from work to absolute coordinates and back.
inline QDS::Math::Vector3 mapvwa(const QDS::Math::Vector3& in_wcs) { return in_wcs * wcs.axes; }
inline QDS::Math::Vector3 mapvaw(const QDS::Math::Vector3& absolute) { return wcs.axes * absolute; }
