/*
 * Manages how views look at the displayed part and which of them are shown. DSS_VIEW_change checks
 * a new sight, stores it, updates the display objects and tells the QD_REASON lists; automatic
 * refitting and the keeper go through adjust instead, which also sets the framing and doesn't call
 * those lists itself. Fitting takes the box of what is shown, in view space, and derives a centre
 * and a scale from it. The work view follows from the current layout, and a list kept for the
 * session gives displayed views their numbers.
 */
#include "viewkit/dss_view.h"

#include <algorithm>
#include <cmath>

#include "modelstore/part_unit.h"
#include "viewkit/disp_obj.h"
#include "viewkit/display_state.h"
#include "viewkit/dss_dvc.h"
#include "viewkit/dss_xcb.h"
#include "viewkit/layout.h"
#include "viewkit/map.h"
#include "viewkit/qd_reason.h"
#include "viewkit/shown.h"
#include "viewkit/view.h"
#include "viewkit/view_size.h"

using QDS::Math::Point3;
using QDS::Math::Vector3;

// ---- How a view looks at the part ----
bool DSS_VIEW_is_sound(const DSS_view_s& as) {
    // A scale that is not a number fails both comparisons, and one bad coordinate of the place
    // makes the whole length not finite.
    return as.scale >= DSS_least_scale && as.scale <= DSS_most_scale && std::isfinite(VEC3_mag(as.place - Point3())) &&
           QDS::Math::Transform{as.centre, as.axes}.is_sound();
}

const DSS_view_s& DSS_VIEW_ask(tag_t tag) {
    static const DSS_view_s none;
    const auto* view = TAG_ask<VIEW_view>(tag);
    // An unknown tag falls back to the work view, and without one to a default sight of scale 1.
    if (!view) view = TAG_ask<VIEW_view>(DSS_VIEW_ask_work_view());
    return view ? view->GetSight() : none;
}

bool DSS_VIEW_change(tag_t tag, const DSS_view_s& as) {
    auto* view = TAG_ask<VIEW_view>(tag);
    if (!view || !DSS_VIEW_is_sound(as)) return false;
    // Compared before the new sight is stored, as the old one is gone afterwards. The transform
    // list is told in any case, also when only the centre has moved.
    const bool turns = as.axes != view->GetSight().axes, zooms = as.scale != view->GetSight().scale;
    view->SetSight(as);
    DISP_OBJ_update_all_objects();
    if (turns) QD_REASON_tell(QD_REASON_rotate, tag);
    if (zooms) QD_REASON_tell(QD_REASON_zoom, tag);
    QD_REASON_tell(QD_REASON_transform, tag);
    return true;
}

// An inch in the part's own units, which lets sizes on the screen be compared with sizes of the
// model.
static double ask_inch(tag_t part) { return PART_inch / PART_ask_millimetres(part); }

// ---- Fitting ----
static DSS_view_s find_fit(tag_t view, double share, bool exactly) {
    const Point3 origin = MAP_model_to_view(view, Point3());  // for a part that shows nothing yet
    const auto [low, high] = DSS_VIEW_ask_box_of_shown(view, exactly).value_or(DISP_OBJ_box_s{origin, origin});
    const auto [width, height] = DSS_ask_size_on_screen(view);
    const double inch = share * ask_inch(PART_ask_part_of_object(view));
    const Vector3 size = high - low;
    DSS_view_s as = DSS_VIEW_ask(view);
    // The middle of the box is in view space; multiplying by the axes from the right turns it back
    // into model space, where the centre is kept.
    as.centre = as.centre + (low + 0.5 * size - Point3()) * as.axes;
    // The tighter direction decides. With an inch of 1 and a share of 1, a box of 20 by 3 on a
    // screen of 10 by 8 gives 2, and so a scale of 0.5. Depth doesn't count.
    const double tightness = std::max(size.x / (inch * width), size.y / (inch * height));
    // A box without width and height, such as that of an empty part, only moves the centre; the
    // scale stays, and nothing is divided by zero.
    if (std::max(size.x, size.y) > VEC3_length_tolerance)
        as.scale = std::clamp(1 / tightness, DSS_least_scale, DSS_most_scale);
    return as;
}

