// The manipulator: a coordinate system with handles, by which the user places and turns something for a command.
//
//   MANIP_options_s options;
//   MANIP_init_options(&options);
//   options.selection = &selection;
//   options.moved_cb = options.drag_cb = follow;  // reads options->origin and options->matrix
//   MANIP_init_selection(&options);
//   MANIP_create_anim_object(&options);
//   ...
//   MANIP_destroy_anim_object(&options, true);
//
// Geometry is in the displayed part, angles are in degrees. The record stays where it is while the selection lives.
#pragma once
#include <cmath>

#include "corebase/callback.h"
#include "numerix/mtx3.h"
#include "qdutilsint/export.h"
#include "qdutilsint/handles/handle_type.h"
#include "qdutilsint/point/options.h"
#include "widgetry/gestures/git_handles.h"

struct MANIP_data_s;
struct MANIP_options_s;

constexpr int MANIP_owner = 18;                                         // of its display objects
constexpr int MANIP_point_response = 888, MANIP_vector_response = 999;  // where the client opens the constructors

enum MANIP_reason_e {  // of a callback
    MANIP_NO_REASON = -1,
    MANIP_MOVED,  // by a single action
    MANIP_DRAGGED,
    MANIP_DRAG_BEGUN,
    MANIP_DRAG_ENDED,
    MANIP_SNAP_DRAGGED,
    MANIP_FLIPPED,  // follows MANIP_MOVED
    MANIP_HANDLE_ACTIVATED,
    MANIP_SNAPPED_TO_CSYS
};
enum MANIP_selection_mode_e {
    MANIP_CLIENTS_SELECTION = -1,
    MANIP_LINKED_SELECTION = 0,  // another manipulator of the chain sets it up
    MANIP_OWN_SELECTION = 1      // unless one is given
};
enum MANIP_gesture_flag_e { MANIP_IGNORE_POSITIONS = 1 };

using MANIP_cb_t = void (*)(int reason, MANIP_options_s* options);  // may change the record, and destroy the objects
using MANIP_gesture_cb_t = int (*)(DLG_cb_data_s* dialog, MANIP_options_s* options, QDUI_DIALOG_PICK_CB_s* event);

struct QDUTILSINT_EXPORT MANIP_options_s {
    enum OriginCoordinatesType : int { AbsoluteCoordinates = 0, WorkCoordinates = 1 };  // others count as the last

    DLG_cb_data_s* dialog_data = nullptr;  // the client's
    QDS::Math::Point3 origin{};
    QDS::Math::Matrix3 matrix{};
    QDS::Math::Point3 aux_point{};                                     // the client's own
    double rotate_angle = 0;                                           // of the current ball
    double distance = 0;                                               // of the current arrow
    double angle_snap_increment = 5;                                   // 0: whole degrees
    double distance_snap_increment = 0;                                // 0: round steps that follow the zoom
    double most_angle_snap = INFINITY, most_distance_snap = INFINITY;  // that can be typed
    bool snaps_to_nearest = false;                                     // else the next step needs most of the way
    double arrow_scale = 1;                                            // 0.1: an arrow follows a tenth of the way
    tag_t display_view = NULL_TAG;                                     // none: all
    MANIP_data_s* manip_data = nullptr;                                // owned

    int selection_mode = MANIP_CLIENTS_SELECTION;
    QDUI_selection_s* selection = nullptr;
    MANIP_gesture_cb_t client_gesture_cb = nullptr;  // hears of the gestures that the manipulator passes on
    bool init_gesture_context = true;                // MANIP_init_selection empties the selection
    bool extended_object_selection = false;          // objects of the model can be picked, too

    bool point_dialog_enabled = true;  // the snap toolbar offers the point constructor
    bool launch_point_dialog = true;   // else the client's loop ends with MANIP_point_response
    bool in_point_dialog = false;
    bool show_vector_button = true;    // else the client has one of its own
    bool launch_vector_dialog = true;  // else the client's loop ends with MANIP_vector_response
    bool in_vector_dialog = false;

    bool origin_fixed = false;        // no drag and no pick moves it
    bool no_geometry_update = false;  // an update draws nothing anew
    // What is typed is a further step; else it is the whole of it.
    bool incremental_angle = true, incremental_distance = true;
    unsigned char gwif_attribute = 0;           // for a toolkit that can dress the angle's field; ours can't
    int dirr_button_index = -1;                 // of the client's vector button
    DLG_cb_data_s* gwif_dialog_data = nullptr;  // where that button stands; none: in its dialog
    int gwif_position = -1;                     // any other: the toolkit chooses the places of the fields
    int handle_visible[MANIP_handle_count] = {1, 1, 1, 1, 1, 1, 1, 1, 1, 1};
    int current_handle_type = MANIP_HANDLE_NONE;

    MANIP_cb_t handle_activated_cb = nullptr;
    MANIP_cb_t moved_cb = nullptr;  // also MANIP_SNAPPED_TO_CSYS
    MANIP_cb_t begin_drag_cb = nullptr;
    MANIP_cb_t drag_cb = nullptr;  // also MANIP_SNAP_DRAGGED
    MANIP_cb_t end_drag_cb = nullptr;
    MANIP_cb_t flip_cb = nullptr;
    void (*angle_limit_cb)(double* angle, MANIP_options_s* options) = nullptr;  // may change what was typed

