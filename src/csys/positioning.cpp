// The manipulator of the method Dynamic.
#include "corebase/scope.h"
#include "qdutilsint/csys/run.h"
#include "qdutilsint/manipulator/manip_data.h"
#include "widgetry/gestures/git_side.h"

namespace {
// Ties a manipulator in the graphics window to the placement stored in the frame, in both
// directions. When the user drags or drops a handle, the callback runs tell(), which copies origin
// and matrix into the frame and then calls m_moved. When the placement changes elsewhere,
// UpdateHandles() copies it the other way and redraws the manipulator. The flag m_is_telling keeps
// the two directions from running into each other.
class Positioning final : public UI_XFORM_positioning, MANIP_options_s {
public:
    Positioning(UI_XFORM_frame_s* frame, std::function<void()> moved)
        : m_frame(frame), m_moved(std::move(moved)), m_side(frame->dialog, [this](const SEL_gesture_s& gesture) {
              // True while a handle is active, and also for a gesture on the manipulator's own
              // object before that.
              return current_handle_type != MANIP_HANDLE_NONE || IsManipAnimationObject(gesture.object.tag);
          }) {
        MANIP_init_options(this);
        dialog_data = frame->dialog;
        selection = m_side.get();
        origin = frame->placement_origin;
        matrix = frame->placement_matrix;
        axis_labels[0] = "X";
        axis_labels[1] = "Y";
        axis_labels[2] = "Z";
        has_origin_gwif = false;  // the dialog has those fields
        moved_cb = drag_cb = [](int, MANIP_options_s* self) { static_cast<Positioning*>(self)->tell(); };
        MANIP_init_selection(this);
        MANIP_create_anim_object(this);
    }
    ~Positioning() override { MANIP_destroy_anim_object(this, true); }

    // Whatever the user does in the dialog lets the handle go, so that the next pick is the dialog's again.
    void UpdateHandles() override {
        if (m_is_telling) return;
        MANIP_deactivate_current_handle(this);
        origin = m_frame->placement_origin;
        matrix = m_frame->placement_matrix;
        MANIP_update_anim_object(this);
    }

private:
    void tell() {
        m_frame->placement_origin = origin;
        m_frame->placement_matrix = matrix;
        // The frame already has the new placement when m_moved runs. If that call leads back to
        // UpdateHandles(), the flag makes it return at once; otherwise the handle would be
        // deactivated in the middle of a drag.
        const QDS::Meanwhile telling(m_is_telling, true);
        m_moved();
    }

    UI_XFORM_frame_s* const m_frame;
    const std::function<void()> m_moved;
    const GIT_side_selection m_side;
    bool m_is_telling = false;
};
}  // namespace

std::unique_ptr<UI_XFORM_positioning> UI_XFORM__create_positioning(UI_XFORM_frame_s* frame,
                                                                   std::function<void()> moved) {
    return std::make_unique<Positioning>(frame, std::move(moved));
}
