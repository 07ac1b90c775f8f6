// What a caller asks of the point constructor, and what it gets back.
#pragma once
#include <array>
#include <string>

#include "qdutilsint/export.h"
#include "spacework/so_update_option.h"
#include "widgetry/gestures/git_rub.h"
#include "widgetry/gestures/git_snap.h"

enum UI_POINT_base_method_t : int {
    UI_POINT_INFERRED_PT,
    UI_POINT_CURSOR_PT,
    UI_POINT_EXISTING_PT,
    UI_POINT_END_PT,
    UI_POINT_CONTROL_PT,
    UI_POINT_INTERSECT_PT,
    UI_POINT_CENTER_PT,
    UI_POINT_ANGLE_PT,
    UI_POINT_QUADRANT_PT,
    UI_POINT_ON_CURVE_PT,
    UI_POINT_ON_SURFACE_PT,
    UI_POINT_BETWEEN_PT,
    UI_POINT_SPLINE_POLE_PT,
    UI_POINT_SPLINE_DEFPT_PT,
    UI_POINT_EXPRESSION_PT,
    UI_POINT_OFFSET_CSYS_PT,
    UI_POINT_PROJECT_PT,
    UI_POINT_DIALOG_PT,  // no way to a point: the entry of a host's menu that opens the whole constructor
    UI_POINT_FIXED_PT,
    UI_POINT_CONSTRUCTED_PT,  // too involved for a point block to show
    UI_POINT_NUM_MODE_OPTIONS,
    // The first of the options' `methods`. Callers know this number, so methods go on at 21.
    UI_POINT_FIRST_ENABLED_PT = 20
};

enum UI_POINT_types_allowed_t : int {
    UI_POINT_NON_ASSOCIATIVE = 0,
    UI_POINT_ASSOCIATIVE_ONLY = 1,    // so there is no cursor location
    UI_POINT_ASSOCIATIVE_WANTED = 2,  // where the method allows it
    UI_POINT_ASSOCIATIVE_COPY = 3     // only, and a fixed point that is picked gets an associative copy
};
constexpr bool UI_POINT_requires_associative(UI_POINT_types_allowed_t type) {
    return type & ~UI_POINT_ASSOCIATIVE_WANTED;
}

enum UI_POINT_offset_method_t : int {
    UI_POINT_NO_OFFSET,
    UI_POINT_RECTANGULAR_OFFSET,
    UI_POINT_CYLINDRICAL_OFFSET,
    UI_POINT_SPHERICAL_OFFSET,
    UI_POINT_VECTOR_OFFSET,
    UI_POINT_CURVE_OFFSET
};

enum UI_POINT_reference_t : int {  // what typed coordinates and offsets refer to
    UI_POINT_IN_WCS,
    UI_POINT_IN_WORK_PART,  // absolute, and taken as they are
    UI_POINT_IN_DISPLAYED_PART,
    UI_POINT_IN_MAP_VIEW
};

enum UI_POINT_interpart_t : int {  // what becomes of a pick in another part
    UI_POINT_INTERPART_DIRECT,     // the point refers to it
    UI_POINT_INTERPART_NONE,       // the point is not associative
    UI_POINT_INTERPART_BY_TOGGLE,  // as the next while the user's toggle is on, else as the one before
    UI_POINT_INTERPART_COPY        // the point refers to a linked copy in the work part
};

// The types are the object's type and subtype. 0 refuses it.
using UI_POINT_filter_fn_t = int (*)(tag_t* object, int types[], void* filter_data, QDUI_selection_s* selection);
// May the object be dragged, or double-clicked? 0 says no.
using UI_POINT_gesture_filter_fn_t = int (*)(SEL_selected_object_s* object, void* client_data,
                                             QDUI_selection_s* selection);
// False ends the constructor's selection. Clearing `handled` lets the constructor go on with the gesture.
using UI_POINT_gesture_fn_t = bool (*)(QDUI_selection_s* selection, void* client_data, bool* handled,
                                       QDUI_DIALOG_PICK_CB_s* gesture);