static double ask_usual_share(tag_t view) {
    constexpr double share_for_paper = 0.95;
    return VIEW_ask_type(view) == VIEW_sheet ? share_for_paper : base_Display_GetFitPercent();
}
void DSS_fit_view_percent(tag_t tag, double share) {
    auto* view = TAG_ask<VIEW_view>(tag);
    if (!view || VIEW_is_drafting_member(tag) || !DSS_VIEW_change(tag, find_fit(tag, share, true))) return;
    // Only a fit to the usual share marks the view as fitted, which lets DSS_VIEW_keep_fitted go
    // on with it. The exact comparison works for DSS_VIEW_fit because it passes on the result of
    // the same function.
    if (share == ask_usual_share(tag)) view->Adjust(view->GetSight(), VIEW_fitted);
    QD_REASON_tell(QD_REASON_fit, tag);
}
void DSS_VIEW_fit(tag_t view) { DSS_fit_view_percent(view, ask_usual_share(view)); }

// No other view that goes with this one moves.
static void adjust(VIEW_view* view, const DSS_view_s& as, VIEW_framing_e framing) {
    // Nothing checks the sight here as DSS_VIEW_change does, so callers must pass one that is
    // already sound.
    view->Adjust(as, framing);
    DISP_OBJ_update_all_objects();
    DSS_XCB_tell_of_view();
}

void DSS_VIEW_keep_fitted(const std::vector<tag_t>& views, bool exactly) {
    for (const tag_t tag : views) {
        auto* view = TAG_ask<VIEW_view>(tag);
        if (!view || VIEW_is_drafting_member(tag) || view->GetFraming() == VIEW_moved) continue;
        // The axes must be set before find_fit runs, since the box that it measures depends on how
        // the view is turned.
        if (view->GetFraming() == VIEW_untouched && view->IsStandard() && view->name.get() == "Work")
            view->Adjust(  // so that one recognises the part
                {.axes = DSS_VIEW_ask_3x3(ES_find_existing_view(PART_ask_part_of_object(tag), "Trimetric"))},
                VIEW_fitted);
        adjust(view, find_fit(tag, ask_usual_share(tag), exactly), VIEW_fitted);
    }
}

DSS_VIEW_keeper::DSS_VIEW_keeper(const std::vector<tag_t>& views) {
    for (const tag_t tag : views)
        if (const auto* view = TAG_ask<VIEW_view>(tag)) m_before.push_back({tag, view->GetSight(), view->GetFraming()});
}
DSS_VIEW_keeper::~DSS_VIEW_keeper() {
    for (const auto& [tag, as, framing] : m_before)
        if (auto* view = TAG_ask<VIEW_view>(tag); view && view->GetSight() != as) adjust(view, as, framing);
}

Vector3 DSS_VIEW_ask_translation(tag_t view) {
    const DSS_view_s& as = DSS_VIEW_ask(view);
    // With unturned axes and a centre at (5, 0, 0), the origin lies at (-5, 0, 0).
    return as.axes * (Point3() - as.centre);
}
double DSS_VIEW_ask_scale_with_zoom(tag_t view) {
    const double scale = DSS_VIEW_ask(view).scale;
    const auto layouts =
        VIEW_is_drafting_member(view) ? LAYOUT_ask_layouts_containing_view(view) : std::vector<tag_t>();
    // A member view is scaled on its sheet and the sheet on the screen, so the two multiply: 0.5
    // on a sheet shown at 3 gives 1.5. The sheet is taken to be the first view of the layout.
    return layouts.empty() ? scale : scale * DSS_VIEW_ask(DSS_LYT_ask_list_of_views(layouts.front()).front()).scale;
}
double DSS_ask_length_in_view(int vseq, double inches) {
    const tag_t view = DISPLAY_ask_tag_of_active_vseq(vseq);
    // At a scale of 4, one inch on the screen covers a quarter of an inch of the model. A number
    // that stands for no displayed view falls back to the root part's units and the work view's
    // scale.
    return inches * ask_inch(view ? PART_ask_part_of_object(view) : CONTEXT_ask_root_part()) /
           DSS_VIEW_ask_scale_with_zoom(view);
}

