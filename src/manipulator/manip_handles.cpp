// Which handle is current, and what a pick or a double click does.
#include <algorithm>
#include <utility>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "modelstore/context.h"
#include "modelstore/part.h"
#include "spacework/csystem.h"
#include "src/manipulator/manip_private.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/dialogs/status.h"

using QDS::Math::Vector3;
using Options = MANIP_options_s;

// Keeps track of the handle in hand and moves the triad when a coordinate system is picked or an
// axis is flipped or aligned. A pick goes from MANIP__select_last to the handle's owner, where the
// former handle is released before the new one is recorded, shown and reported. The current type
// is held both in manip_data and in the options, and the two must agree. Moves write origin or
// matrix into the options first, then run MANIP_update_anim_object and tell the client.
void MANIP__show_prompt(int type) {
    mtPromptArea(nat110(MANIP_is_axis(type)
                            ? "Select an axis handlebar and a vector to align axis"
                            : "Drag a handle or select a handle for direct entry; use Alt key to turn off snapping"));
}

void MANIP__show_texts(const Options* options, int type) {
    MT_show_state(MANIP__ask_status(options, type));
    MANIP__show_prompt(type);
}

static void unselect(QDUI_selection_s* selection, tag_t object) {
    selection->selected.remove(object);
    DSS_HILT_unhighlight_object(object);
}

// ---- Letting go ----
void MANIP__release_handle(Options* options) {
    MANIP_data_s* data = options->manip_data;
    // The tag is still needed to take the handle out of the selection and to end its highlighting,
    // so it is cleared only afterwards.
    if (data->current_handle) unselect(options->selection, data->current_handle);
    MANIP__end_vector_selection(options);
    data->current_handle = NULL_TAG;
    data->current_handle_type = data->previous_handle_type = options->current_handle_type = MANIP_HANDLE_NONE;
}

void MANIP_deactivate_current_handle(Options* options) {
    // The handle in hand may belong to other options than those passed in, so the release is done
    // on the active ones.
    Options* active = MANIP__ask_active(options);
    if (!active->manip_data || !active->manip_data->current_handle) return;
    // Releasing clears only the active options' selection; the caller's own may hold the handle
    // too.
    if (options->selection) options->selection->selected.remove(active->manip_data->current_handle);
    MANIP__release_handle(active);
    if (options->manip_data) options->manip_data->csys_snap_active = false;
    // The type is already none at this point, so this call hides the value fields and switches the
    // vector button off without showing anything new.
    MANIP__manage_gwifs(active, true, false);
    MANIP__end_snapping(active);
    MANIP__set_up_selection(active);
    MANIP__show_prompt(MANIP_HANDLE_NONE);
}

void MANIP_deactivate_handle(Options* options, MANIP_handle_type_t type) {
    if (options->current_handle_type == type) MANIP_deactivate_current_handle(options);
}

// ---- Taking hold ----
void MANIP__make_current(Options* owner, tag_t handle, bool show_vector) {
    MANIP_data_s* data = owner->manip_data;
    // Taking the same handle again keeps its distance and angle; only the highlight and the
    // selection are renewed.
    if (handle != data->current_handle) {
        MANIP_deactivate_current_handle(owner);
        data->current_handle = handle;
        data->current_handle_type = owner->current_handle_type = MANIP__ask_type(handle);
        // Must come before MANIP__manage_gwifs, which copies distance and angle into the shown
        // values: a new handle starts counting at zero.
        owner->distance = owner->rotate_angle = data->initial_distance = 0;
        MANIP__manage_gwifs(owner, true, show_vector);
    }
    DSS_HILT_highlight_object(handle);
    MANIP__set_up_selection(owner);
    ERROR_check(data->current_handle_type == owner->current_handle_type, MANIP__source,
                "manip_data->current_handle_type == manip_options->current_handle_type");
}

static void select_handle(QDUI_selection_s* selection, Options* options, tag_t handle) {
    // Picking a handle ends the wait for a coordinate system, and the selection has to be set up
    // again without it.
    if (std::exchange(options->manip_data->csys_snap_active, false)) MANIP__set_up_selection(options);
    Options* owner = MANIP__ask_owner(options, handle);
    MANIP_data_s* data = owner->manip_data;
    // When the owner selects through another selection, the handle moves there, so that a later
    // release finds it.
    if (owner->selection != selection) selection->selected.remove(handle);
    SEL_add_tag_to_list(&owner->selection->selected, handle);
    MANIP__make_current(owner, handle, true);
    MANIP__show_texts(owner, data->current_handle_type);
    data->previous_handle_type = data->current_handle_type;
    // Typed distances are counted from this point, so it is noted before the client hears of the
    // handle and can move anything.
    data->start_origin = data->anim_obj.origin;
    MANIP__begin_vector_selection(owner);
    MANIP__tell(owner, MANIP_HANDLE_ACTIVATED);
}

