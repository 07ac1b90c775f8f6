// The manipulator's life, and its display objects.
#include <algorithm>
#include <utility>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/text.h"
#include "modelstore/color.h"
#include "modelstore/context.h"
#include "numerix/wcs.h"
#include "qdutilsint/handles/DisplayUI_ManipulatorDecorator.h"
#include "src/manipulator/manip_private.h"
#include "viewkit/view.h"
#include "widgetry/gestures/git_snap.h"

using QDS::Math::Matrix3, QDS::Math::Point3, QDS::Math::Vector3;
using Options = MANIP_options_s;

// Builds a manipulator as display objects under one root: arrows, balls, bars and a triad, whose
// geometry is passed as addresses into MANIP_data_s. MANIP_init_options allocates that data and
// has to come first; MANIP_create_anim_object then computes the geometry, makes the objects and
// sets up fields and selection. Later changes are written to the options, and
// MANIP_update_anim_object carries them into the data and redraws. Clients hear of events through
// MANIP__tell, after which the manipulator may be gone.
static const QDS::DisplayUI::ManipulatorDecorator decorator;

// ---- Handles and their types ----
tag_t MANIP_anim_obj_s::handle(int type) const {
    // The null tag also stands for a handle that was not created, since its slot stays empty, so
    // callers test the result before using it.
    if (MANIP_is_translation(type)) return translate_handles[MANIP_ask_axis(type)];
    if (MANIP_is_rotation(type)) return rotate_handles[MANIP_ask_axis(type)];
    if (MANIP_is_axis(type)) return axis_objects[MANIP_ask_axis(type)];
    return type == MANIP_HANDLE_ORIGIN ? origin_handle : NULL_TAG;
}

// A handle's application data points at its entry in handle_types, and that entry is the type.
// Owner and display type are tested before the pointer is read: the triad has the same owner, but
// its application data is the options, which would be misread as a number.
int MANIP__ask_type(tag_t object) {
    const bool can_be_held = DISP_OBJ_is_handle(object) || DISP_OBJ_ask_type(object) == DISP_OBJ_BAR_TYPE;
    const int* type = static_cast<int*>(DISP_OBJ_ask_appl_data(object));
    if (DISP_OBJ_ask_owner(object) != MANIP_owner || !can_be_held || !type) return MANIP_HANDLE_NONE;
    if (*type >= 0 && *type < MANIP_handle_count) return *type;
    ERROR_lprintf("Handle type %d out of range\n", *type);
    return MANIP_HANDLE_NONE;
}

// A client's handle_texts replaces the whole table, so it needs an entry for each type, in the
// order of the handle types. MANIP_HANDLE_NONE is answered first because it is no index into
// either table.
const char* MANIP__ask_status(const Options* options, int type) {
    static const char* const texts[MANIP_handle_count] = {
        "Translate origin",
        "Translate along XC-axis, double-click to flip axis, or select a vector to align axis",
        "Translate along YC-axis, double-click to flip axis, or select a vector to align axis",
        "Translate along ZC-axis, double-click to flip axis, or select a vector to align axis",
        "Rotate about XC-axis",
        "Rotate about YC-axis",
        "Rotate about ZC-axis",
        "Align XC-axis or double-click to flip axis",
        "Align YC-axis or double-click to flip axis",
        "Align ZC-axis or double-click to flip axis"};
    return type == MANIP_HANDLE_NONE ? "" : nat110((options->handle_texts ? options->handle_texts : texts)[type]);
}

bool Options::IsManipAnimationObject(tag_t object) const { return object && DISP_OBJ_ask_owner(object) == MANIP_owner; }

// Only two flags count: origin_draggable for the origin handle and translation_draggable for the
// arrows. Balls and bars are draggable whatever the flags say, and so is every object of the
// manipulator's owner while there is no data to compare with.
bool Options::IsDraggableAnimationObject(tag_t object) const {
    if (!object) return false;
    ERROR_check(IsManipAnimationObject(object), MANIP__source, "this->IsManipAnimationObject(animObjectTag)");
    if (!manip_data) return true;
    if (object == manip_data->anim_obj.origin_handle) return origin_draggable;
    return translation_draggable || !std::ranges::count(manip_data->anim_obj.translate_handles, object);
}

