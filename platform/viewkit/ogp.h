// The overlay, on which rubber bands are drawn: lines in one view, with their points in the displayed part.
#pragma once
#include <vector>

#include "numerix/vec3.h"

void OGP_polyline(int vseq, const std::vector<QDS::Math::Point3>& points);
inline void OGP_line(int vseq, const QDS::Math::Point3& from, const QDS::Math::Point3& to) {
    OGP_polyline(vseq, {from, to});
}
void OGP_erase();
