// The handles of a grid's outline on the reference plane: the corners and sides of quadrilaterals and triangles, the
// angles and radii of circles.
#pragma once
#include "src/analysis/section_grid.h"
#include "viewkit/disp_obj.h"
#include "widgetry/git_side.h"

namespace QDS::ModlAOUI {

class SectionOutline {
public:
    using Moved = std::function<void(const SectionGrid::Parms& parms)>;

    SectionOutline(DLG_cb_data_s* dialog, const SectionGrid::Parms& parms, Moved moved);
    SectionOutline(const SectionOutline&) = delete;
    ~SectionOutline();
    void show(const SectionGrid::Parms& parms);

private:
    void place();
    bool is_tied(tag_t handle) const;  // the anchor stands at that corner, and moves it
    void follow(const SEL_gesture_s& gesture);

    SectionGrid::Parms m_parms;
    const Moved m_moved;
    const GIT_side_selection m_side;
    tag_t m_root;
    std::vector<Math::Point3> m_places;  // of the handles
    std::vector<tag_t> m_handles;
    std::vector<DISP_OBJ_line_s> m_lines;
};

}  // namespace QDS::ModlAOUI
