// The callback lists that hear of changes of the display. Their call data is a pointer to a tag.
#pragma once
#include "corebase/callback.h"
#include "corebase/om.h"

enum QD_REASON_e {
    QD_REASON_zoom = 3,
    QD_REASON_rotate = 4,
    QD_REASON_views_of_layout = 5,  // with the layout; the others with the view
    QD_REASON_fit = 10,
    QD_REASON_transform = 24,  // any change of a view's sight
    QD_REASON_view_undisplayed = 55
};

inline int QD_REASON_ask_reason_number(int reason) {
    return CALLBACK_add_reason(("QD_REASON " + std::to_string(reason)).c_str());
}
inline void QD_REASON_tell(QD_REASON_e reason, tag_t object) {
    CALLBACK_call_list(QD_REASON_ask_reason_number(reason), &object);
}
