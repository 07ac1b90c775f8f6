// The handles of the reference plane: its anchor, an arrow along each axis and an arc about it, with their fields.
#pragma once
#include "qdutilsint/manipulator/manip_data.h"
#include "src/analysis/section_ground.h"
#include "widgetry/gestures/git_side.h"

namespace QDS::ModlAOUI {

struct SectionSnaps {  // the steps of drags
    double distance = 0, angle = 45;
    void lengths(auto length) { length(distance); }
};

class SectionHandles final : MANIP_options_s {
public:
    SectionHandles(DLG_cb_data_s* dialog, const SectionGrid::Parms& parms, const SectionSnaps& snaps,
                   SectionHandlesOwner owner);
    SectionHandles(const SectionHandles&) = delete;
    ~SectionHandles();
    void show(const SectionGrid::Parms& parms);
    // The user may change them.
    SectionSnaps ask_snaps() const { return {distance_snap_increment, angle_snap_increment}; }
    QDUI_selection_s* ask_selection() const { return m_side.get(); }
    bool is_anchor(tag_t handle) const { return handle == manip_data->anim_obj.handle(MANIP_HANDLE_ORIGIN); }

private:
    void place();
    void show_arrows();
    void begin_drag();
    void shorten_drag_of_origin();
    void follow_snap();
    void tell(int reason);

    SectionGrid::Parms m_parms;
    const SectionHandlesOwner m_owner;
    const GIT_side_selection m_side;
    bool m_is_telling = false;
    Math::Point3 m_start;  // of a drag
    SectionDrag m_drag;
};

}  // namespace QDS::ModlAOUI
