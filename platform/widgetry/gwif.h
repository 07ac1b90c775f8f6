// Fields inside the graphics window.
#pragma once
#include "corebase/om.h"
#include "numerix/vec3.h"

struct MT_gwif_position_s {
    QDS::Math::Point3 anchor;  // in the model
    tag_t view = NULL_TAG;     // where it is seen; none: in the one that the user works in
    int offset[2] = {};        // from there, in pixels
};
