// Selections: what a dialog lets the user do in the graphics window, and what has come of it so far.
//
//   QDUI_selection_s faces;
//   SEL_enable_all_faces(&faces.filter);
//   faces.callback = [&](DLG_cb_data_s* dialog, QDUI_DIALOG_PICK_CB_s*) { show_count(dialog, faces.selected.size()); };
//   mtDialogExtended("Select faces", "Paint", {{MT_SELECTION, "", &faces}});
//
// The record is open: its owner sets the fields, also from its callbacks. What is picked is highlighted, and stays so
// until the owner says otherwise. Gestures reach it through widgetry/gestures/git.h.
#pragma once
#include <memory>

#include "widgetry/dialogs/mt.h"
#include "widgetry/gestures/infer_pt.h"
#include "widgetry/selection/sel_filter.h"
#include "widgetry/selection/sel_list.h"

namespace QDS::SEL {
class FilterManager;
class ISelectionHelper;
}  // namespace QDS::SEL

// ---- Gestures ----
enum SEL_gesture_e {
    SEL_POSITION = 0,
    SEL_SELECTED = 1,
    SEL_DESELECTED = 3,
    SEL_SELECTED_SEVERAL = 5,
    SEL_DESELECTED_SEVERAL = 6,
    SEL_SELECTED_ELSEWHERE = 9,  // in a navigator
    SEL_DESELECTED_ELSEWHERE = 10,
    SEL_MOTION = 12,  // over no object
    SEL_OVER_OBJECT = 13,
    SEL_OVER_SELECTED = 14,
    SEL_DRAG_BEGIN = 16,
    SEL_DRAG_MOVE = 17,
    SEL_DRAG_END = 21,
    SEL_SPACEBALL = 23,
    SEL_SNAPPED_MOTION = 29,
    SEL_SNAPPED_DRAG_MOVE = 30,
    SEL_SNAPPED_POSITION = 31,
    SEL_SNAPPED_DRAG_END = 32,
    SEL_DOUBLE_CLICK = 33,
    SEL_NO_DOUBLE_CLICK = 34  // followed the pick, for those who asked to be told
};
enum GIT_gesture_bit_e {  // of a selection's mask: the gestures that it waits for
    GIT_GCB_SINGLE_POSITION = 0x1,
    GIT_GCB_RECTANGLE_POSITION = 0x2,
    GIT_GCB_SINGLE_SELECTION = 0x4,
    GIT_GCB_RECTANGLE_SELECTION = 0x10,
    GIT_GCB_CLASS_LIKE_SELECTION = 0x20,  // all ways to select and deselect
    GIT_GCB_PSC_SELECTION = 0x40,
    GIT_GCB_SINGLE_DESELECTION = 0x80,
    GIT_GCB_DBCLICK = 0x100,
    GIT_GCB_CHAIN_SELECTION = 0x200,
    GIT_GCB_PRESEL_NOTIFY = 0x400,
    GIT_GCB_DRAG_PATH = 0x800,
    GIT_GCB_NULL_POSITION = 0x1000,
    GIT_GCB_PRE_POSITION_NOTIFY = 0x2000,
    GIT_GCB_DDC_DRAG = 0x4000,
    GIT_GCB_OBJECT_DRAG = 0x8000,
    GIT_GCB_HANDLE_DRAG = 0x10000,
    GIT_GCB_INPUT3D_NOTIFY = 0x20000,
    GIT_GCB_DRAG_PRESEL_NOTIFY = 0x80000,
    GIT_GCB_DETACHED_DRAG = 0x100000,
    GIT_GCB_NAME_SELECTION = 0x200000,
    GIT_GCB_ALL_DESELECTION = 0x400000,
    GIT_GCB_SNAP = 0x800000,
    GIT_GCB_DRAG_SNAP = 0x1000000,
    GIT_GCB_DRAG_TO_OBJECT = 0x2000000,
    GIT_GCB_PRE_DESELECT_NOTIFY = 0x4000000,
    GIT_GCB_MOUSEWHEEL_NOTIFY = 0x8000000,
    GIT_GCB_SHAKE_GESTURE = 0x10000000
};
enum GIT_modifier_e { GIT_shift = 1, GIT_control = 2, GIT_alt = 4 };

struct SEL_gesture_s {
    int code = SEL_POSITION;
    int vseq = 0;                                  // the view in which it was made
    QDS::Math::Point3 start{}, position{};         // of the pointer, in device coordinates; they differ in a drag only
    int modifier = 0;                              // keys that are held
    SEL_selected_object_s object{};                // what is picked, pointed at or dragged: an object or a handle
    std::vector<SEL_selected_object_s> several{};  // in its place, what a box holds
    INFER_PT_data_s snap{};
};
bool SEL_is_select_gesture(int code);
bool SEL_is_deselect_gesture(int code);
bool SEL_is_drag_gesture(int code);

