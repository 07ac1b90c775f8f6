#include "widgetry/selection/sel_area.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <tuple>

#include "modelaid/px.h"
#include "viewkit/map.h"
#include "viewkit/shown.h"
#include "widgetry/gestures/git_snap.h"
#include "widgetry/selection/sel_intent.h"

using QDS::RM_entity;
using QDS::Math::Point3, QDS::Math::Vector3;

// ---- Areas ----
SEL_area_s::SEL_area_s(tag_t view, const std::vector<Point3>& outline) : m_view(view) {
    for (const Point3& point : outline) m_outline.push_back(MAP_model_to_view(view, point));
}
SEL_area_s SEL_area_s::box(tag_t view, const Point3& corner, const Point3& opposite) {
    const Point3 a = MAP_model_to_view(view, corner), b = MAP_model_to_view(view, opposite);
    SEL_area_s area(view, {});
    area.m_outline = {a, {b.x, a.y, 0}, b, {a.x, b.y, 0}};
    return area;
}

// Each of the box's three directions gives two opposite sides of the outline, which go around by their angles.
SEL_area_s SEL_area_s::around(tag_t view, const Point3& corner, const Point3& opposite) {
    Point3 at = MAP_model_to_view(view, corner);
    std::array sides{MAP_model_to_view(view, {opposite.x, corner.y, corner.z}) - at,
                     MAP_model_to_view(view, {corner.x, opposite.y, corner.z}) - at,
                     MAP_model_to_view(view, {corner.x, corner.y, opposite.z}) - at};
    for (Vector3& side : sides)
        if (side.y < 0) {  // it leads up from the lowest corner
            at = at + side;
            side = -1 * side;
        }
    std::ranges::sort(sides, {}, [](const Vector3& side) { return std::atan2(side.y, side.x); });
    SEL_area_s area(view, {});
    for (const int way : {1, -1})
        for (const Vector3& side : sides) {
            area.m_outline.push_back(at);
            at = at + way * side;
        }
    return area;
}

SEL_area_s SEL_area_s::seen_through(tag_t member) const {
    std::vector<Point3> outline;
    for (const Point3& point : m_outline)
        outline.push_back(MAP_drawing_to_model(member, MAP_view_to_model(m_view, point)));
    return {member, outline};
}

static bool lies_on(const Point3& point, const Point3& from, const Point3& to) {
    constexpr double tolerance = 1e-7;
    const double x = point.x - from.x, y = point.y - from.y, dx = to.x - from.x, dy = to.y - from.y;
    const double square = dx * dx + dy * dy, share = square ? std::clamp((x * dx + y * dy) / square, 0.0, 1.0) : 0;
    return std::abs(x - share * dx) <= tolerance && std::abs(y - share * dy) <= tolerance;
}

// From inside, a ray to the right crosses the outline an odd number of times.
bool SEL_area_s::holds(const Point3& point) const {
    bool inside = false;
    for (std::size_t i = 0; i < m_outline.size(); ++i) {
        const Point3 &from = m_outline[i], &to = m_outline[(i + 1) % m_outline.size()];
        if (lies_on(point, from, to)) return true;
        if ((from.y > point.y) != (to.y > point.y))
            inside ^= point.x < from.x + (point.y - from.y) / (to.y - from.y) * (to.x - from.x);
    }
    return inside;
}

// ---- What is in them ----
static SEL_selected_object_s make_entry(const RM_entity& object, const DSS_shown_s& shown, tag_t view) {
    SEL_selected_object_s entry = SEL_make_selected_object(DSS_ask_object_at({shown.component, object.tag()}));
    entry.view = view;
    return entry;
}

namespace {

class Search {
public:
    Search(const SEL_area_s& area, const SEL_filter_s& filter, bool pieces_too)
        : m_area(area), m_filter(filter), m_pieces_too(pieces_too) {}

    std::vector<SEL_selected_object_s> collect() && {
        const bool wants_components = m_filter.admits({.type = RM_component});
        // Whether all of one's own objects are inside. Datums and analyses count only where there is nothing else.
        std::map<tag_t, bool> components, without_extent;
        const std::vector<DSS_shown_s> all = DSS_VIEW_ask_shown(m_area.view());
        m_objects.reserve(all.size());
        for (const DSS_shown_s& shown : all) {
            const bool as_component = shown.component && shown.component != CONTEXT_ask_work_occ() && wants_components;
            if (as_component) {
                const bool has_extent = shown.object->GetShape() && DSS_ask_datum_symbol(*shown.object).empty();
                auto& those = has_extent ? components : without_extent;
                those.try_emplace(shown.component, true).first->second &= !!hold(*shown.object, shown);
            }
            if (!as_component || m_pieces_too) offer_whole(shown);
        }
        components.merge(without_extent);
        for (const auto& [component, inside] : components)
            if (inside) m_objects.push_back({.tag = component, .type = RM_component, .view = m_area.view()});
        return std::move(m_objects);
    }

private:
    // One of its points, when all of them are inside.
    std::optional<Point3> hold(const RM_entity& object, const DSS_shown_s& shown) const {
        const QDS::Math::Transform to_view = m_to_view(shown.transform);
        std::optional<Point3> last;
        bool inside = true;
        DSS_for_all_points(object, [&](const Point3& point) {
            inside = inside && m_area.holds(to_view(point));
            last = point;
        });
        return inside && last ? std::optional(shown.transform(*last)) : std::nullopt;
    }

