// The automation class for the work coordinate system.
#pragma once
#include "scriptrec/jam.h"

namespace OrvaneOpen {

extern const struct WcsClass {
    JAM_operation<int(const QDS::Math::Point3&, const QDS::Math::Vector3&, const QDS::Math::Vector3&,
                      const QDS::Math::Vector3&)>
        SetOriginAndAxes;
} Wcs;

}  // namespace OrvaneOpen
