// What lies in a part of a view: in a box, in a polygon, or under the pointer.
#pragma once
#include <optional>

#include "widgetry/selection/sel.h"

// An outline as one view shows it, with all that is behind it and before it. Its points are in the displayed part.
class SEL_area_s {
public:
    SEL_area_s(tag_t view, const std::vector<QDS::Math::Point3>& outline);  // the last point is joined to the first
    // Drawn on the screen from corner to corner, or around a box in space.
    static SEL_area_s box(tag_t view, const QDS::Math::Point3& corner, const QDS::Math::Point3& opposite);
    static SEL_area_s around(tag_t view, const QDS::Math::Point3& corner, const QDS::Math::Point3& opposite);

    tag_t view() const { return m_view; }
    SEL_area_s seen_through(tag_t member) const;  // of one on a sheet: the same outline in a view that lies there
    bool holds(const QDS::Math::Point3& in_view_space) const;  // the outline belongs to it

private:
    tag_t m_view;
    std::vector<QDS::Math::Point3> m_outline;  // in the view's space
};

// What the filter admits and lies wholly inside: a component before its bodies, a body before its faces.
std::vector<SEL_selected_object_s> SEL_ask_objects_in_area(const SEL_area_s& area, const SEL_filter_s& filter);
std::vector<SEL_selected_object_s> SEL_ask_anything_in_area(const SEL_area_s& area);  // wholes and pieces alike

constexpr double SEL_ball_inches = 0.25;  // on the screen: the diameter within which the pointer hits
// Of what the selection would take within the ball around a point, as the work view shows it, the nearest.
std::optional<SEL_selected_object_s> SEL__nearest(QDUI_selection_s* selection, const QDS::Math::Point3& point);
// Of what it would take within that distance of a place, in any depth: a point before a curve, that before a face.
// Where it snaps to points, what gives one counts as well, after the objects that it takes.
std::optional<SEL_selected_object_s> SEL_ask_object_at(QDUI_selection_s* selection, const QDS::Math::Point3& place);