// ---- The client ----
bool MANIP__tell(Options* options, MANIP_reason_e reason) {
    // Indexed by the reason, so the entries must stay in the order of MANIP_reason_e. Two reasons
    // share drag_cb and two share moved_cb; the reason passed to the callback tells them apart.
    static constexpr MANIP_cb_t Options::*callbacks[] = {
        &Options::moved_cb, &Options::drag_cb, &Options::begin_drag_cb,       &Options::end_drag_cb,
        &Options::drag_cb,  &Options::flip_cb, &Options::handle_activated_cb, &Options::moved_cb};
    // Stored before the call, so that the client can read it from inside its callback. A snap to a
    // CSYS is kept as a plain move, though the callback still receives the exact reason.
    options->manip_data->last_reason = reason == MANIP_SNAPPED_TO_CSYS ? MANIP_MOVED : reason;
    if (const MANIP_cb_t callback = options->*callbacks[reason]) callback(reason, options);
    // The callback may have destroyed the manipulator. After false, a caller must not touch data
    // it fetched before the call.
    return MANIP__is_created(options);
}

// ---- Geometry ----
void MANIP__set_origin(Options* options, const Point3& origin) {
    // The origin is held twice, in the options for the client and in the data for the display
    // objects. Both are written together, because compute_geometry takes the options' value and
    // would undo a change made to the data alone.
    options->manip_data->anim_obj.origin = options->origin = origin;
    MANIP__compute_origin_values(options->manip_data);
}

// Drops the part of the point's offset that runs along the matrix's Z axis. With the origin at (0,
// 0, 5) and Z as normal, the point (1, 2, 9) lies 4 above the plane and becomes (1, 2, 5). The
// normal is made a unit vector first, or the 4 would be scaled by its length.
Point3 MANIP__into_plane(const Options* options, const Point3& point) {
    Vector3 normal = options->matrix.z;
    VEC3_unitize(normal);
    return point - VEC3_dot(point - options->origin, normal) * normal;
}

static void copy_labels(Options* options) {
    constexpr std::size_t longest = 128;
    MANIP_anim_obj_s& objects = options->manip_data->anim_obj;
    // This label holds only while no axis has a custom one; the first custom label found below
    // clears it.
    objects.csys_geom_data.label = "C";
    for (int axis = 0; axis < 3; ++axis) {
        const char* label = options->axis_labels[axis];
        if (label && QDS::UString(label).size() > longest)
            ERROR_internal(MANIP__source, __LINE__,
                           "Manipulator custom label length exceeds maximum of 128 characters");
        // The text is copied because the triad's data keeps a pointer to it, and the client's
        // string need not live that long. The pointer is taken anew after each assignment, which
        // may move the characters. A missing label stays null there instead of becoming an empty
        // text.
        objects.label_buffers[axis] = label ? label : "";
        objects.csys_geom_data.axis_labels[axis] = label ? objects.label_buffers[axis].c_str() : nullptr;
        if (label) objects.csys_geom_data.label = nullptr;
    }
}

// Refreshes everything the display objects point at, from the options' origin, matrix and labels.
// It writes into the same members each time, so the addresses handed out at creation stay good and
// an update need not make new objects.
static void compute_geometry(Options* options) {
    constexpr double plain_axis_length = 1, plain_arc_radius = 0.75;
    const double length = decorator.OverrideAxisLength(plain_axis_length);
    const double radius = decorator.OverrideArcRadius(plain_arc_radius);
    MANIP_anim_obj_s& objects = options->manip_data->anim_obj;
    MANIP__set_origin(options, options->origin);
    objects.matrix = options->matrix;
    copy_labels(options);
    for (int axis = 0; axis < 3; ++axis) {
        Vector3 along = TRIAD_axis(objects.matrix, axis);
        // The ball for an axis sits halfway between the other two. For X in an unrotated matrix
        // the sum is (0, 1, 1), as a unit vector about (0, 0.71, 0.71), so with the plain radius
        // of 0.75 the ball is about (0, 0.53, 0.53) away from the origin.
        Vector3 between = TRIAD_axis(objects.matrix, (axis + 1) % 3) + TRIAD_axis(objects.matrix, (axis + 2) % 3);
        VEC3_unitize(along);
        VEC3_unitize(between);
        objects.translate_geometry[axis] = objects.axis_geometry[axis] = {objects.origin, along, length};
        objects.rotate_geometry[axis] = {objects.origin, between, radius};
        objects.rotation_axes[axis] = along;
    }
    // These are addresses, not copies, so MANIP_data_s must stay where it is for as long as the
    // triad exists.
    objects.csys_geom_data.origin = &objects.origin;
    objects.csys_geom_data.matrix = &objects.matrix;
    objects.csys_geom_data.axis_length = length;
    objects.csys_geom_data.arc_radius = radius;
}

