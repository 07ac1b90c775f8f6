// The numbered routines' requests for a position on the screen. Cues and options: widgetry/gestures/gt.h.
#pragma once
#include "widgetry/gestures/gt.h"

struct GT_position_s {
    int response;               // the rest holds with RESPONSE_GIVEN
    tag_t view = NULL_TAG;      // in which it was indicated
    QDS::Math::Point3 point{};  // in the displayed part, on the line of sight
};
// With the rubber band that waits for it, if any (widgetry/gestures/git_rub.h).
GT_position_s gt131(const C_MSG_PTR& cue, int options);

enum GT_band_e { GT_line_band = 1, GT_rectangle_band = 6 };
GT_position_s gt139(const C_MSG_PTR& cue, int options, GT_band_e band, const QDS::Math::Point3& from);
