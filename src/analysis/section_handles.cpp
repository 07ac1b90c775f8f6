#include "src/analysis/section_handles.h"

#include "modelstore/context.h"

namespace QDS::ModlAOUI {

using SectionGrid::Parms;

SectionHandles::SectionHandles(DLG_cb_data_s* dialog, const Parms& parms, Moved moved)
    : m_moved(std::move(moved)), m_side(dialog, [this](const SEL_gesture_s& gesture) {
          return current_handle_type != MANIP_HANDLE_NONE || IsManipAnimationObject(gesture.object.tag);
      }) {
    MANIP_init_options(this);
    dialog_data = dialog;
    selection = m_side.get();
    place(parms);
    const bool is_parallel = SectionGrid::method_of(parms) == SectionGrid::parallel;
    constexpr const char *grid[] = {"H", "V", "N"}, *axes[] = {"X", "Y", "Z"};
    for (int i = 0; i < 3; ++i) axis_labels[i] = is_parallel ? axes[i] : grid[i];
    has_origin_gwif = false;  // the dialog has those fields
    moved_cb = drag_cb = [](int, MANIP_options_s* self) { static_cast<SectionHandles*>(self)->tell(); };
    MANIP_init_selection(this);
    MANIP_create_anim_object(this);
}
SectionHandles::~SectionHandles() { MANIP_destroy_anim_object(this, true); }

void SectionHandles::place(const Parms& parms) {
    const auto& [plane_origin, x, y] = parms.plane;
    CONTEXT_adjust_point(CONTEXT_work_space, SectionGrid::ask_anchor(parms), CONTEXT_displayed_space, origin);
    CONTEXT_adjust_matrix(CONTEXT_work_space, {x, y, SectionGrid::ask_normal(parms.plane)}, CONTEXT_displayed_space,
                          matrix);
    // One family of planes moves along its own axis only.
    const bool is_one_family = parms.grid_type == SectionGrid::along_one_axis;
    for (int i = 0; i < 3; ++i)
        handle_visible[MANIP_HANDLE_TRANSLATE_X + i] = !is_one_family || i == SectionGrid::ask_family(parms);
}

// Whatever the user does in the dialog lets the handle go, so that the next pick is the dialog's again.
void SectionHandles::show(const Parms& parms) {
    if (m_is_telling) return;
    MANIP_deactivate_current_handle(this);
    place(parms);
    UpdateVisibilityOfIndividualHandles();
    MANIP_update_anim_object(this);
}

void SectionHandles::tell() {
    Math::Transform anchor;
    CONTEXT_adjust_point(CONTEXT_displayed_space, origin, CONTEXT_work_space, anchor.origin);
    CONTEXT_adjust_matrix(CONTEXT_displayed_space, matrix, CONTEXT_work_space, anchor.axes);
    m_is_telling = true;
    m_moved(anchor);
    m_is_telling = false;
}

}  // namespace QDS::ModlAOUI