// ---- The views that are shown ----
tag_t DSS_VIEW_ask_work_view() { return LAYOUT_ask_current_work_view(DISPLAY_ask_current_layout()); }

QDS::Listeners<std::function<void(tag_t)>>& DSS_VIEW_work_view_listeners() {
    static auto& listeners = *new QDS::Listeners<std::function<void(tag_t)>>;
    return listeners;
}
void DSS_VIEW_change_work_layout(tag_t layout) {
    if (!layout || layout == DISPLAY_ask_current_layout()) return;
    DISPLAY_set_current_layout(layout);
    // Told after the layout has been set, because the work view is looked up through the current
    // layout.
    DSS_VIEW_work_view_listeners().tell(DSS_VIEW_ask_work_view());
}
bool DSS_VIEW_change_work_view(tag_t view) {
    const tag_t layout = DISPLAY_ask_active_layout_of_view(view);
    if (!layout || PART_ask_part_of_object(view) != CONTEXT_ask_root_part()) return false;
    if (view == DSS_VIEW_ask_work_view()) return true;
    // The layout gets its work view before it becomes current, so that it never becomes current
    // with the former one. Listeners hear of it last, and not at all if the view was the work view
    // already.
    if (view != LAYOUT_ask_current_work_view(layout)) LAYOUT_set_work_view(layout, view);
    DISPLAY_set_current_layout(layout);
    DSS_VIEW_work_view_listeners().tell(view);
    return true;
}

bool DSS_VIEW_is_displayed(tag_t view) { return DISPLAY_ask_active_layout_of_view(view); }
std::vector<tag_t> DSS_VIEW_ask_list_of_views() {
    std::vector<tag_t> views;
    for (const int window : DSS_DVC_GetWindowsForPart(CONTEXT_ask_root_part()))
        for (const tag_t view : DSS_LYT_ask_list_of_views(DSS_DVC_ask_layout_for_device(window)))
            if (!std::ranges::count(views, view)) views.push_back(view);
    return views;
}
std::vector<tag_t> DSS_LYT_ask_views() { return DSS_LYT_ask_list_of_views(DISPLAY_ask_current_layout()); }
bool DSS_LYT_is_drawing() { return LAYOUT_is_drawing(DISPLAY_ask_current_layout()); }

// Nothing is ever removed, so a view that is closed and displayed again gets its old number back.
static auto& numbered = *new std::vector<tag_t>;  // in the order in which they were first asked for

int DSS_VIEW_ask_active_vseq_of_tag(tag_t view) {
    if (!DSS_VIEW_is_displayed(view)) return 0;
    auto place = std::ranges::find(numbered, view);
    // Inserting may move the vector's storage, so the place is taken anew from the result. The
    // first view asked for gets 1, the next new one 2.
    if (place == numbered.end()) place = numbered.insert(place, view);
    return static_cast<int>(place - numbered.begin()) + 1;
}
tag_t DISPLAY_ask_tag_of_active_vseq(int vseq) {
    // Numbers start at 1 and places at 0. A view that is no longer displayed keeps its place in
    // the list but is answered as a null tag.
    const bool known = vseq > 0 && vseq <= static_cast<int>(numbered.size());
    return known && DSS_VIEW_is_displayed(numbered[vseq - 1]) ? numbered[vseq - 1] : NULL_TAG;
}