// ---- The record ----
enum SEL_scope_e { SEL_SCOPE_DEFAULT = 0, SEL_SCOPE_WORK_PART = 1, SEL_SCOPE_ANY_PART = 3 };  // others: as the last
enum SEL_objects_e {
    SEL_SELECT_REGULAR_OBJECTS_ONLY = 1,
    SEL_SELECT_DISPLAY_OBJECTS_ONLY = 14,  // handles
    SEL_SELECT_OBJECTS_BOTH = 15
};
enum SEL_option_e {  // the selection service acts on SEL_ONLY_IN_WORK_VIEW; the others are kept for those who ask
    SEL_EXISTING_MASK = 0x100,
    SEL_DESELECT = 0x4000,
    SEL_OVERRIDE_VIEW_AREA = 0x100000,
    SEL_OVERRIDE_VIEW_GLOBAL = 0x800000,
    SEL_ONLY_IN_WORK_VIEW = 0x4000000,
    SEL_POSITIONS_TOO = 0x8000000
};

enum GIT_popup_mode_e {  // where a selection offers its popup menus
    GIT_DYNPOP_DISABLED = 0,
    GIT_DYNPOP_ON_SELECTED_OBJECT = 1,
    GIT_DYNPOP_ANYWHERE = 2,  // but on handles
    GIT_DYNPOP_ANYWHERE_OR_HANDLE = 3
};

enum GIT_cursor_e { GIT_usual_cursor = -2, GIT_crayon_cursor = 10 };
struct GIT_rub_data_s;

constexpr int SEL_pick_reason = 6;
struct QDUI_DIALOG_PICK_CB_s {
    int reason;
    QDUI_selection_s* selection;
};
using SEL_filter_procedure_t = MT_function<SEL_selected_object_s, QDUI_selection_s>;  // 0 refuses the object
using SEL_callback_t = MT_function<DLG_cb_data_s, QDUI_DIALOG_PICK_CB_s>;

struct SEL_snap_client_s {  // who has a say in snaps; widgetry/gestures/git_snap.h
    // Is asked about the objects of each snap. Where there is one, a pick stands for the snap that it suggests.
    SEL_filter_procedure_t filter{};
    std::function<bool(const INFER_PT_data_s&)> candidate{};            // false refuses the snap
    std::function<void(const std::vector<INFER_PT_data_s>&)> review{};  // is shown what a position may snap to
    std::function<int(int bit, bool on)> toggled{};                     // the user has turned a switch of the toolbar
    std::function<void(QDUI_selection_s*)> button{};                    // the toolbar's point constructor is wanted
    int options = 0;                                                    // INFER_PT_option_e
};

struct QDUI_selection_s {
    // What it waits for.
    int mask = GIT_GCB_SINGLE_SELECTION | GIT_GCB_SINGLE_DESELECTION;
    int options = 0;
    int scope = SEL_SCOPE_DEFAULT;
    int objects = SEL_SELECT_REGULAR_OBJECTS_ONLY;
    int snap_methods = INFER_PT_all_switches;   // those that are switched on
    int snap_switches = INFER_PT_all_switches;  // those that the snap toolbar offers; the others count as off
    bool snap_toolbar_shown = false;
    SEL_filter_s filter{};
    SEL_filter_procedure_t filter_procedure{};  // may replace the object; sees deselections and the pointer too
    SEL_filter_procedure_t drag_filter{};       // the object has no tag where a drag begins beside everything
    SEL_filter_procedure_t double_click_filter{};
    tag_t double_click_candidate = NULL_TAG;  // the only object but handles that can be double-clicked
    bool tell_of_no_double_click = false;     // for the present pick
    bool bypass_global_filter = false;        // widgetry/selection/sel_global.h
    SEL_snap_client_s snap_client{};
    std::shared_ptr<QDS::SEL::FilterManager> filter_manager{};  // widgetry/selection/sel_manager.h; beside the filter
    const QDS::SEL::ISelectionHelper* helper = nullptr;         // widgetry/selection/sel_helper.h
    bool takes_hidden = false;                                  // what its view doesn't show, too
    bool takes_whole_part = false;                              // the displayed part as its own component, by its name
    bool inherits_any_type = false;                             // of what the session's selection holds
    bool never_exclusive = false;                               // whatever its helper says
    bool tells_of_left_out = false;                             // of several that are picked at once, and why
    int popup_mode = GIT_DYNPOP_ANYWHERE_OR_HANDLE;             // above it: the same
    std::function<void(SEL_filter_s* filter)> drag_path_filter{};  // says what a stroke collects (git_path.h)