// ---- Display objects ----
static DISP_OBJ_views_of_interest_s ask_views(const Options* options) {
    using Views = DISP_OBJ_views_of_interest_s;
    constexpr int view_without_manipulators = 11;
    // A view chosen by the client is taken as it is, without the type test that the filter below
    // applies.
    if (options->display_view) return {Views::one_view, options->display_view};
    return {Views::filtered_views, NULL_TAG,
            [](tag_t view) { return VIEW_ask_type(view) != view_without_manipulators; }};
}

static tag_t create_handle(const Options* options, int type, DISP_OBJ_object_s as) {
    MANIP_data_s* data = options->manip_data;
    as.type_name = MANIP__ask_status(options, type);
    // MANIP__ask_type reads through this address whenever it is asked about the handle, so the
    // data has to outlive the object.
    as.appl_data = &data->handle_types[type];
    as.type = MANIP_is_axis(type) ? DISP_OBJ_BAR_TYPE : DISP_OBJ_HANDLE_TYPE;
    // Bars keep the axis colour that create_handles passes in; all other handles share one colour.
    if (!MANIP_is_axis(type)) as.colour = DISPLAY_ask_handle_color();
    const tag_t handle = DISP_OBJ_create_object(MANIP_owner, data->anim_obj.root, as);
    if (MANIP_is_axis(type))
        decorator.DecorateAxisAnimationObject(handle);
    else
        decorator.DecorateHandle(handle);
    return handle;
}

static void create_handles(const Options* options) {
    const int(&visible)[MANIP_handle_count] = options->handle_visible;
    MANIP_anim_obj_s& objects = options->manip_data->anim_obj;
    if (visible[MANIP_HANDLE_ORIGIN])
        objects.origin_handle = create_handle(options, MANIP_HANDLE_ORIGIN,
                                              {.size = decorator.GetOriginHandleSize(),
                                               .subtype = decorator.GetOriginHandleShape(true),
                                               .location = &objects.origin});
    for (int axis = 0; axis < 3; ++axis) {
        if (!visible[MANIP_HANDLE_TRANSLATE_X + axis]) continue;
        // An arrow without its bar is refused and its slot stays null.
        // UpdateVisibilityOfIndividualHandles keeps the same rule later by hiding the arrow.
        if (!visible[MANIP_HANDLE_AXIS_X + axis])
            ERROR_lprintf("Axis object must be visible when translate handle is visible\n");
        else
            objects.translate_handles[axis] = create_handle(options, MANIP_HANDLE_TRANSLATE_X + axis,
                                                            {.size = decorator.GetTranslationHandleSize(),
                                                             .subtype = DISP_OBJ_arrow,
                                                             .place = &objects.translate_geometry[axis]});
    }
    for (int axis = 0; axis < 3; ++axis)
        if (visible[MANIP_HANDLE_ROTATE_X + axis])
            objects.rotate_handles[axis] = create_handle(options, MANIP_HANDLE_ROTATE_X + axis,
                                                         {.size = decorator.GetRotationHandleSize(),
                                                          .subtype = DISP_OBJ_ball,
                                                          .place = &objects.rotate_geometry[axis],
                                                          .direction = &objects.rotation_axes[axis]});
    int colours[3];
    CSYS_ask_axis_colors(colours);
    for (int axis = 0; axis < 3; ++axis)
        if (visible[MANIP_HANDLE_AXIS_X + axis])
            objects.axis_objects[axis] = create_handle(
                options, MANIP_HANDLE_AXIS_X + axis,
                {.colour = colours[axis], .subtype = DISP_OBJ_plain_bar, .place = &objects.axis_geometry[axis]});
    DSS_ATTR_set_show_through(objects.axis_objects, 3, true);
}

namespace {
struct PlanarTriad : CSYS_disp_obj_data_s {  // has no Z axis to draw
    Matrix3 axes;
};
}  // namespace

