// The callback list that hears when the work coordinate system has moved. Its call data is the WCS_move_s, or null when
// the system was placed anew.
#pragma once
#include <functional>

#include "corebase/callback.h"
#include "numerix/wcs.h"
#include "viewkit/qd_reason.h"

inline int WCS_changed_reason() {
    constexpr int wcs_changed = 23;
    return QD_REASON_ask_reason_number(wcs_changed);
}

// One step: from where the system was told of last, not from where a drag began. In the displayed part's space.
struct WCS_move_s {
    enum Kind { by_vector, along_x, along_y, along_z, about_x, about_y, about_z, otherwise };
    Kind kind = otherwise;
    QDS::Math::Vector3 vector{};  // that the origin has moved by
    double distance = 0;          // along an axis of the system
    double angle = 0;             // about one through its origin, in degrees
};
WCS_move_s WCS_ask_move(const WCS_s& from, const WCS_s& to);

// What a dialog shows follows the system, so the user may move that while the dialog waits.
class WCS_follower {
public:
    explicit WCS_follower(std::function<void(const WCS_move_s&)> follow);
    WCS_follower(const WCS_follower&) = delete;
    ~WCS_follower();
    static bool is_there();

private:
    std::function<void(const WCS_move_s&)> m_follow;
    CALLBACK_registered_fn_s* const m_registered;
};
