#include "application/window/box.h"

#include <map>

#include "viewkit/dss_view.h"
#include "viewkit/shown.h"
#include "widgetry/uipos.h"

using QDS::RM_entity;
using QDS::Math::Point3;

namespace {

class Box {
public:
    Box(const QDUI_selection_s& selection, const SEL_gesture_s& gesture)
        : m_filter(selection.filter),
          m_deselects(SEL_is_deselect_gesture(gesture.code)),
          m_view(DISPLAY_ask_tag_of_active_vseq(gesture.vseq)),
          m_to_view(MAP_ask_view_space(m_view).inverse()),
          m_from(UIPOS_vdc_to_view(gesture.vseq, gesture.start)),
          m_to(UIPOS_vdc_to_view(gesture.vseq, gesture.position)),
          m_wants_components(m_filter.admits({.type = RM_component})) {}

    std::vector<SEL_selected_object_s> collect() && {
        std::map<tag_t, bool> components;  // whether all of one's own objects are in the box
        for (const DSS_shown_s& shown : DSS_VIEW_ask_shown(m_view)) {
            const bool as_component =
                shown.component && shown.component != CONTEXT_ask_work_occ() && m_wants_components;
            if (as_component)
                components.try_emplace(shown.component, true).first->second &= !!hold(*shown.object, shown);
            if (!as_component || m_deselects) offer_whole(shown);
        }
        for (const auto& [component, inside] : components)
            if (inside) m_objects.push_back({.tag = component, .type = RM_component, .view = m_view});
        return std::move(m_objects);
    }

private:
    // One of its points, when all of them are in the box.
    std::optional<Point3> hold(const RM_entity& object, const DSS_shown_s& shown) const {
        const QDS::Math::Transform to_view = m_to_view(shown.transform);
        std::optional<Point3> last;
        bool inside = true;
        DSS_for_all_points(object, [&](const Point3& point) {
            const Point3 at = to_view(point);
            inside &= is_between(at.x, m_from.x, m_to.x) && is_between(at.y, m_from.y, m_to.y);
            last = point;
        });
        return inside && last ? std::optional(shown.transform(*last)) : std::nullopt;
    }
    static bool is_between(double value, double a, double b) {
        constexpr double tolerance = 1e-7;
        return value >= std::min(a, b) - tolerance && value <= std::max(a, b) + tolerance;
    }

    bool offer(const RM_entity& object, const DSS_shown_s& shown) {
        if (!m_deselects && !m_filter.admits(SEL_make_selected_object(object.tag()))) return false;
        const auto point = hold(object, shown);
        if (!point) return false;
        SEL_selected_object_s entry = SEL_make_selected_object(DSS_ask_object_at({shown.component, object.tag()}));
        entry.point = *point;
        entry.view = m_view;
        m_objects.push_back(entry);
        return true;
    }
    void offer_whole(const DSS_shown_s& shown) {
        if (offer(*shown.object, shown) && !m_deselects) return;
        for (const RM_entity* piece : RM_ask_entities_of_body(shown.object->tag())) offer(*piece, shown);
    }

    const SEL_filter_s& m_filter;
    const bool m_deselects;  // then whatever is selected is meant
    const tag_t m_view;
    const QDS::Math::Transform m_to_view;
    const Point3 m_from, m_to;  // in the view's space
    const bool m_wants_components;
    std::vector<SEL_selected_object_s> m_objects;
};

}  // namespace

std::vector<SEL_selected_object_s> ask_objects_in_box(const QDUI_selection_s& selection, const SEL_gesture_s& gesture) {
    return Box(selection, gesture).collect();
}