// Hands out the shared data itself for a full triad, but a newly allocated copy for a planar one,
// which release_triad has to delete.
static void* ask_triad(tag_t object) {
    const auto* options = static_cast<Options*>(DISP_OBJ_ask_appl_data(object));
    MANIP_anim_obj_s& objects = options->manip_data->anim_obj;
    if (!options->planar) return &objects.csys_geom_data;
    auto* planar = new PlanarTriad{objects.csys_geom_data, {objects.matrix.x, objects.matrix.y, {}}};
    // The copied pointer still leads to the manipulator's full matrix. Turning it to the copy's
    // own matrix leaves out Z for the drawing alone, while drags go on using the real axes.
    planar->matrix = &planar->axes;
    // A void pointer must be cast back to the type it was made from, so this conversion to the
    // base and the one in release_triad belong together.
    return static_cast<CSYS_disp_obj_data_s*>(planar);
}
static void release_triad(tag_t object, void* triad) {
    // Only a planar copy may be deleted. Comparing addresses instead of asking options->planar
    // stays right even if planar has changed since ask_triad ran.
    if (triad != DISP_OBJ_ask_object(object).data)
        delete static_cast<PlanarTriad*>(static_cast<CSYS_disp_obj_data_s*>(triad));
}

static void create_triad(Options* options) {
    MANIP_anim_obj_s& objects = options->manip_data->anim_obj;
    // The balls' tags decide whether there is a triad, so create_handles must have run before.
    if (!std::ranges::any_of(objects.rotate_handles, [](tag_t ball) { return ball; })) return;
    CSYS_disp_obj_data_s& triad = objects.csys_geom_data;
    triad.decorations_style = CSYS_datum_style;
    objects.csys_object =
        DISP_OBJ_create_object(MANIP_owner, objects.root,
                               {.methods{.ask_geometry_data = ask_triad, .release_geometry_data = release_triad},
                                .data = &triad,
                                .appl_data = options,
                                .colour = COLOR_system,
                                .selectable = false,
                                .type = DISP_OBJ_LABELLED_CSYS_TYPE});
    decorator.DecorateCSYSDisplayObject(objects.csys_object, triad.decorations, triad.decorations_style);
}

static void hide(tag_t object, bool hidden) {
    DISP_OBJ_set_object_attr(object, DISP_OBJ_hidden_attr, {.hidden = hidden});
}

void Options::UpdateVisibilityOfIndividualHandles() const {
    for (int type = 0; manip_data && type < MANIP_handle_count; ++type) {
        // An arrow goes with its bar: if the X bar is invisible, the X arrow is hidden even though
        // its own flag is set.
        const bool lacks_axis =
            MANIP_is_translation(type) && !handle_visible[MANIP_HANDLE_AXIS_X + MANIP_ask_axis(type)];
        // A handle that was invisible at creation has no object, so setting its flag now does not
        // bring it up; that takes a new MANIP_create_anim_object.
        if (const tag_t handle = manip_data->anim_obj.handle(type)) hide(handle, !handle_visible[type] || lacks_axis);
    }
}

bool MANIP__is_blanked(const Options* options) {
    return DISP_OBJ_ask_object(options->manip_data->anim_obj.root).hidden;
}

void MANIP_blank_anim_object(Options* options, bool blank) {
    // The root's hidden attribute is the only record of the state. Asking for the present state
    // does nothing, so the fields are not managed or unmanaged twice.
    if (!MANIP__is_created(options) || MANIP__is_blanked(options) == blank) return;
    hide(options->manip_data->anim_obj.root, blank);
    if (blank)
        MANIP__unmanage_gwifs(options);
    else
        MANIP__manage_gwifs(options, true, true);
}

void MANIP_set_display_view(Options* options, tag_t view) {
    // Kept even when nothing is displayed yet, since creation reads it through ask_views.
    options->display_view = view;
    if (MANIP__is_created(options))
        DISP_OBJ_set_object_attr(options->manip_data->anim_obj.root, DISP_OBJ_views_attr,
                                 {.views = ask_views(options)});
}

// ---- Life ----
void MANIP_init_options(Options* options) {
    *options = {.matrix = wcs.axes, .manip_data = new MANIP_data_s};
    MANIP__init_vector_frame(options);
}

