/*
 * Gathers the three axes into one orientation and sets the work coordinate system by it.
 */
#include "scriptrec/wcs.h"

#include "modelaid/wcs_set.h"

namespace OrvaneOpen {

const WcsClass Wcs{
    {"OrvaneOpen.Wcs.SetOriginAndAxes", [](const auto& origin, const auto& x, const auto& y, const auto& z) {
         WCS_set_origin_and_orientation(origin, {x, y, z});
         return 0;
     }}};

}  // namespace OrvaneOpen