// Accepts types from 0 up to, but not including, MANIP_handle_count. If the handle does not exist,
// whatever was current is let go instead.
void MANIP_activate_handle(Options* options, MANIP_handle_type_t type) {
    if (type < 0 || type >= MANIP_handle_count)
        return ERROR_lprintf("Unknown handle type %d in MANIP_active_handle\n", type);
    const tag_t handle = options->manip_data ? options->manip_data->anim_obj.handle(type) : NULL_TAG;
    if (DISP_OBJ_is_display_object(handle)) return select_handle(options->selection, options, handle);
    MANIP_deactivate_current_handle(options);  // it was never created
    options->current_handle_type = MANIP_HANDLE_NONE;
    if (options->manip_data && options->selection) MANIP__set_up_selection(options);
}

static void snap_to_csys(QDUI_selection_s* selection, Options* options, tag_t csys) {
    QDS::Math::Transform place = v6062(csys);
    // Only a system in the work part is converted from work to displayed space; others are used as
    // they come.
    if (PART_ask_part_of_object(csys) == CONTEXT_ask_work_part())
        place = CONTEXT_ask_transform(CONTEXT_work_space, CONTEXT_displayed_space)(place);
    const Vector3 differences[] = {place.origin - options->origin, place.axes.x - options->matrix.x,
                                   place.axes.y - options->matrix.y, place.axes.z - options->matrix.z};
    // If the origin and all three axes already match within the tolerance, nothing moves and the
    // client is not told.
    if (std::ranges::all_of(differences, [](const Vector3& one) { return VEC3_mag(one) <= VEC3_length_tolerance; }))
        return;
    options->origin = place.origin;
    options->matrix = place.axes;
    MANIP_update_anim_object(options);
    unselect(selection, csys);
    if (!MANIP__tell(options, MANIP_SNAPPED_TO_CSYS)) return;
    options->manip_data->csys_snap_pending = false;
    if (options->manip_data->handles_only) SEL_disable_all_types(&options->selection->filter);
    // Taking the origin handle also ends csys_snap_active, by way of select_handle.
    MANIP_activate_handle(options, MANIP_HANDLE_ORIGIN);
}

// Tells whether the last pick was a handle. Anything else, an empty selection included, lets go of
// the current handle, unless it is a coordinate system that was being waited for.
bool MANIP__select_last(QDUI_selection_s* selection, Options* options) {
    // Copied, because the steps below add to and remove from the list it came from.
    const SEL_selected_object_s last =
        selection->selected.empty() ? SEL_selected_object_s() : selection->selected.back();
    const bool is_handle = MANIP__ask_type(last.tag) != MANIP_HANDLE_NONE;
    if (is_handle)
        select_handle(selection, options, last.tag);
    else if (options->manip_data->csys_snap_active && last.type == RM_csys)
        snap_to_csys(selection, options, last.tag);
    else
        MANIP_deactivate_current_handle(options);
    return is_handle;
}

// ---- Turning the current axis ----
bool MANIP__flip(Options* options) {
    constexpr int x = 0, y = 1, z = 2;
    constexpr double half_turn = 180;
    MANIP_data_s* data = options->manip_data;
    if (!options->allow_flip || !MANIP__has_direction(data->current_handle_type)) return false;
    // The pivot is always another axis than the one reversed: X turns about Z, Y about X and Z
    // about Y. When planar, Y turns about Z as well, which keeps both X and Y in their plane.
    const int pivots[] = {z, options->planar ? z : x, y};
    options->matrix = data->anim_obj.matrix;
    TRIAD_turn(&options->matrix, pivots[MANIP_ask_axis(data->current_handle_type)], half_turn);
    MANIP_update_anim_object(options);
    // The triad stays in place while its axis reverses, so the part moved since the start changes
    // sign: starting at 10 and now at 25, the 15 become -15 and the distance -5.
    options->distance = options->incremental_distance ? 0 : 2 * data->initial_distance - options->distance;
    data->shown_distance = options->distance;
    MANIP__place_gwif(options);
    MANIP__refresh_gwif(options);
    MANIP__tell(options, MANIP_MOVED);
    return true;
}

void MANIP__align(Options* options, const Vector3& in_work_part) {
    const MANIP_data_s* data = options->manip_data;
    if (!data || !MANIP__has_direction(data->current_handle_type)) return;
    const int axis = MANIP_ask_axis(data->current_handle_type);
    Vector3 direction;
    CONTEXT_adjust_direction(CONTEXT_work_space, in_work_part, CONTEXT_displayed_space, direction);
    // The direction is flattened by projecting its tip and subtracting the origin, which presumes
    // that the origin itself lies in the plane.
    if (options->planar) direction = MANIP__into_plane(options, options->origin + direction) - options->origin;
    // Worked on as a copy, so a refused alignment leaves the options and the triad untouched.
    QDS::Math::Matrix3 matrix = data->anim_obj.matrix;
    if (!TRIAD_align(&matrix, axis, direction)) return;
    options->matrix = matrix;
    MANIP_update_anim_object(options);
    MANIP__place_gwif(options);
    MANIP__tell(options, MANIP_MOVED);
}
