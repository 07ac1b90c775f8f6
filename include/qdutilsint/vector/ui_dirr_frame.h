// The working record of one vector constructor, and the steps by which a dialog or a block drives it.
// application/vector/vector_dialog.cpp is such a dialog.
#pragma once
#include <functional>
#include <vector>

#include "qdutilsint/point/options.h"
#include "qdutilsint/vector/ui_dirr.h"
#include "spacework/dirr.h"
#include "viewkit/disp_obj.h"

inline constexpr const char* UI_DIRR_command_name = "QDS::UI::Comp::VectorConstructor";  // its object: the options

enum UI_DIRR_condition_e { UI_DIRR_SPECIFIED = 1, UI_DIRR_POINT_UNSELECTED = 3, UI_DIRR_NOTHING_YET = 4 };
enum UI_DIRR_location_e {  // how a place on a curve is given
    UI_DIRR_ARC_LENGTH,
    UI_DIRR_SHARE_OF_LENGTH,  // from 0 to 1
    UI_DIRR_CURVE_PARAMETER,
    UI_DIRR_THROUGH_POINT
};
enum UI_DIRR_solution_e { UI_DIRR_AXIS_OF_FACE, UI_DIRR_NORMAL_AT_POINT };  // of a round face

struct UI_DIRR_frame_s {
    UI_DIRR_options_s options{};
    UI_DIRR_toolkit_mode_t toolkit_mode = UI_DIRR_TOOLKIT_MENU;
    bool initialized = true;
    int area = 0;                          // of the memory manager
    DLG_cb_data_s* dialog_data = nullptr;  // the host
    std::string cue{};
    const char* palette_label = "";  // the method's name
    const char* status_text = "";    // describes what was made last

    // ---- The menu ----
    int menu_index = -1;  // its item in the host
    int menu_option = 0;  // the row of the method
    std::string menu_label{};
    std::vector<UI_DIRR_base_method_t> menu_methods{};
    MT_rows menu_labels{}, menu_icons{};
    bool fixed_available = false;  // set before the menu is made, for a direction that was given by its numbers

    // ---- Picking ----
    QDUI_selection_s* selection = nullptr;
    bool owns_selection = false;    // else it is the client's
    bool selection_active = false;  // it takes the picks
    bool point_active = false;      // the point constructor takes the picks
    bool keep_selection = false;    // its list outlasts a change of method
    int (*pick_handler)(UI_DIRR_frame_s*) = nullptr;
    QDS::Math::Point3 pick_point{};   // of the last pick, in the displayed part
    tag_t selection_view = NULL_TAG;  // the view of the last pick
    tag_t picked_display_object = NULL_TAG;
    UI_POINT_frame_s* point_frame = nullptr;  // owned
    UI_POINT_options_s own_point_options{};   // unless the options bring some

    // ---- What the direction is taken from ----
    int num_constraints = 0;
    tag_t constraint_tag[2] = {};      // as it refers to them: an object or a point, then a point
    tag_t occ_constraint_tag[2] = {};  // as they were picked
    bool reverse = false;
    double i = 0, j = 0, k = 0;      // in work coordinates
    double phi = 0, theta = 0;       // the same in degrees: down from ZC, and about it from XC
    bool text_entry = false;         // they were typed
    QDS::Math::Point3 base_point{};  // for these numbers, unless they start at the work origin
    tag_t expression = NULL_TAG;     // whose value is a vector
    bool use_plane = false;          // the view's methods take the axes of this transform or coordinate system
    tag_t plane_xform = NULL_TAG;

    // On a curve.
    int curve_location = UI_DIRR_ARC_LENGTH;
    double curve_parameter = 0;  // in the terms of the location
    DIRR_curve_option_e curve_options[3] = {DIRR_tangent, DIRR_normal, DIRR_binormal};
    int curve_index = 0;  // the chosen one of these

