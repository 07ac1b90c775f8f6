// What the handles of sections are dragged on, and how far they go.
#pragma once
#include "src/analysis/section_grid.h"
#include "widgetry/selection/sel.h"
#include "zelt/bend.h"

namespace QDS::ModlAOUI {

// The reference plane, a face or the profile that sections stand across. Spots there are pairs, as in the settings.
struct SectionGround {
    using Pair = SectionGrid::Parms::Pair;
    using Point = std::optional<Math::Point3>;
    std::function<Point(const Pair& spot)> see = [](auto&) { return Point(); };  // none beyond its ends
    // Where the user points, or exactly the point that a drag has snapped to.
    std::function<std::optional<Pair>(const SEL_gesture_s& gesture)> find = [](auto&) { return std::optional<Pair>(); };

    static SectionGround plane(const SectionGrid::Parms& parms);
    static SectionGround face(tag_t face);  // as the user sees it
    static SectionGround profile(const Zelt::Track& track);
};
bool is_snapped(const SEL_gesture_s& gesture);

// Who owns the handles. The settings are those that the drag has led to.
struct SectionHandlesOwner {
    std::function<void(const SectionGrid::Parms& parms)> moved;
    std::function<double(int modifier)> ask_scale;  // of a drag with these keys: Micro Position
    std::function<void()> took_hold;                // so the other handles have to be let go
};

// A drag is shortened, and with Control it keeps to the direction in which it goes farther.
class SectionDrag {
public:
    SectionDrag() = default;
    SectionDrag(double scale, int modifier) : m_scale(scale), m_keeps_direction(modifier == GIT_control) {}
    SectionGrid::Parms::Pair operator()(const SectionGrid::Parms::Pair& way) const;
    double scale() const { return m_scale; }

private:
    double m_scale = 1;
    bool m_keeps_direction = false;
};

std::string tell_place(const std::string& what, const Math::Point3& in_work_part);  // in work coordinates

}  // namespace QDS::ModlAOUI
