/*
 * Finds boxes around objects, draws them, and selects by them. Display objects answer with their
 * own extents, other objects with a loose box around the shape that is seen. Selecting by box
 * walks through what a view shows, gathers what the selection accepts and the rule admits, and
 * delivers it as one gesture, so filters and callbacks work as for a pick.
 */
#include "widgetry/gestures/git_box.h"

#include "modelaid/px.h"
#include "numerix/to_zelt.h"
#include "viewkit/dss_temp.h"
#include "viewkit/dss_view.h"
#include "viewkit/shown.h"
#include "widgetry/gestures/git.h"
#include "zelt/bounds.h"

using QDS::Math::Point3;

std::optional<DISP_OBJ_box_s> GIT_get_object_box(tag_t object) {
    if (DISP_OBJ_box_s box; DISP_OBJ_is_display_object(object))
        return DISP_OBJ_ask_extents(object, &box) ? std::optional(box) : std::nullopt;
    const QDS::Zelt::Shape shape = PX_ask_seen_shape(object);
    if (!shape) return {};
    const auto box = QDS::Zelt::loose_box(shape);
    if (!box) return {};
    return DISP_OBJ_box_s{QDS::Math::to_point(box->a), QDS::Math::to_point(box->b)};
}

// The fifth point of an outline repeats the first to close it, so the loop joins four corners, not
// five.
void GIT_draw_temp_display_box(const DISP_OBJ_box_s& box) {
    const auto& [a, b] = box;
    const auto outline = [&](double z) {
        return std::vector<Point3>{{a.x, a.y, z}, {b.x, a.y, z}, {b.x, b.y, z}, {a.x, b.y, z}, {a.x, a.y, z}};
    };
    const std::vector<Point3> bottom = outline(a.z), top = outline(b.z);
    DSS_TEMP_display_polyline(bottom);
    DSS_TEMP_display_polyline(top);
    for (int corner = 0; corner < 4; ++corner) DSS_TEMP_display_polyline({bottom[corner], top[corner]});
}

// With an extent of 2 to 6 and a box of 0 to 5, crossing holds (6 >= 0, 2 <= 5) but inside fails
// (6 > 5). Touching counts as crossing, and a rule other than GIT_inside_or_crossing is taken as
// inside. The low corner must not exceed the high one.
static bool lies_in(const DISP_OBJ_box_s& own, const DISP_OBJ_box_s& box, int rule) {
    const auto along = [&](double Point3::*axis) {
        const double low = own.low.*axis, high = own.high.*axis, first = box.low.*axis, last = box.high.*axis;
        return rule == GIT_inside_or_crossing ? high >= first && low <= last : low >= first && high <= last;
    };
    return along(&Point3::x) && along(&Point3::y) && along(&Point3::z);
}

bool GIT_select_by_box(QDUI_selection_s* selection, int rule, tag_t view, const DISP_OBJ_box_s& box) {
    SEL_gesture_s gesture{.code = SEL_SELECTED_SEVERAL, .vseq = DSS_VIEW_ask_active_vseq_of_tag(view)};
    const auto offer = [&](const QDS::RM_entity& object, const DSS_shown_s& shown) {
        SEL_selected_object_s entry = SEL_make_selected_object(DSS_ask_object_at({shown.component, object.tag()}));
        entry.view = view;
        if (!SEL_ask_refusal(selection, &entry).empty()) return false;
        const auto own = GIT_get_object_box(entry.tag);
        const bool is_found = own && lies_in(*own, box, rule);
        if (is_found) gesture.several.push_back(entry);
        return is_found;
    };
    // A body that is refused or doesn't fit still has its pieces tried, so one that is half
    // outside can yield the faces that lie within.
    for (const DSS_shown_s& shown : DSS_VIEW_ask_shown(view))  // a body stands for its faces and edges
        if (!offer(*shown.object, shown))
            for (const QDS::RM_entity* piece : RM_ask_entities_of_body(shown.object->tag())) offer(*piece, shown);
    return SEL_deliver(selection, gesture).empty();
}
