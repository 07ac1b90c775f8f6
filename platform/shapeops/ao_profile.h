// Sections across a profile, which may be spread over a part of it (MSAO_PARM_s::ask_share).
#pragma once
#include "shapeops/ao.h"

// How much of that part lies before the anchor: half of it, unless the anchor is tied to an end.
inline double AO_ask_share_before_anchor(const MSAO_PARM_s& parms) {
    constexpr int first_end = 2, last_end = 3;
    if (parms.anchor_location == first_end) return 0;
    return parms.anchor_location == last_end ? 1 : 0.5;
}