    // On a face. Parameters are shares of their ranges, from 0 to 1.
    double u = 0, v = 0;
    QDS::Math::Point3 surface_point{};  // where it was picked, in the displayed part
    double surface_parms[2] = {};       // where it was picked, by its parameters
    int num_solutions = 0, solution = UI_DIRR_AXIS_OF_FACE;

    // A point that the host gives for either, and the face or the curve that can use one.
    bool point_given = false;
    int not_given_point = 1;  // 0: the given point is the one to use
    tag_t given_point = NULL_TAG;
    tag_t face_point_face = NULL_TAG, face_point_curve = NULL_TAG;

    // Of a coordinate system.
    int csys_axis = 0;                  // 0 is X, 1 is Y, else Z
    int highlighted_axis = -1;          // the one under the pointer,
    tag_t highlighted_csys = NULL_TAG;  // and whose it is
    tag_t axis_highlight = NULL_TAG;    // the display object that highlights it
    DISP_OBJ_offset_point_s axis_bar{};

    // ---- The result, and who is told ----
    tag_t vector = NULL_TAG;
    int condition = UI_DIRR_NOTHING_YET;
    bool creating = false;
    UI_DIRR_vector_cb_t vector_cb = nullptr;  // in the constructor's own dialog, its data is the frame
    bool callback_invoked = false;            // the host's to set: an inferred pick then ends the picking
    std::function<void()> point_taken_cb{};   // after each point from the point constructor
    void (*destroy_cb)(void* client_data) = nullptr;
    void* drag_data = nullptr;  // for the options' drag_cb, in place of their client_data

    int calls_inside = 0;   // that may reach the client
    bool is_freed = false;  // by the client, in the middle of such a call: the outermost takes the frame along
};

// ---- Methods ----
QDUTILSINT_EXPORT UI_DIRR_base_method_t UI_DIRR__ask_base_method(int subitem_index);
QDUTILSINT_EXPORT UI_DIRR_base_method_t UI_DIRR__ask_base_mapped_method(int code);  // of an older caller
QDUTILSINT_EXPORT void UI_DIRR__configure_menu(UI_DIRR_frame_s* frame, MT_options_s* menu_options);
QDUTILSINT_EXPORT void UI_DIRR__set_prompt(UI_DIRR_frame_s* frame, UI_DIRR_base_method_t method);
QDUTILSINT_EXPORT void UI_DIRR__update_cue(UI_DIRR_frame_s* frame);
// Readies the selection for the method; one that needs no pick makes its direction at once.
QDUTILSINT_EXPORT void UI_DIRR__set_base_mode(UI_DIRR_frame_s* frame, UI_DIRR_base_method_t method);
QDUTILSINT_EXPORT void UI_DIRR__reinitialize_data(UI_DIRR_frame_s* frame, bool clear_constraints);
QDUTILSINT_EXPORT void UI_DIRR__init_point_from_dirr_options(const UI_DIRR_options_s* options,
                                                             UI_POINT_options_s* point_options);

// ---- What the selection takes, for a host that sets it up itself ----
QDUTILSINT_EXPORT void UI_DIRR__enable_inferred_selections(UI_DIRR_frame_s* frame);
QDUTILSINT_EXPORT void UI_DIRR__enable_edge_curve_axis(UI_DIRR_frame_s* frame);
QDUTILSINT_EXPORT void UI_DIRR__enable_faces_planes(UI_DIRR_frame_s* frame);