    bool offer(const RM_entity& object, const DSS_shown_s& shown) {
        if (!m_filter.admits(SEL_make_selected_object(object.tag()))) return false;
        const auto point = hold(object, shown);
        if (point) m_objects.emplace_back(make_entry(object, shown, m_area.view())).point = *point;
        return point.has_value();
    }
    void offer_whole(const DSS_shown_s& shown) {
        if (offer(*shown.object, shown) && !m_pieces_too) return;
        for (const RM_entity* piece : RM_ask_entities_of_body(shown.object->tag())) offer(*piece, shown);
    }

    const SEL_area_s& m_area;
    const SEL_filter_s& m_filter;
    const bool m_pieces_too;
    const QDS::Math::Transform m_to_view = MAP_ask_view_space(m_area.view()).inverse();
    std::vector<SEL_selected_object_s> m_objects;
};

}  // namespace

std::vector<SEL_selected_object_s> SEL_ask_objects_in_area(const SEL_area_s& area, const SEL_filter_s& filter) {
    return Search(area, filter, false).collect();
}
std::vector<SEL_selected_object_s> SEL_ask_anything_in_area(const SEL_area_s& area) {
    return Search(area, {}, true).collect();
}

// ---- Under the pointer ----
// Spares the kernel all that is plainly to one side of the ball.
static bool comes_near(const RM_entity& object, const QDS::Math::Transform& to_view, const Point3& at, double radius) {
    bool left = true, right = true, below = true, above = true;
    DSS_for_all_corners(object, [&](const Point3& point) {
        const QDS::Math::Vector3 off = to_view(point) - at;
        left &= off.x < -radius;
        right &= off.x > radius;
        below &= off.y < -radius;
        above &= off.y > radius;
    });
    return !(left || right || below || above);
}

static bool gives_point(QDUI_selection_s* selection, const SEL_selected_object_s& entry) {
    SEL_gesture_s pick{SEL_SELECTED, DSS_VIEW_ask_work_vseq()};
    pick.object = entry;
    GIT__infer_snap(*selection, &pick);
    return pick.code == SEL_SNAPPED_POSITION && SEL_ask_snap_refusal(selection, entry).empty();
}

namespace {
template <class Measured> struct Found {
    std::optional<SEL_selected_object_s> entry;
    Measured least;
};
}  // namespace

// The one with the least measure, which is asked of the vector to the object's closest point, in the view's space: of
// the objects that the selection takes, or of those, of whatever kind, that give it a point.
template <class Measure>
static auto find_least(QDUI_selection_s* selection, const Point3& point, bool for_point, Measure measure) {
    const double radius = DSS_ask_length_in_view(DSS_VIEW_ask_work_vseq(), SEL_ball_inches) / 2;
    Found found{{}, measure(QDS::Math::Vector3{radius, 0, 0}, NULL_TAG, radius)};
    const tag_t view = DSS_VIEW_ask_work_view();
    if (!view) return found;
    const QDS::Math::Transform to_view = MAP_ask_view_space(view).inverse();
    const auto offer = [&](const RM_entity& object, const DSS_shown_s& shown) {
        if (!for_point && !selection->filter.admits(SEL_make_selected_object(object.tag())) &&
            !SEL_stands_for_edges(*selection, object.tag()))
            return;
        SEL_selected_object_s entry = make_entry(object, shown, view);
        if (pxclpt_xfrm(point, entry.tag, nullptr, &entry.point)) return;
        const auto measured = measure(to_view(entry.point - point), entry.tag, radius);
        if (!(measured < found.least)) return;
        if (for_point ? gives_point(selection, entry) : SEL_ask_pick_refusal(selection, &entry).empty())
            found = {entry, measured};
    };
    for (const DSS_shown_s& shown : DSS_VIEW_ask_shown(view)) {
        if (!comes_near(*shown.object, to_view(shown.transform), to_view(point), radius)) continue;
        offer(*shown.object, shown);
        for (const RM_entity* piece : RM_ask_entities_of_body(shown.object->tag()))
            if (comes_near(*piece, to_view(shown.transform), to_view(point), radius)) offer(*piece, shown);
    }
    return found;
}

std::optional<SEL_selected_object_s> SEL__nearest(QDUI_selection_s* selection, const Point3& point) {
    return find_least(selection, point, false,
                      [](const QDS::Math::Vector3& off, tag_t, double) { return std::hypot(off.x, off.y); })
        .entry;
}

std::optional<SEL_selected_object_s> SEL_ask_object_at(QDUI_selection_s* selection, const Point3& place) {
    // By tenths of the ball, so that the edge wins on which a place was typed with few digits.
    const auto measure = [](const QDS::Math::Vector3& off, tag_t object, double radius) {
        const QDS::Zelt::Shape shape = object ? PX_ask_seen_shape(object) : nullptr;
        const int kind = shape ? QDS::Zelt::form(shape)->kind : 0;
        return std::tuple(std::floor(10 * VEC3_mag(off) / radius), kind / 1000, VEC3_mag(off));
    };
    constexpr int for_objects = GIT_GCB_SINGLE_SELECTION | GIT_GCB_CLASS_LIKE_SELECTION;
    const auto object = find_least(selection, place, false, measure);
    if (!(selection->mask & GIT_GCB_SNAP)) return object.entry;
    const auto point = find_least(selection, place, true, measure);
    const bool nearer = std::get<0>(point.least) < std::get<0>(object.least);
    const bool object_first = object.entry && selection->mask & for_objects && !nearer;
    return object_first || !point.entry ? object.entry : point.entry;
}