    // Kept for those who ask.
    const char* debug_name = "";
    int drag_modifiers = 0;                                   // the keys that may be held in a drag
    bool arcs_at_centre = false;                              // an arc can be picked by its centre
    bool csys_axes = false;                                   // a coordinate system can be picked by one of its axes
    bool components_stay = false, work_objects_stay = false;  // they don't go before other candidates
    bool inactive_parts = false;                              // it takes gestures in their views
    bool preserves_filter_choice = false;                     // of the user, from one step to the next
    bool after_modeling = false;  // what is picked is for an object that follows the finished bodies

    // What the pointer looks like, and what follows it (widgetry/gestures/git_rub.h).
    int cursor = GIT_usual_cursor;
    std::function<void(GIT_rub_data_s*)> rubber_band{};
    bool drag_crayon = false;
    int crayon_colour = 0;
    int cursor_tip = 0;                         // a GIT_cursor_tip_e, until the next gesture
    std::function<void()> unprehighlight_cb{};  // the pointer has left the object that it was over

    // Who is told. The callback may edit the record, replace the selection and end the dialog.
    SEL_callback_t callback{};
    void* application_data = nullptr;
    std::function<void(int bit, bool on)> toggle_callback{};  // a switch of the snap toolbar was turned
    std::function<void()> destroy_callback{};                 // of a pushed one: it has been popped
    // The popup menu of a handle or an object, which the toolkit frees; null where there is none.
    std::function<DYN_POP_manager_list_s*(const SEL_selected_object_s&)> popup_callback{};

    // What has come of it.
    SEL_list_s selected{};
    SEL_gesture_s gesture{};            // the last one
    SEL_list_s picked{}, deselected{};  // what that has added to the selected, and taken from them
    std::vector<tag_t> drag_path{};     // what the stroke has passed so far
    unsigned activated = 0;             // of a dialog's selection items, the one with the highest takes the gestures
};

// An empty record with this mask and these options.
void SEL_set_defaults(QDUI_selection_s* selection, int mask, int options, SEL_filter_procedure_t filter_procedure = {},
                      SEL_callback_t callback = {});
// Why the selection would not take the object, or nothing. Its filter procedure may replace the object.
std::string SEL_ask_refusal(QDUI_selection_s* selection, SEL_selected_object_s* object);
// The same for an object of a snap, which may be of any kind.
std::string SEL_ask_snap_refusal(QDUI_selection_s* selection, SEL_selected_object_s object);

// ---- The scope of selections that have none of their own ----
int SEL_ask_default_scope();
void SEL_set_default_scope(int scope);
class SEL_pushed_scope {  // the former one holds again when this is gone
public:
    explicit SEL_pushed_scope(int scope) { SEL_set_default_scope(scope); }
    ~SEL_pushed_scope() { SEL_set_default_scope(m_before); }
    SEL_pushed_scope(const SEL_pushed_scope&) = delete;

private:
    const int m_before = SEL_ask_default_scope();
};

// ---- Whose turn it is ----
// Of the front dialog that has any: the selection that was pushed last, else its active step. Without one, the
// session's, unless a modal dialog is in the way.
struct SEL_receiver_s {
    QDUI_selection_s* selection = nullptr;       // null: nobody takes gestures
    std::shared_ptr<DLG_cb_data_s> dialog{};     // that has it, or that is in the way
    std::shared_ptr<QDUI_selection_s> pushed{};  // keeps a pushed one alive, though its callback pops it
};
SEL_receiver_s SEL_ask_receiver();
QDUI_selection_s* SEL_ask_current_selection_context();

// A selection that goes before the dialog's items until it is popped or the dialog is gone. Without a dialog it is the
// front one's; where there is none, it goes before the session's and also serves the dialogs that are opened later.
// A start callback names its dialog, which is not in front yet.
QDUI_selection_s* SEL_push_current_selection(DLG_cb_data_s* dialog = nullptr);
void SEL_pop_current_selection(QDUI_selection_s* selection);  // it need not be the last one; unhighlights its objects
bool SEL_is_any_pushed();

// A dialog's active step is the selection item that was activated last, or else the first, of those that are visible
// and sensitive.
void SEL_activate(QDUI_selection_s* selection);
// These copy the whole record to and from the active step of a dialog, or of a component's part of one. Setting it
// activates it.
void mtSetSelectionData(DLG_cb_data_s* dialog, const QDUI_selection_s* from);
void mtAskSelectionData(DLG_cb_data_s* dialog, QDUI_selection_s* into);
// Binds a selection item to another record, which is not copied, and activates it.
void mtChangeItemSelection(DLG_cb_data_s* dialog, int item, QDUI_selection_s* selection);

// ---- What the graphics window lights up because the user points at it elsewhere ----
void SEL_set_superhilite(const SEL_selected_object_s* object, bool on);
const std::vector<tag_t>& SEL_ask_superhilited();  // the latest last
