// The callback list that hears when the work coordinate system has moved. Its call data is the mover's own.
#pragma once
#include "viewkit/qd_reason.h"

inline int WCS_changed_reason() {
    constexpr int wcs_changed = 23;
    return QD_REASON_ask_reason_number(wcs_changed);
}
