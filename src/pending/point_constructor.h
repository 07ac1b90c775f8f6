#pragma once
#include "corebase/c_msg.h"
#include "qdutilsint/legacy/points.h"

struct LOCATION_OPTIONS {
    bool require_change, no_temp_marker;
    // What is taken from the location, rather than from the last request.
    bool overrideBaseMethod, overrideBasePt, overrideOffsetMethod, overrideOffset, overrideAngle;
};
struct LOCATION_DATA {
    QDS::Math::Point3 point{};  // with its offset, in absolute coordinates
    int base_method = 0, offset_method = 0;
    QDS::Math::Point3 base_point{};
    QDS::Math::Vector3 offset{};
    double angle = 0;  // on an arc
    int view = 0;      // in which it was picked
    tag_t selected_object = NULL_TAG, second_object = NULL_TAG;
};
inline void LOC_defaultOptions(LOCATION_OPTIONS* options) { *options = {}; }

QDUTILSINT_EXPORT response_e LOC__locate_point(const char* prompt, bool* reset, LOCATION_OPTIONS* options,
                                               LOCATION_DATA* location, tag_t* point, bool keep_journalling,
                                               GIT_rub_fn_t rubber_band);
