/*
 * Keeps the reference plane of a section grid and the handles that drag it in step. The settings
 * are in work coordinates but origin and matrix in displayed ones, so place converts one way and
 * tell converts back. A drag starts in begin_drag, which notes the start and the scale; tell then
 * corrects the position, stores it in the settings and hands these to the owner. The owner may
 * answer with show, and m_is_telling keeps that from disturbing the handle in use.
 */
#include "src/analysis/section_handles.h"

#include "corebase/text.h"
#include "modelstore/context.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/gestures/git.h"

namespace QDS::ModlAOUI {

using SectionGrid::Parms;

// The plane may lie any way, so that its first axis is hardly ever that of the work coordinate system.
static constexpr const char* texts[MANIP_handle_count] = {"Drag MB1 to reposition anchor on reference plane",
                                                          "Drag MB1 to reposition anchor point along plane axis 1",
                                                          "Drag MB1 to reposition anchor point along plane axis 2",
                                                          "Drag MB1 to reposition reference plane along normal axis",
                                                          "Drag MB1 to rotate reference plane around plane axis 1",
                                                          "Drag MB1 to rotate reference plane around plane axis 2",
                                                          "Drag MB1 to rotate reference plane around normal axis",
                                                          "Align plane axis 1 or double-click to flip axis",
                                                          "Align plane axis 2 or double-click to flip axis",
                                                          "Align normal axis or double-click to flip axis"};

SectionHandles::SectionHandles(DLG_cb_data_s* dialog, const Parms& parms, const SectionSnaps& snaps,
                               SectionHandlesOwner owner)
    : m_parms(parms), m_owner(std::move(owner)), m_side(dialog, [this](const SEL_gesture_s& gesture) {
          // While a handle is active, gestures are taken whatever object they are on; otherwise
          // only those on the manipulator's own objects.
          return current_handle_type != MANIP_HANDLE_NONE || IsManipAnimationObject(gesture.object.tag);
      }) {
    MANIP_init_options(this);
    distance_snap_increment = snaps.distance;
    angle_snap_increment = snaps.angle;
    dialog_data = dialog;
    selection = m_side.get();
    place();
    const bool is_parallel = parms.ask_method() == SectionGrid::parallel;
    constexpr const char *grid[] = {"H", "V", "N"}, *axes[] = {"X", "Y", "Z"};
    for (int i = 0; i < 3; ++i) axis_labels[i] = is_parallel ? axes[i] : grid[i];
    if (!is_parallel) handle_texts = texts;
    drags_in_plane = snaps_to_nearest = true;
    most_distance_snap = 1000;
    most_angle_snap = 180;
    origin_coordinates_type = WorkCoordinates;
    // The callbacks get the base part of this object, so the cast back is valid only because these
    // options belong to a SectionHandles.
    moved_cb = drag_cb = [](int reason, MANIP_options_s* self) { static_cast<SectionHandles*>(self)->tell(reason); };
    begin_drag_cb = [](int, MANIP_options_s* self) { static_cast<SectionHandles*>(self)->begin_drag(); };
    end_drag_cb = [](int, MANIP_options_s*) { mtStatusAreaImmediate(""); };
    handle_activated_cb = [](int, MANIP_options_s* self) { static_cast<SectionHandles*>(self)->m_owner.took_hold(); };
    MANIP_init_selection(this);
    MANIP_create_anim_object(this);
    show_arrows();
}
SectionHandles::~SectionHandles() { MANIP_destroy_anim_object(this, true); }

void SectionHandles::place() {
    const auto& [plane_origin, x, y] = m_parms.plane;
    CONTEXT_adjust_point(CONTEXT_work_space, SectionGrid::ask_anchor(m_parms), CONTEXT_displayed_space, origin);
    CONTEXT_adjust_matrix(CONTEXT_work_space, {x, y, SectionGrid::ask_normal(m_parms.plane)}, CONTEXT_displayed_space,
                          matrix);
}

// One family of planes moves along its own axis only. There the dialog has no fields for the anchor, so its handle has.
void SectionHandles::show_arrows() {
    // With one family, only the arrow whose index equals that of the family stays: if it is 2, the
    // first two arrows are hidden.
    const bool is_one_family = m_parms.grid_type == SectionGrid::along_one_axis;
    for (int i = 0; i < 3; ++i)
        handle_visible[MANIP_HANDLE_TRANSLATE_X + i] = !is_one_family || i == SectionGrid::ask_family(m_parms);
    UpdateVisibilityOfIndividualHandles();
    SetHasOriginGwif(is_one_family);
}

// Whatever the user does in the dialog lets the handle go, so that the next pick is the dialog's again.
void SectionHandles::show(const Parms& parms) {
    // The settings are stored even during a call of moved, but then the handles are left alone:
    // deactivating the current one would break off the drag that is being reported.
    m_parms = parms;
    if (m_is_telling) return;
    MANIP_deactivate_current_handle(this);
    place();
    show_arrows();
    MANIP_update_anim_object(this);
}

// ---- Drags ----
void SectionHandles::begin_drag() {
    const int modifier = selection->gesture.modifier;
    m_start = origin;
    m_drag = {m_owner.ask_scale(modifier), modifier};
    arrow_scale = m_drag.scale();
    m_owner.took_hold();
    if (MANIP_is_translation(current_handle_type)) GIT_add_gesture_bits(selection, GIT_GCB_DRAG_SNAP);
}

// Splits the whole way since m_start along the three axes, which must be perpendicular unit
// vectors for the parts to add up again. The part in the plane goes through m_drag and may be kept
// to one direction; the part along the normal is only scaled, so at 0.1 a way of 10 becomes 1.
void SectionHandles::shorten_drag_of_origin() {
    const Math::Vector3 way = origin - m_start;
    const auto [u, v] = m_drag({VEC3_dot(way, matrix.x), VEC3_dot(way, matrix.y)});
    origin = m_start + u * matrix.x + v * matrix.y + m_drag.scale() * VEC3_dot(way, matrix.z) * matrix.z;
}

// An arrow takes the anchor as far as the point lies along it.
void SectionHandles::follow_snap() {
    // From a start at (0, 0, 0), a snap at (3, 4, 5) on an arrow along (1, 0, 0) gives a distance
    // of 3 and an origin of (3, 0, 0). The scale of the drag is not applied here.
    const Math::Vector3 axes[] = {matrix.x, matrix.y, matrix.z}, &axis = axes[MANIP_ask_axis(current_handle_type)];
    distance = VEC3_dot(selection->gesture.snap.point - m_start, axis);
    origin = m_start + distance * axis;
    MANIP_update_anim_object(this);
}

void SectionHandles::tell(int reason) {
    const bool turns = MANIP_is_rotation(current_handle_type);
    // Both corrections change origin, so they have to come before it is converted for the
    // settings.
    if (reason == MANIP_DRAGGED && current_handle_type == MANIP_HANDLE_ORIGIN) shorten_drag_of_origin();
    if (reason == MANIP_SNAP_DRAGGED && MANIP_is_translation(current_handle_type)) follow_snap();
    Math::Transform anchor;
    CONTEXT_adjust_point(CONTEXT_displayed_space, origin, CONTEXT_work_space, anchor.origin);
    CONTEXT_adjust_matrix(CONTEXT_displayed_space, matrix, CONTEXT_work_space, anchor.axes);
    const auto& [x, y, normal] = anchor.axes;
    constexpr double turned = 1e-9;
    // The axes have been converted to displayed space and back, so a small tolerance keeps
    // rounding from passing for a turn. After a real turn the plane starts anew at the anchor,
    // whose offset is then reset; otherwise the plane stays and only the anchor moves on it.
    if (VEC3_mag(x - m_parms.plane.x) + VEC3_mag(y - m_parms.plane.y) > turned) {
        m_parms.plane = {anchor.origin, x, y};
        m_parms.anchor = {};
    } else {
        SectionGrid::put_anchor(anchor.origin, &m_parms);
    }
    m_is_telling = true;
    m_owner.moved(m_parms);
    m_is_telling = false;
    if (reason == MANIP_MOVED) return;
    // The anchor is read after moved, so the text agrees with settings that the owner may have put
    // back through show.
    mtStatusAreaImmediate(turns ? UString::format("Angle = %4.4f", rotate_angle).to_locale()
                                : tell_place("Anchor", SectionGrid::ask_anchor(m_parms)));
}

}  // namespace QDS::ModlAOUI
