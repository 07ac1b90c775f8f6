/*
 * Collects the objects that a drag passes when it holds no object itself. Each move is cut into
 * short steps, the nearest object at each step is looked up, and its tag joins the selection's
 * drag_path unless it is there already. The list is emptied when a drag begins, so it can still be
 * read after the last move.
 */
#include "widgetry/gestures/git_path.h"

#include <algorithm>
#include <cmath>

#include "viewkit/dss_dvc.h"
#include "widgetry/selection/sel_area.h"
#include "widgetry/windows/uipos.h"

static bool is_stroke(const QDUI_selection_s& selection) {
    return selection.mask & GIT_GCB_DRAG_PATH && SEL_is_drag_gesture(selection.gesture.code) &&
           !selection.gesture.object.tag;
}

std::optional<GIT_drag_path_s> GIT_ask_drag_path_data(const QDUI_selection_s* selection) {
    if (!is_stroke(*selection)) return {};
    return GIT_drag_path_s{DISPLAY_ask_tag_of_active_vseq(selection->gesture.vseq), selection->drag_path};
}

// Looks under the pointer at points so close that nothing slips through between them.
void GIT__follow_drag_path(QDUI_selection_s* selection, const QDS::Math::Point3& position_before) {
    constexpr double step = SEL_ball_inches / 2 * DSS_DVC_pixels_per_inch, most_steps = 500;
    const SEL_gesture_s& now = selection->gesture;
    if (now.code == SEL_DRAG_BEGIN) selection->drag_path.clear();
    if (!is_stroke(*selection) || now.code == SEL_DRAG_BEGIN) return;
    // A fresh selection does the looking, so the filter of the real one doesn't limit what a
    // stroke passes.
    QDUI_selection_s seeker;
    if (selection->drag_path_filter) selection->drag_path_filter(&seeker.filter);
    const QDS::Math::Vector3 way = now.position - position_before;
    // A move of 2.4 steps is cut into 3 and looked at in 4 places, both ends included. The lower
    // limit avoids dividing by zero when the pointer stood still.
    const int steps = static_cast<int>(std::clamp(std::ceil(std::hypot(way.x, way.y) / step), 1.0, most_steps));
    for (int i = 0; i <= steps; ++i) {
        const auto at = position_before + static_cast<double>(i) / steps * way;
        const auto passed = SEL__nearest(&seeker, UIPOS_in_view(at, now.vseq));
        if (passed && !std::ranges::count(selection->drag_path, passed->tag))
            selection->drag_path.push_back(passed->tag);
    }
}
