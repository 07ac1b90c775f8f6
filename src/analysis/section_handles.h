// The handles of the reference plane: its anchor, an arrow along each axis and an arc about it, with their fields.
#pragma once
#include "qdutilsint/manipulator/manip_data.h"
#include "src/analysis/section_grid.h"
#include "widgetry/git_side.h"

namespace QDS::ModlAOUI {

class SectionHandles final : MANIP_options_s {
public:
    using Moved = std::function<void(const Math::Transform& anchor)>;  // with the plane's axes, in the work part

    SectionHandles(DLG_cb_data_s* dialog, const SectionGrid::Parms& parms, Moved moved);
    SectionHandles(const SectionHandles&) = delete;
    ~SectionHandles();
    void show(const SectionGrid::Parms& parms);
    bool is_anchor(tag_t handle) const { return handle == manip_data->anim_obj.handle(MANIP_HANDLE_ORIGIN); }

private:
    void place(const SectionGrid::Parms& parms);
    void tell();

    const Moved m_moved;
    const GIT_side_selection m_side;
    bool m_is_telling = false;
};

}  // namespace QDS::ModlAOUI
