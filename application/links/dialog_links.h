// The links that a dialog makes on the way, when the user picks geometry of other parts.
#pragma once
#include "widgetry/selection/sel.h"

// While it lives, one manager serves all who ask, also in the dialogs that are opened meanwhile. The links that nothing
// has come to use go with the outermost.
class DialogLinks {
public:
    DialogLinks();
    ~DialogLinks();
    DialogLinks(const DialogLinks&) = delete;

    // Puts copies in the place of what the last gesture has picked or snapped to in other parts. What is of no kind
    // that can be linked stays. False: a copy was refused, and the gesture is void.
    static bool link_gesture(QDUI_selection_s& selection);
    // Each gesture, before the selection's callback hears of it; unless `always`, only while the user's toggle is on.
    static void link_gestures(QDUI_selection_s& selection, bool always = false);
    // The same for a collector of faces or curves, whose picks in one component share one link.
    static void link_collected(QDUI_selection_s& selection);
    void keep_link_of(tag_t result) { m_result = result; }  // which the dialog's caller has yet to use

private:
    tag_t m_manager = NULL_TAG;  // made when it is first asked for
    tag_t m_result = NULL_TAG;
};