void MANIP_create_anim_object(Options* options) {
    constexpr int thin = 2;
    MANIP_data_s* data = options->manip_data;
    if (!data) ERROR_internal(MANIP__source, __LINE__, "No manip_data in MANIP_create_anim_object");
    if (!options->selection)
        ERROR_internal(MANIP__source, __LINE__, "No selection context in MANIP_create_anim_object");
    // Passing false keeps the data block, so the pointer taken above stays valid while its
    // contents are reset.
    if (MANIP__is_created(options)) MANIP_destroy_anim_object(options, false);
    data->angle_snap_increment = options->angle_snap_increment;
    data->distance_snap_increment = options->distance_snap_increment;
    data->initial_angle = options->rotate_angle;
    // Arrow drags count from this value: drag_arrow adds its offset to it.
    data->initial_distance = options->distance;
    // Comes before the objects, which are handed addresses of this geometry when they are made.
    compute_geometry(options);

    data->anim_obj.root =
        DISP_OBJ_create_object(MANIP_owner, CONTEXT_ask_root_part(), {.width = thin, .views = ask_views(options)});
    create_handles(options);
    create_triad(options);
    MANIP__create_gwifs(options);  // first, for a handle that is current from the start
    options->SetOriginCoordinatesType(options->origin_coordinates_type);

    MANIP_activate_selection(options);
    // The manipulator may be gone after the activation, so the data is touched again only after
    // this test.
    if (!MANIP__is_created(options)) return;
    if (!data->handles_only) MANIP__show_prompt(MANIP_HANDLE_NONE);
    // Saved before MANIP__set_up_selection runs, and carried over when the manipulator is
    // destroyed without freeing its data.
    data->client_gesture_mask = options->selection->mask;
    MANIP__set_up_selection(options);
}

void MANIP_update_anim_object(Options* options) {
    // Ends the deferral that a drag step began, and does so ahead of the early returns, so that
    // they cannot leave the display held back.
    DISP_OBJ_defer_display_updates(false);
    if (!options->manip_data) return;
    compute_geometry(options);
    if (options->manip_data->current_handle_type == MANIP_HANDLE_ORIGIN) {
        MANIP__place_gwif(options);
        MANIP__refresh_gwif(options);
    }
    // The numbers and the origin's fields are up to date by now, so this flag skips only the
    // drawing. With no_display_refresh the objects do get their new geometry, but the display is
    // not made current here.
    if (options->no_geometry_update) return;
    DISP_OBJ_update_object_geometry(options->manip_data->anim_obj.root);
    if (!options->no_display_refresh) DISP_OBJ_make_display_current();
}

void MANIP_destroy_anim_object(Options* options, bool free_data) {
    MANIP_data_s* data = options->manip_data;
    if (!data) return;
    // The current handle is let go first, while its object and the data still exist.
    MANIP__release_handle(options);
    DISP_OBJ_delete_objects(1, &data->anim_obj.root);
    DISP_OBJ_make_display_current();
    MANIP__delete_gwifs(options);
    CALLBACK_remove_function(std::exchange(options->wcs_changed_handle, nullptr));
    if (options->selection) MANIP__end_snapping(options);
    // When the data is kept, all but four of its members are reset below: the tags of the deleted
    // objects must not survive, while the client's mask and the vector settings serve the next
    // creation.
    if (free_data) {
        delete std::exchange(options->manip_data, nullptr);
        return;
    }
    *data = {.handles_only = data->handles_only,
             .client_gesture_mask = data->client_gesture_mask,
             .dirr_frame = data->dirr_frame,
             .dirr_options = data->dirr_options};
}

void MANIP_set_initial_distance(Options* options, double distance) {
    // All three must agree: drag_arrow adds its offset to the initial distance and compares the
    // sum with the shown one to see whether anything has changed.
    options->distance = options->manip_data->initial_distance = options->manip_data->shown_distance = distance;
    MANIP__refresh_gwif(options);
}

void MANIP_set_initial_rotate_angle(Options* options, double angle) {
    // Ball drags add their steps to the shown angle, so setting it here makes the next step count
    // from the new value.
    options->rotate_angle = options->manip_data->initial_angle = options->manip_data->shown_angle = angle;
    MANIP__refresh_gwif(options);
}