    SEL_filter_procedure_t filter_cb{};                                        // for all that is not the manipulator's
    UI_POINT_filter_fn_t point_filter_cb = nullptr;                            // in the point constructor
    bool (*snap_filter_cb)(tag_t object, MANIP_options_s* options) = nullptr;  // may the origin snap to it?
    GIT_drag_filter_t drag_filter_cb = nullptr;                                // its data is this record
    const char* axis_labels[3] = {};                                           // none at all: XC, YC and ZC
    const char* const* handle_texts = nullptr;  // what a handle does, by its type; none: as of a coordinate system
    void* point_filter_data = nullptr;
    MANIP_options_s *next = nullptr, *prev = nullptr;  // manipulators that share a selection

    int gesture_flags = 0;
    bool no_display_refresh = false;            // an update leaves making the display current to the client
    bool negate_distance = false;               // it is counted against the arrow
    bool reactivate_previous_handle = false;    // after a drag, the one from before it
    int handle_after_drag = MANIP_HANDLE_NONE;  // else this one
    bool planar = false;                        // it stays in its own XY plane
    bool drags_in_plane = false;                // so does the origin, unless it snaps or is typed
    bool allow_flip = true;
    bool origin_draggable = true, translation_draggable = true;
    int point_option = 0;  // the point constructor's extra_infer_options
    bool has_origin_gwif = true;
    bool enable_facet_selection = false;  // in the constructors
    OriginCoordinatesType origin_coordinates_type = AbsoluteCoordinates;
    CALLBACK_registered_fn_s* wcs_changed_handle = nullptr;

    bool IsManipAnimationObject(tag_t object) const;  // of any manipulator
    bool IsDraggableAnimationObject(tag_t object) const;
    void SetEnableFacetSelection(bool enable);
    void UpdateVisibilityOfIndividualHandles() const;  // of those that were created
    bool HasOriginGwif() const { return has_origin_gwif; }
    void SetHasOriginGwif(bool has);
    void SetOriginCoordinatesType(OriginCoordinatesType type);
};

// ---- Life ----
QDUTILSINT_EXPORT void MANIP_init_options(MANIP_options_s* options);  // with the axes of the work coordinate system
QDUTILSINT_EXPORT void MANIP_create_anim_object(MANIP_options_s* options);
QDUTILSINT_EXPORT void MANIP_update_anim_object(MANIP_options_s* options);  // to origin, matrix and labels
QDUTILSINT_EXPORT void MANIP_blank_anim_object(MANIP_options_s* options, bool blank);
// Unless its data is freed, the record can create its objects again.
QDUTILSINT_EXPORT void MANIP_destroy_anim_object(MANIP_options_s* options, bool free_data);
QDUTILSINT_EXPORT void MANIP_set_display_view(MANIP_options_s* options, tag_t view);
// What the current handle's value is counted from.
QDUTILSINT_EXPORT void MANIP_set_initial_distance(MANIP_options_s* options, double distance);
QDUTILSINT_EXPORT void MANIP_set_initial_rotate_angle(MANIP_options_s* options, double angle);

// ---- The selection ----
QDUTILSINT_EXPORT void MANIP_init_selection(MANIP_options_s* options);
QDUTILSINT_EXPORT void MANIP_activate_selection(MANIP_options_s* options);
QDUTILSINT_EXPORT void MANIP_deactivate_selection(MANIP_options_s* options, MANIP_gesture_cb_t clients_cb);
QDUTILSINT_EXPORT void MANIP_set_client_gesture_mask(MANIP_options_s* options, int mask);
QDUTILSINT_EXPORT void MANIP_SetCsysSelection(MANIP_options_s* options);  // it goes to the next one that is picked
// True: the gesture is the client's, too.
QDUTILSINT_EXPORT bool MANIP__process_gesture(QDUI_selection_s* selection, MANIP_options_s* options);

// ---- Handles ----
QDUTILSINT_EXPORT void MANIP_activate_handle(MANIP_options_s* options, MANIP_handle_type_t type);    // as if picked
QDUTILSINT_EXPORT void MANIP_deactivate_handle(MANIP_options_s* options, MANIP_handle_type_t type);  // if it is current
QDUTILSINT_EXPORT void MANIP_deactivate_current_handle(MANIP_options_s* options);                    // of the chain

// ---- Fields ----
// Shows the one of the current handle; with `set_values`, at the record's distance or angle.
QDUTILSINT_EXPORT void MANIP__manage_gwifs(MANIP_options_s* options, bool set_values, bool show_vector);
QDUTILSINT_EXPORT void MANIP__unmanage_gwifs(MANIP_options_s* options);
QDUTILSINT_EXPORT void MANIP_set_vector_button_sensitivity(MANIP_options_s* options);  // of the client's own

// ---- The constructors: for a new origin, and a new direction of the current axis ----
QDUTILSINT_EXPORT void MANIP_show_point_dialog(MANIP_options_s* options);
QDUTILSINT_EXPORT void MANIP_showPointDialogFromBlock(MANIP_options_s* options);
QDUTILSINT_EXPORT void MANIP__point_dialog_cb(QDUI_selection_s* selection);  // whose application data is a record
QDUTILSINT_EXPORT void MANIP_show_vector_dialog(MANIP_options_s* options);

// A developer's dialog that tries all this on a line, and shows the facets of bodies.
QDUTILSINT_EXPORT void MANIP_test(int unused);
