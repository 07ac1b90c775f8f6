// The working record of one point constructor: its options, and how far the user has come.
#pragma once
#include <functional>
#include <vector>

#include "corebase/c_msg.h"
#include "numerix/units.h"
#include "qdutilsint/point/options.h"

using UI_POINT_response_t = response_e;
constexpr UI_POINT_response_t UI_POINT_CONTINUE = RESPONSE_OK;  // of a step; of the dialog: OK, but no new point
constexpr UI_POINT_response_t UI_POINT_DONE = RESPONSE_GIVEN;

enum UI_POINT_state_t : int {  // what is waited for
    UI_POINT_AWAITS_BASE = 0,
    UI_POINT_AWAITS_ANGLE = 1,
    UI_POINT_AWAITS_OFFSET = 2,
    UI_POINT_AWAITS_CURVE_PARM = 3,
    UI_POINT_AWAITS_FACE_PARMS = 4,
    UI_POINT_AWAITS_GUIDE = 6,  // the vector or the curve of an offset
    UI_POINT_AWAITS_CSYS_COORDS = 7,
    UI_POINT_COORDS_TYPED = 8,
    UI_POINT_COMPLETE = 9,
    UI_POINT_PICK_FAILED = 10  // the step has told the user why
};

enum UI_POINT_parm_mode_t : int {  // how a place on a curve is given
    UI_POINT_PLAIN_PARM = -1,
    UI_POINT_ARC_LENGTH = 0,
    UI_POINT_PERCENT_OF_LENGTH = 1,
    UI_POINT_PERCENT_OF_PARM = 2
};
enum UI_POINT_curve_offset_t : int { UI_POINT_OFFSET_BY_LENGTH = 0, UI_POINT_OFFSET_BY_PERCENT = 1 };

enum UI_POINT_offset_field_t : int {  // the first of an offset method's fields
    UI_POINT_RECTANGULAR_FIELDS = 0,  // X, Y, Z
    UI_POINT_CYLINDRICAL_FIELDS = 3,  // radius, angle, Z
    UI_POINT_SPHERICAL_FIELDS = 6,    // radius, two angles
    UI_POINT_DISTANCE_FIELD = 9,
    UI_POINT_ARC_LENGTH_FIELD = 10,
    UI_POINT_PERCENT_FIELD = 11,
    UI_POINT_NUM_OFFSET_FIELDS = 12
};
struct UI_POINT_offset_field_s {
    const char* suffix;  // of its expression's name
    KQ_UNIT_MEASURE_TYPE_e measure;
    std::string text = "0";
    tag_t exp = NULL_TAG;
    tag_t loaded_exp = NULL_TAG;  // the one that the edited point came with
};

struct UI_POINT_frame_s;
using UI_POINT_step_t = UI_POINT_response_t (*)(UI_POINT_frame_s* frame);
using UI_POINT_object_fn_t = void (*)(void* client_data, tag_t object);

// All but the options. A field "loaded_…" is the expression that the edited point came with.
struct UI_POINT_run_s {
    bool initialized = false;
    bool in_dialog = false;         // it belongs to the constructor's own dialog
    bool in_point_block = false;    // it belongs to a point block of another; with neither, to a host's menu or toolbar
    bool selection_active = false;  // outside the constructor's dialog: picks come here
    DLG_cb_data_s* dialog_data = nullptr;
    QDUI_selection_s* selection = nullptr;
    UI_POINT_state_t state = UI_POINT_AWAITS_BASE;
    UI_POINT_types_allowed_t types_allowed = UI_POINT_NON_ASSOCIATIVE;  // any other: associative points are made
    int coord_mode = 0;                                                 // cu0007() at the start

    // ---- The menu of methods ----
    int method_index = -1;  // its item in the host's dialog
    int menu_option = 0;    // the row of the present method
    std::vector<UI_POINT_base_method_t> menu_methods{};
    MT_rows menu_labels{}, menu_bitmaps{};
    std::string option_label{};  // of the item
    std::string mode_msg{};      // the present method's name
    std::string cue_text{};
    UI_POINT_base_method_t start_method = UI_POINT_INFERRED_PT;
    bool toolbar_active = false;   // the snap toolbar is up
    bool show_options = true;      // the user may choose whether the point is associative
    bool object_required = false;  // coordinates alone won't do

    // ---- Coordinates, in the terms of `coord_reference` ----
    std::string coord_texts[3] = {"0", "0", "0"};
    QDS::Math::Point3 coord_values{};
    tag_t coord_field_exp[3] = {}, loaded_coord_exp[3] = {};
    UI_POINT_reference_t reference_at_start = UI_POINT_IN_WORK_PART;

