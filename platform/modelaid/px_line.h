// Where a line of sight meets a face, as the user sees it in the displayed part.
#pragma once
#include <vector>

#include "corebase/om.h"
#include "numerix/vec3.h"

struct PX_face_hit_s {
    QDS::Math::Point3 point;
    double u, v;  // the face's own parameters
};
// Along the direction. Where the point itself lies on the face, that comes first: a pick knows its depth.
std::vector<PX_face_hit_s> PX_int_face_srf_and_line(tag_t face, const QDS::Math::Point3& point,
                                                    const QDS::Math::Vector3& direction);
