// The links that a dialog makes on the way, when the user picks geometry of other parts.
#pragma once
#include "widgetry/sel.h"

// While it lives, and no newer one does, its manager serves all who ask. The links that nothing has come to use go
// with it.
class DialogLinks {
public:
    DialogLinks();
    ~DialogLinks();
    DialogLinks(const DialogLinks&) = delete;

    // Puts copies in the place of what the last gesture has picked or snapped to in other parts. What is of no kind
    // that can be linked stays. False: a copy was refused, and the gesture is void.
    static bool link_gesture(QDUI_selection_s& selection);
    static void link_gestures(QDUI_selection_s& selection);  // each, before its callback, while the user's toggle is on
    void keep_link_of(tag_t result) { m_result = result; }   // which the dialog's caller has yet to use

private:
    DialogLinks* const m_outer;
    tag_t m_manager = NULL_TAG;  // made when it is first asked for
    tag_t m_result = NULL_TAG;
};
