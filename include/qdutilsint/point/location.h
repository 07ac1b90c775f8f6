// Locations: what older commands ask for in place of a point.
#pragma once
#include "corebase/c_msg.h"
#include "qdutilsint/point/options.h"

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

// Asks in the point constructor's dialog, which starts at the last location in this work part. Only RESPONSE_GIVEN
// fills the location; RESPONSE_OK is OK without one. The options may be null; `reset` is as for UI_POINT_construct.
QDUTILSINT_EXPORT response_e LOC_location(char* prompt, bool* reset, LOCATION_OPTIONS* options,
                                          LOCATION_DATA* location);
// The same; the point is the caller's to delete if it is internal.
QDUTILSINT_EXPORT response_e LOC__locate_point(const char* prompt, bool* reset, LOCATION_OPTIONS* options,
                                               LOCATION_DATA* location, tag_t* point, bool keep_journalling,
                                               GIT_rub_fn_t rubber_band);

// ---- Between a request and the point constructor, whose methods have other numbers ----
QDUTILSINT_EXPORT void UI_POINT__apply_location_options(const LOCATION_OPTIONS* overrides,
                                                        const LOCATION_DATA* location, UI_POINT_options_s* options);
QDUTILSINT_EXPORT tag_t UI_POINT__construct_for_location(bool* reset, UI_POINT_options_s* options, int* response);
QDUTILSINT_EXPORT void UI_POINT__fill_location_result(const UI_POINT_options_s* options, LOCATION_DATA* location);
