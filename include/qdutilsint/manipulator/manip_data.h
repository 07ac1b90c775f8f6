// The state of a manipulator. Clients may set `handles_only` before it is created, and read the rest.
#pragma once
#include <optional>

#include "qdutilsint/handles/csys_disp_obj.h"
#include "qdutilsint/manipulator/manip.h"
#include "qdutilsint/vector/ui_dirr.h"

struct MANIP_anim_obj_s {  // its display objects, of which any may be missing, and the geometry that they point to
    tag_t root = NULL_TAG, origin_handle = NULL_TAG;
    tag_t translate_handles[3] = {}, rotate_handles[3] = {}, axis_objects[3] = {};
    tag_t csys_object = NULL_TAG;

    QDS::Math::Point3 origin{};
    QDS::Math::Matrix3 matrix{};
    std::string label_buffers[3]{};
    CSYS_disp_obj_data_s csys_geom_data{};
    DISP_OBJ_offset_point_s translate_geometry[3]{}, rotate_geometry[3]{}, axis_geometry[3]{};
    QDS::Math::Vector3 rotation_axes[3]{};

    QDUTILSINT_EXPORT tag_t handle(int type) const;
};

struct QDUTILSINT_EXPORT MANIP_data_s {
    MANIP_anim_obj_s anim_obj{};
    int handle_types[MANIP_handle_count] = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9};  // the application data of the handles
    bool handles_only = false;  // nothing else can be picked, and there is no vector button and no first prompt
    int last_reason = MANIP_NO_REASON;

    // ---- The current handle ----
    tag_t current_handle = NULL_TAG;
    int current_handle_type = MANIP_HANDLE_NONE, previous_handle_type = MANIP_HANDLE_NONE;
    double initial_angle = 0, initial_distance = 0;  // that its value is counted from
    double shown_angle = 0, shown_distance = 0;
    QDS::Math::Point3 start_origin{};  // from which an arrow's drag is measured

    // ---- A drag ----
    int handle_before_drag = MANIP_HANDLE_ORIGIN;
    QDS::Math::Point3 last_cursor{};  // in device coordinates, with y downwards
    bool rotation_reversed = false;   // the axis points away from the user
    double accumulated_angle = 0;     // that the pointer has gone round
    double angle_snap_remainder = 0;  // what no step has used of the accumulated angle
    double last_angle_step = 0;
    QDS::Math::Vector3 drag_delta{};  // the origin's last move

    // For clients, as at the start of the drag.
    int drag_direction_class = 0;    // whether the pointer's x or y moves the handle best: 0, 1, or 2 for neither
    QDS::Math::Vector3 drag_axis{};  // an arrow's work axis in the view
    double drag_scales[5] =
        {};  // the depth of the work origin; degrees per pixel in x and y; lengths per pixel likewise

    // ---- The selection ----
    int client_gesture_mask = 0;
    bool csys_snap_active = false, csys_snap_pending = false;
    bool vector_selection_active = false;  // a pick aligns the current axis
    SEL_filter_s clients_filter{};         // comes back after that
    std::shared_ptr<UI_DIRR_frame_s> dirr_frame{};
    UI_DIRR_options_s dirr_options{};

    // ---- Fields: their identifiers, and what their items are bound to ----
    int distance_gwif = 0, angle_gwif = 0, origin_gwif = 0, vector_gwif = 0;
    double distance_value = 0, angle_value = 0, origin_values[3] = {};
    double angle_snap_increment = 45, distance_snap_increment = 0;
    int gwif_offset[2] = {};                         // of the one that was placed last
    std::optional<QDS::Math::Point3> gwif_anchor{};  // the place of the one that was placed last
    int gwif_width = 6;
    QDS::Math::Point3 coords_origin{};  // what the origin's coordinates refer to
    QDS::Math::Matrix3 coords_matrix{};

    void SetFocusToGwif();  // of the current handle
};
