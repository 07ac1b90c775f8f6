/*
 * Answers for the views of the current layout by their index in DSS_LYT_ask_views, which is asked
 * anew at each call, and hands out the manager in use. The plain manager serves until another is
 * set.
 */
#include "toolshelf/cae_view_manager.h"

#include <map>

#include "viewkit/dss_dvc.h"
#include "viewkit/dss_view.h"
#include "viewkit/layout.h"
#include "widgetry/selection/sel.h"

namespace QDS::CaeUtils {

int IViewManager::GetViewportCount() const { return static_cast<int>(DSS_LYT_ask_views().size()); }

int IViewManager::GetLayoutKind() const {
    static const std::map<std::size_t, LayoutKind> kinds{
        {2, SideBySide}, {3, ThreeViews}, {4, FourViews}, {6, SixViews}, {9, NineViews}};
    const std::vector<tag_t> views = DSS_LYT_ask_views();
    const auto left = [](tag_t view) { return LAYOUT_ask_rectangle(DISPLAY_ask_current_layout(), view).left; };
    // Two views with the same left edge stand one above the other; the number alone would make
    // them SideBySide.
    if (views.size() == 2 && left(views[0]) == left(views[1])) return UpperAndLower;
    return kinds.contains(views.size()) ? kinds.at(views.size()) : OtherLayout;
}

int IViewManager::GetViewportOfView(tag_t view) const {
    const std::vector<tag_t> views = DSS_LYT_ask_views();
    const auto found = std::ranges::find(views, view);
    return found == views.end() ? NoViewport : static_cast<int>(found - views.begin());
}
int IViewManager::GetViewportOfSelection(const QDUI_selection_s& selection) const {
    return GetViewportOfView(DISPLAY_ask_tag_of_active_vseq(selection.gesture.vseq));
}

std::vector<tag_t> IViewManager::GetViews(int address) const {
    const std::vector<tag_t> views = DSS_LYT_ask_views();
    // NoViewport gives an empty list, and so does an index past the last view, such as 1000, the
    // encoded address of viewport 0, index 0.
    if (address < 0 || address >= std::ssize(views)) return {};
    return {views[address]};
}

static IViewManager plain;
static IViewManager* current = &plain;
// The part only decides between a manager and null; the same manager serves them all.
IViewManager* ViewManagerUtils::GetViewManager(const PART_part* part) { return part ? current : nullptr; }
void ViewManagerUtils::SetViewManager(IViewManager* manager) { current = manager ? manager : &plain; }

}  // namespace QDS::CaeUtils
