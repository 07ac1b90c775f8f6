// The record of WCS Dynamics, and what its files ask of each other. There is one run at a time.
#pragma once
#include <array>

#include "corebase/error.h"
#include "modelaid/wcs_set.h"
#include "qdutilsint/handles/csys_disp_obj.h"
#include "qdutilsint/handles/handle_type.h"
#include "qdutilsint/vector/ui_dirr.h"
#include "src/handles/triad.h"
#include "undoledger/undo.h"

namespace QDS::WcsDyn {

inline constexpr const char* source = "ui_wcsdyn";
inline constexpr double tolerance = 1e-10;

struct Values {                                         // what an undo takes back beside the system itself
    MANIP_handle_type_t current = MANIP_HANDLE_ORIGIN;  // the handle in use
    WCS_s start{};                                      // the system when its action began
    double distance = 0, angle = 0;                     // from there; angles are in degrees
    double snap_distance = 0, snap_angle = 45;          // never negative; 0: values are rounded. Kept for the next run.
};

struct Display {
    tag_t root = NULL_TAG, hint = NULL_TAG;
    std::array<tag_t, MANIP_handle_count> handles{};                   // by type
    std::array<DISP_OBJ_offset_point_s, MANIP_handle_count> places{};  // the same; the origin's is its own
    std::array<Math::Vector3, 3> axes{};                               // that the balls turn about
    WCS_s drawn{};
    CSYS_disp_obj_data_s triad{};
};

struct Drag {
    bool active = false, has_moved = false;
    bool reversed = false;  // its ball's axis points away from the user
    double angle = 0;       // that the pointer has gone round the origin
    double remainder = 0;   // of that, what the system hasn't followed
};

struct Data : Values {
    DLG_cb_data_s* dialog = nullptr;  // null while there is no run
    double unit = 1;                  // of distances: the displayed part's of the latest run, in millimetres
    bool was_displayed = true;        // the system, before the run
    bool in_constructor = false;      // it has the focus, though the run goes on
    QDUI_selection_s sel{};
    Display display{};
    Drag drag{};
    UI_DIRR_frame_s* vector_frame = nullptr;  // of the dialog's menu
    bool vector_selection_active = false;
};
extern Data& dynui;

inline int current_axis() { return MANIP_ask_axis(dynui.current); }
inline tag_t current_handle() { return dynui.display.handles[dynui.current]; }
inline bool can_align() { return MANIP_is_translation(dynui.current) || MANIP_is_axis(dynui.current); }

// ---- ui_wcsdyn.cpp ----
inline constexpr int menu_item = 0;
void end_run();  // nothing happens without a run, or in a constructor
inline constexpr const char *dialog_flag = "UI_WCSDYN_dialog", *selection_flag = "UI_WCSDYN_selection",
                            *display_flag = "UI_WCSDYN_disp_obj", *drag_flag = "UI_WCSDYN_drag";
void trace(const char* flag, const char* format, ...) ERROR_PRINTF(2, 3);

// ---- handles.cpp ----
void create_handles();
void delete_handles();
void update_display();  // after every change of the system
bool is_own(tag_t object);
MANIP_handle_type_t type_of(tag_t object);  // MANIP_HANDLE_NONE for all but the ten
void highlight_current(bool with_partner);  // and no other; an arrow and the bar of its axis are partners
void show_status(MANIP_handle_type_t type);
void show_hint(QDUI_selection_s* selection);  // for the handle under the pointer
void hide_hint();

// ---- gestures.cpp ----
void init_selection();
void pick_handle(MANIP_handle_type_t type);  // as a step of its own
void select_current(bool reset);             // without reset, its action goes on from the values as they are
void process_gesture(QDUI_selection_s* selection);
bool can_drag(tag_t object);
bool flip_axis();                    // false: the current handle has none
void translate_to(double distance);  // both from the start, by the current handle's axis
void rotate_to(double angle);
void place_origin(const Math::Point3& point);
void restart_along_new_axis();

// ---- fields.cpp ----
void create_fields();
void delete_fields();
void manage_fields();         // those that the current handle has
void show_value();            // beside the current handle
void enable_fields(bool on);  // off in a constructor, whose Cancel would undo what is typed meanwhile

// ---- constructors.cpp ----
MT_item_s make_vector_menu();  // and its frame
void activate_vector_selection();
void deactivate_vector_selection();
void run_vector_constructor();
void run_point_constructor();

// ---- undo_steps.cpp ----
void begin_undo();
void end_undo();
void open_step();
void complete_drag();
void mark_before_change();         // of the axes, or of the place: a step of its own
void mark_before_entered_value();  // which joins what it corrects
void mark_before_left_value();     // typed, but not entered

}  // namespace QDS::WcsDyn