    // ---- Picks ----
    QDS::Math::Point3 pick_point{}, first_pick_point{};  // in the displayed part: the last pick, and the first of two
    tag_t picked_object = NULL_TAG, picked_object2 = NULL_TAG;
    int picked_type = 0;                 // of the first
    tag_t reference_object = NULL_TAG;   // the coordinate system of UI_POINT_OFFSET_CSYS_PT
    bool made_reference_object = false;  // it goes when the step is given up
    tag_t between_points[2] = {};
    int gesture_vseq = 0;  // the view of the last gesture
    int view_vseq = 0;     // in which the point is shown
    int base_pick_vseq = 0,
        curve_pick_vseq = 0;  // in which an offset's base and curve were picked; the dialog's to set

    // ---- Parameters of the method ----
    std::string parm_text = "0", v_text = "0";              // the first: on a curve, an angle, a percentage, or U
    tag_t parm_exp = NULL_TAG, loaded_parm_exp = NULL_TAG;  // on a curve
    UI_POINT_parm_mode_t parm_mode = UI_POINT_PLAIN_PARM;
    bool parm_reversed = false;        // a plain parameter counts from the curve's end
    tag_t curve_ref_point = NULL_TAG;  // the others count from this point
    tag_t u_exp = NULL_TAG, v_exp = NULL_TAG, loaded_u_exp = NULL_TAG, loaded_v_exp = NULL_TAG;
    tag_t angle_exp = NULL_TAG, loaded_angle_exp = NULL_TAG;
    tag_t percent_exp = NULL_TAG, loaded_percent_exp = NULL_TAG;  // between two points
    tag_t point_exp = NULL_TAG;                                   // an expression whose value is a point

    // ---- The offset ----
    double offset_field_values[3] = {};  // of the present method's fields
    UI_POINT_offset_field_s offset_fields[UI_POINT_NUM_OFFSET_FIELDS] = {
        {"_xdelta", MEASURE_LENGTH},   {"_ydelta", MEASURE_LENGTH}, {"_zdelta", MEASURE_LENGTH},
        {"_radius", MEASURE_LENGTH},   {"_angle", MEASURE_ANGLE},   {"_zdelta", MEASURE_LENGTH},
        {"_radius", MEASURE_LENGTH},   {"_angle1", MEASURE_ANGLE},  {"_angle2", MEASURE_ANGLE},
        {"_distance", MEASURE_LENGTH}, {"_arclen", MEASURE_LENGTH}, {"_percent", MEASURE_UNITLESS}};
    tag_t offset_base = NULL_TAG;           // the point that it starts from
    tag_t offset_guide = NULL_TAG;          // the direction or the curve that it follows
    bool offset_reverse = false;            // of a loaded one: against the guide
    bool show_offset = false;               // its marker and cone head are up
    bool offset_mode_changed = false;       // the base is to be taken from the coordinate fields
    QDS::Math::Vector3 offset_direction{};  // of one along a vector
    double vector_distance = 0;             // how far one goes along a vector
    QDS::Math::Point3 curve_point{};        // along a curve: the place on it that is nearest to the base
    double curve_parm = 0;                  // the parameter of that place
    double curve_sense = 1;                 // -1: against the curve
    UI_POINT_curve_offset_t curve_offset_kind = UI_POINT_OFFSET_BY_LENGTH;
    double curve_distance = 0, curve_percent = 100;
    bool arc_length_entered = false;  // until then the distance is the curve's whole length

    // ---- The result ----
    tag_t pt_tag = NULL_TAG;          // the point so far
    tag_t result_tag = NULL_TAG;      // a handle, or unloaded facets, that were picked in its place
    QDS::Math::Point3 start_point{};  // `point` at the start
    tag_t point_view = NULL_TAG;      // the member view that an edited point belongs to
    bool reset = false;               // the coordinates give a point though nothing was picked
    bool editing = false;             // `point_tag`
    bool edit_started = false;
    bool edits_fixed_point = false;  // which stays so
    bool will_be_fixed = false;      // by the dialog at the end, unless the user thinks again
    int load_error = 0;              // at which the loading of its definition stopped

    // ---- Who does the next step, and who is told ----
    UI_POINT_step_t selection_cb = nullptr;                           // for a pick or a snap
    UI_POINT_step_t position_cb = nullptr;                            // for a plain position
    UI_POINT_step_t data_input_cb = nullptr;                          // for typed numbers
    void (*reject_cb)(UI_POINT_frame_s*) = nullptr;                   // gives up the step; it clears or replaces itself
    std::function<void(UI_POINT_frame_s*, tag_t point)> status_cb{};  // after each step
    UI_POINT_object_fn_t point_cb = nullptr;                          // the point is complete
    UI_POINT_object_fn_t snap_object_cb = nullptr;                    // a drag has ended on this object
    UI_POINT_object_fn_t pick_cb = nullptr;                           // picked for an intersection
    void (*destroy_cb)(void* client_data) = nullptr;                  // the selection is gone
    void* drag_client_data = nullptr;                                 // for `drag_cb`, in place of `client_data`
    bool (*interpart_test)(QDUI_selection_s*, tag_t object) = nullptr;  // is it in another part?
};

// Whatever takes options takes a frame, too. UI_POINT_new_frame makes one.
struct UI_POINT_frame_s : UI_POINT_options_s, UI_POINT_run_s {};