// ---- Making the direction. It becomes the frame's `vector`, and the client is told. ----
// Errors of values, angles, points, ports and meshes are shown to the user; the others are thrown.
QDUTILSINT_EXPORT int UI_DIRR__create_vector(UI_DIRR_frame_s* frame);       // by the method, in place of the last one
QDUTILSINT_EXPORT int UI_DIRR__create_from_values(UI_DIRR_frame_s* frame);  // both answer 1 for a length of zero
QDUTILSINT_EXPORT void UI_DIRR__create_on_surface(UI_DIRR_frame_s* frame);
QDUTILSINT_EXPORT void UI_DIRR__create_on_face_at_point(UI_DIRR_frame_s* frame);  // when it has both
// From an object that the host has had picked.
QDUTILSINT_EXPORT int UI_DIRR__process_selection_external(UI_DIRR_frame_s* frame, tag_t object, const int kind[]);
QDUTILSINT_EXPORT void UI_DIRR__create_datum_axis_external(UI_DIRR_frame_s* frame, tag_t axis);
QDUTILSINT_EXPORT void UI_DIRR__create_datum_plane_external(UI_DIRR_frame_s* frame, tag_t plane);
QDUTILSINT_EXPORT void UI_DIRR__create_edge_curve_axis_external(UI_DIRR_frame_s* frame, tag_t object);
QDUTILSINT_EXPORT void UI_DIRR__create_on_curve_external(UI_DIRR_frame_s* frame, tag_t curve);
QDUTILSINT_EXPORT void UI_DIRR__create_on_face_external(UI_DIRR_frame_s* frame, tag_t face);
QDUTILSINT_EXPORT void UI_DIRR__create_on_face_or_plane_external(UI_DIRR_frame_s* frame, tag_t object);
QDUTILSINT_EXPORT bool UI_DIRR__handle_point_selected(UI_DIRR_frame_s* frame, tag_t point);  // true: it was the last
QDUTILSINT_EXPORT bool UI_DIRR__handle_unselect_point(tag_t object, UI_DIRR_frame_s* frame);
// Brings a new direction into the work part, and shows it.
QDUTILSINT_EXPORT void UI_DIRR__update_after_create_external(UI_DIRR_frame_s* frame);

// ---- Other ways to take it from a face. A face may be a collector, a point null. ----
QDUTILSINT_EXPORT bool UI_DIRR__check_for_cylindrical_face(tag_t face, tag_t point);
QDUTILSINT_EXPORT bool UI_DIRR__can_have_alternate_solution(tag_t face, tag_t point);
QDUTILSINT_EXPORT bool UI_DIRR__can_specify_point_on_face(const UI_DIRR_frame_s* frame, tag_t face);
QDUTILSINT_EXPORT void UI_DIRR__set_next_solution(UI_DIRR_frame_s* frame);
QDUTILSINT_EXPORT void UI_DIRR__set_prev_solution(UI_DIRR_frame_s* frame);

// ---- Editing ----
// Reads how the frame's `options.vector` is defined. Its method, values, origin and part go to the given options.
QDUTILSINT_EXPORT void UI_DIRR__populate_frame_data(UI_DIRR_frame_s* frame, UI_DIRR_options_s* options);
inline UI_DIRR_type_t UI_DIRR__type_of(tag_t object) {
    return AXIS_is_axis(object) ? UI_DIRR_TYPE_AXIS : UI_DIRR_TYPE_DIRECTION;
}
QDUTILSINT_EXPORT double UI_DIRR__ask_curve_length(tag_t curve);  // in the work part's unit; 0: it is missing
// The place on the picked curve that is nearest to `pick_point`, in the terms of the location.
QDUTILSINT_EXPORT void UI_DIRR__take_curve_parameter_from_pick(UI_DIRR_frame_s* frame);
QDUTILSINT_EXPORT QDS::Math::Vector3 UI_DIRR__ask_direction(UI_DIRR_type_t type, tag_t object);
QDUTILSINT_EXPORT QDS::Math::Point3 UI_DIRR__ask_point(UI_DIRR_type_t type, tag_t object);
QDUTILSINT_EXPORT void UI_DIRR__assign_values(UI_DIRR_frame_s* frame, const QDS::Math::Vector3& components);
QDUTILSINT_EXPORT void UI_DIRR__convert_cartesian_coords(UI_DIRR_frame_s* frame);  // to the angles
QDUTILSINT_EXPORT void UI_DIRR__convert_spherical_coords(UI_DIRR_frame_s* frame);  // to the components
QDUTILSINT_EXPORT void UI_DIRR__temp_display(UI_DIRR_frame_s* frame);