// Start with UI_POINT_init_options. Places are in the work part unless a field says otherwise.
struct UI_POINT_options_s {
    bool require_change = false;      // OK at the starting point gives no point
    bool no_temp_marker = true;       // else each point that is given is marked in the graphics window
    bool no_vector_display = false;   // no cone head along an offset
    bool use_component_part = false;  // what is picked on a component is referred to in that one's own part
    UI_POINT_base_method_t method = UI_POINT_INFERRED_PT;            // to start with; afterwards the one that was used
    std::array<bool, UI_POINT_NUM_MODE_OPTIONS> method_flags = [] {  // the caller's own; never read
        std::array<bool, UI_POINT_NUM_MODE_OPTIONS> all{};
        all.fill(true);
        return all;
    }();
    QDS::Math::Point3 point{};  // to start at; afterwards the result
    tag_t coord_exp[3] = {};    // afterwards: the expressions of X, Y and Z
    UI_POINT_types_allowed_t point_type = UI_POINT_ASSOCIATIVE_WANTED;
    UI_POINT_offset_method_t offset_method = UI_POINT_NO_OFFSET;
    QDS::Math::Vector3 offset{};   // OK adds it to the point
    double offset_values[3] = {};  // as they are typed, in the terms of the offset method
    double angle = 0;              // on an arc, in degrees
    double parms[2] = {};          // from 0 to 1: on a curve, or U and V; between two points, a percentage
    tag_t csys = NULL_TAG;         // of UI_POINT_OFFSET_CSYS_PT
    tag_t selected_object = NULL_TAG, second_object = NULL_TAG;  // afterwards: what the point was taken from
    tag_t selection_view = NULL_TAG;                             // afterwards: where it was picked
    std::string prompt{};                                        // the caller's cue
    tag_t part = NULL_TAG;                                       // that gets the point; none: the work part
    SO_update_option_t update_option = SO_after_modeling;        // of all that is made
    UI_POINT_filter_fn_t filter_cb = nullptr;                    // asked when the constructor has no objection
    void* filter_reserved = nullptr;                             // never read
    UI_POINT_reference_t coord_reference = UI_POINT_IN_WORK_PART;
    void* client_data = nullptr;            // for all callbacks but `filter_cb` and `tcb_callback`
    tag_t point_tag = NULL_TAG;             // a point to edit
    tag_t map_view = NULL_TAG;              // a member view of a drawing, into which picks and results are mapped
    bool creator_flag_a = true;             // curves may cross only as they are seen, or when extended
    bool map_cursor_to_dwg = true;          // a cursor location lies on the sheet, not in the view under it
    bool arc_centres = false;               // centres are those of what a drawing shows as arcs
    bool allow_nested_constructor = false;  // UI_POINT_DIALOG_PT opens it; else the host's loop ends, and the host does
    bool special_mode = true;               // it opens as a special function
    bool keep_journalling = false;          // else the journal pauses during UI_POINT_construct
    int num_methods = 0;                    // those that are offered, in their order; none: the usual ones
    UI_POINT_base_method_t* methods = nullptr;  // stays the caller's
    int num_excluded = 0;                       // those that are left out of the usual ones
    UI_POINT_base_method_t* excluded = nullptr;
    GIT_toggle_fn_t tcb_callback = nullptr;  // hears of the switches of the selection
    void* tcb_data = nullptr;
    void* filter_data = nullptr;                                  // for `filter_cb`; none: the frame
    int response = 0;                                             // afterwards: a UI_POINT_response_t
    UI_POINT_base_method_t nested_method = UI_POINT_INFERRED_PT;  // a nested constructor starts with it
    std::string text_a{}, text_b{};                               // never read

    // ---- Gestures that the client handles ----
    bool enable_drag = false;
    UI_POINT_gesture_fn_t drag_cb = nullptr;
    UI_POINT_gesture_filter_fn_t drag_filter_cb = nullptr;
    bool enable_dbclick = false;
    UI_POINT_gesture_fn_t dbclick_cb = nullptr;
    UI_POINT_gesture_filter_fn_t dbclick_filter_cb = nullptr;
    bool allow_display_objects = false;  // handles can be picked
    GIT_rub_fn_t rubber_cb = nullptr;
    GIT_snap_candidate_fn_t snap_candidate_cb = nullptr;
    bool enable_spaceball = false;               // also lets the pointer's moves through
    UI_POINT_gesture_fn_t gesture_cb = nullptr;  // hears of those moves
    bool no_cue = false;                         // the prompt area is left alone
    bool extra_gesture = false;                  // lets the spaceball through, and nothing else
    UI_POINT_gesture_fn_t spaceball_cb = nullptr;
    bool show_snap_toolbar = false;  // with the inferred and the fixed method
    bool toolbar_drag = false;       // drags snap, too

    bool cursor_smart_point = false;  // typed numbers and cursor locations become expressions; picked points are copied
    bool edit_may_associate = false;  // a fixed point that is edited may become associative
    bool facet_selection = false;     // faces and edges of facet bodies can be picked
    bool creator_flag_c = false;      // a crossing of curves is checked against the one that is nearest to the pick
    void *reserved_c = nullptr, *reserved_d = nullptr, *reserved_e[3] = {};  // never read
    void* dialog_flag = nullptr;                                             // any: the dialog is started as flagged
    bool keep_scope = false;                                                 // the default selection scope stays
    bool from_wrapper = false;                                               // a location request has called
    int reserved_int_a = 1;                                                  // never read
    bool inherit_in_menu = false;                                            // never read
    int snap_toggles_mask = -1;             // the snaps that are on; negative: as the selection has them
    int snap_mask = INFER_PT_all_switches;  // those that a point block offers
    bool work_part_only = false;            // with UI_POINT_INTERPART_DIRECT: points follow the work part alone
    UI_POINT_interpart_t interpart_mode = UI_POINT_INTERPART_DIRECT;
    int reserved_int_b = -1;                          // never read
    bool suppress_temp_display = false;               // the point belongs to the member view in which it was picked
    bool reserved_flag = false;                       // never read
    int reserved_int_c = 0;                           // never read
    void* extra_snap = nullptr;                       // any: plain positions on objects snap, too
    tag_t result_view = NULL_TAG;                     // afterwards: the member view that the point belongs to
    bool creator_flag_d = false;                      // on a drawing, offsets and markers are in the terms of the sheet
    bool base_point_to_view = false;                  // typed coordinates give a point in the frame's `point_view`
    bool narrow_types = false;                        // no section edges and segments
    bool replace_lightweight = false;                 // a lightweight occurrence stands for its representation's
    int extra_infer_options = 0;                      // INFER_PT_option_e
    bool no_selection_intent = false;                 // curves are taken one by one, not as sections
    bool keep_scope_b = false, keep_scope_c = false;  // either: the dialog neither takes over nor restores the scope
    const char* command_name = nullptr;               // of the command that asks; the dialog then starts as one, too
    bool facet_modeling = false;                      // edges and faces of facets count as edges and faces
    bool creator_flag_e = false;                      // loaded offsets show their values rather than their formulas
};

// The defaults, with the work part and what follows from the session.
QDUTILSINT_EXPORT void UI_POINT_init_options(UI_POINT_options_s* options);
