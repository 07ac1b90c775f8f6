// The dialog of the sandbox.
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "qdutilsint/sandbox/git_sam.h"
#include "src/sandbox/git_sam.h"
#include "widgetry/gestures/git.h"
#include "widgetry/gestures/git_debug.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/selection/sel_scope.h"
#include "widgetry/windows/frame.h"

namespace QDS::git_sam {

// Made at the first call and never deleted, so that choices pass from one dialog to the next and
// the pointers held by the rows stay valid after a sandbox is gone.
State& state() {
    static auto& state = *new State;
    return state;
}

// ---- Its rows ----
static constexpr struct {
    // The index of a row here is also its index in state().gestures, and make_gesture_items pairs
    // the two. A name and its bit therefore have to be moved together.
    const char* name;
    int bit;
} gestures[gesture_count] = {{"GIT_GCB_SINGLE_POSITION", GIT_GCB_SINGLE_POSITION},
                             {"GIT_GCB_RECTANGLE_POSITION", GIT_GCB_RECTANGLE_POSITION},
                             {"GIT_GCB_CLASS_LIKE_SELECTION", GIT_GCB_CLASS_LIKE_SELECTION},
                             {"GIT_GCB_SINGLE_SELECTION", GIT_GCB_SINGLE_SELECTION},
                             {"GIT_GCB_SINGLE_DESELECTION", GIT_GCB_SINGLE_DESELECTION},
                             {"GIT_GCB_CHAIN_SELECTION", GIT_GCB_CHAIN_SELECTION},
                             {"GIT_GCB_RECTANGLE_SELECTION", GIT_GCB_RECTANGLE_SELECTION},
                             {"GIT_GCB_SNAP", GIT_GCB_SNAP},
                             {"GIT_GCB_DRAG_SNAP", GIT_GCB_DRAG_SNAP},
                             {"GIT_GCB_ALL_DESELECTION", GIT_GCB_ALL_DESELECTION},
                             {"GIT_GCB_HANDLE_DRAG", GIT_GCB_HANDLE_DRAG},
                             {"GIT_GCB_OBJECT_DRAG", GIT_GCB_OBJECT_DRAG},
                             {"GIT_GCB_DETACHED_DRAG", GIT_GCB_DETACHED_DRAG},
                             {"GIT_GCB_DRAG_PATH", GIT_GCB_DRAG_PATH},
                             {"GIT_GCB_DRAG_TO_OBJECT", GIT_GCB_DRAG_TO_OBJECT},
                             {"GIT_GCB_PRESEL_NOTIFY", GIT_GCB_PRESEL_NOTIFY},
                             {"GIT_GCB_DRAG_PRESEL_NOTIFY", GIT_GCB_DRAG_PRESEL_NOTIFY},
                             {"GIT_GCB_DBCLICK", GIT_GCB_DBCLICK},
                             {"GIT_GCB_NULL_POSITION", GIT_GCB_NULL_POSITION},
                             {"GIT_GCB_PSC_SELECTION", GIT_GCB_PSC_SELECTION},
                             {"GIT_GCB_NAME_SELECTION", GIT_GCB_NAME_SELECTION},
                             {"GIT_GCB_DDC_DRAG", GIT_GCB_DDC_DRAG},
                             {"GIT_GCB_PRE_POSITION_NOTIFY", GIT_GCB_PRE_POSITION_NOTIFY},
                             {"GIT_GCB_PRE_DESELECT_NOTIFY", GIT_GCB_PRE_DESELECT_NOTIFY},
                             {"GIT_GCB_INPUT3D_NOTIFY", GIT_GCB_INPUT3D_NOTIFY},
                             {"GIT_GCB_MOUSEWHEEL_NOTIFY", GIT_GCB_MOUSEWHEEL_NOTIFY},
                             {"GIT_GCB_SHAKE_GESTURE", GIT_GCB_SHAKE_GESTURE}};
// The index is cast to SelectionOption in make_option_items, so the order must be that of the
// enumeration. The first four also follow the bits in set_option.
static constexpr const char* options[option_count] = {"SEL_EXISTING_MASK",
                                                      "SEL_OVERRIDE_VIEW_AREA",
                                                      "SEL_OVERRIDE_VIEW_GLOBAL",
                                                      "SEL_ONLY_IN_WORK_VIEW",
                                                      "SEL__SELECT_AT_ARC_CENTER",
                                                      "SEL__INTERPARTS",
                                                      "SEL__BYPASS_MOVE_COMPONENTS_TO_TOP",
                                                      "SEL__BYPASS_MOVE_WORK_PART_OBJECTS_UP",
                                                      "SEL__ALLOW_INACTIVE_PART_SELECTION"};

// The pointer is copied into the handler and read when the change is reported, so changed gets the
// new value. What it points to must live as long as the dialog; the rows here point into state()
// or GIT_vtag_test().
template <class F> static MT_item_s toggle(const char* label, bool* value, F changed) {
    return {MT_TOGGLE, label, value, MT_on(MT_CHANGED, [=](auto*, auto*) { changed(*value); })};
}
// For values that other code reads when it needs them, so that no handler has to pass them on.
static MT_item_s toggle(const char* label, bool* value) { return {MT_TOGGLE, label, value}; }
// Works like the toggle with a handler, but hands on the number of the chosen row, counted from 0.
// Callers use it as an index or a mode, so the order of the rows matters.
template <class F> static MT_item_s menu(const char* label, int* row, const MT_rows& rows, F changed) {
    return {MT_OPTION_MENU, label, row, rows, MT_on(MT_CHANGED, [=](auto*, auto*) { changed(*row); })};
}
template <class F> static MT_item_s button(const char* label, F press) {
    return {MT_BUTTON, label, MT_on(MT_ACTIVATED, [=](auto*, auto*) { press(); })};
}
// The begin and end items enclose the rows in one flat list, so both must be added even if the
// group is empty.
static void add_group(MT_items& items, const char* label, const MT_items& group) {
    items.push_back({MT_GROUP, label});
    items.insert(items.end(), group.begin(), group.end());
    items.push_back({MT_GROUP_END});
}

// Adds or removes just the one bit of the toggle, which leaves gestures set by other rows alone.
// The bit is copied into the handler, since the loop's index is gone by the time it runs.
static MT_items make_gesture_items(QDUI_selection_s& selection) {
    MT_items items;
    for (int i = 0; i < gesture_count; ++i)
        items.push_back(toggle(gestures[i].name, &state().gestures[i], [&selection, bit = gestures[i].bit](bool on) {
            (on ? GIT_add_gesture_bits : GIT_remove_gesture_bits)(&selection, bit);
        }));
    return items;
}
static MT_items make_option_items(QDUI_selection_s& selection) {
    MT_items items;
    for (int i = 0; i < option_count; ++i)
        items.push_back(toggle(options[i], &state().options[i],
                               [&selection, i](bool on) { set_option(selection, SelectionOption(i), on); }));
    return items;
}

// The handlers refer to the sandbox and its selection, not to copies, so the sandbox has to
// outlive the items returned here.
static MT_items make_misc_items(Sandbox& sandbox) {
    QDUI_selection_s& selection = sandbox.selection;
    // Rows with a handler change the live selection as well as state(). Those without one write
    // state() alone, as with the double-click switch, which the filter set in
    // GIT_SAM__create_selection reads at each call.
    return {toggle("Register dbclick_filter_cb", &state().filters_double_clicks),
            toggle("Selection Container Test", &state().tests_containers,
                   [&](bool on) { (on ? GIT_SAM__register_containers : GIT_SAM__unregister_containers)(sandbox); }),
            toggle("Suppress Type Filtering for PSCM", &state().inherits_any_type,
                   [&](bool on) { selection.inherits_any_type = on; }),
            toggle("filterProc: Reject Lines", &state().rejects_lines),
            menu("SEL_set_object_selection():", &state().objects,
                 {"SEL_SELECT_REGULAR_OBJECTS_ONLY", "SEL_SELECT_DISPLAY_OBJECTS_ONLY", "SEL_SELECT_OBJECTS_BOTH"},
                 [&](int) { set_object_selection(selection); }),
            menu("GIT_set_dyn_popup_mode():", &state().popup_mode,
                 {"GIT_DYNPOP_DISABLED", "GIT_DYNPOP_ON_SELECTED_OBJECT", "GIT_DYNPOP_ANYWHERE",
                  "GIT_DYNPOP_ANYWHERE_OR_HANDLE"},
                 [&](int mode) { selection.popup_mode = mode; }),
            button("Cycle WkVw and Select Visible Objects", select_visible_objects),
            button("Test Bit Filters", [&] { report_types(selection); }),
            button("Test Convenience Filter Functions", [&] { report_filters(selection); }),
            button("Populate GS", [&] { populate_session_selection(selection); }),
            button("Inherit GS", [&] { SEL_inherit_persistent_list(&selection); }),
            {MT_SEPARATOR},
            toggle("Enable 3D Box Selection", &state().draws_box),
            toggle("3DBox Rule: Inside+Crossing (on) / Inside Only (off)", &state().takes_crossing),
            button("Do 3D Box Selection", [&] { GIT_SAM__do_box_selection(sandbox); }),
            {MT_SEPARATOR},
            toggle("Suppress Exclusive Selection", &state().never_exclusive,
                   [&](bool on) { selection.never_exclusive = on; }),
            toggle("Exclusive Selection for Snap Gestures", &state().exclusive_for_snap),
            toggle("Exclusive Selection for Drag Gestures", &state().exclusive_for_drag)};
}

static MT_items make_bitmap_items() {
    // This menu and the one for handles write the same creation_kind, so the one changed last
    // decides. The row is stored as it is, which ties the order of these rows to the values of
    // creation_kind.
    return {menu("On Object Selection", &state().on_object,
                 {"Do nothing", "Create Bitmap Point (NO SHOW THROUGH)", "Create Bitmap Handle (SHOW THROUGH)",
                  "Create Bitmap Handle (OVERLAY)"},
                 [](int row) { state().creation_kind = row; }),
            toggle("Create Bitmaps Screen Parallel", &state().screen_parallel),
            toggle("Create Bitmap Handle as Test VTag", &state().as_test_vtag),
            {MT_SEPARATOR},
            toggle("Enable VTag Test (Pseudo app.)", &GIT_vtag_test().on),
            toggle("Activate Test VTag Support", &GIT_vtag_test().support_enabled),
            {MT_SEPARATOR},
            button("Delete All Non-VTag Bitmaps", GIT_SAM__delete_all_bitmaps),
            button("Delete All Test VTags", GIT__delete_test_vtags)};
}
static MT_items make_handle_items() {
    // Row 0 creates nothing, and the others count up from create_first_flat_handle: row 1 gives
    // that value itself, row 8 gives it plus 7. The kinds of flat handle must therefore follow one
    // another in the order of the rows.
    return {menu("On Handle Selection", &state().on_handle,
                 {"Do nothing", "Create 2D angular offset handle", "Create 2D angular handle",
                  "Create 2D linear offset handle", "Create 2D linear handle", "Create 2D non-linear offset handle",
                  "Create 2D non-linear handle", "Create 2D linear pipe handle", "Create 2D linear angular handle"},
                 [](int row) { state().creation_kind = row ? create_first_flat_handle + row - 1 : create_nothing; }),
            {MT_SEPARATOR},
            button("Delete All Handles", GIT_SAM__delete_all_bitmaps)};
}

// ---- One opening ----
Sandbox::Sandbox() : owner(DISP_OBJ_create_owner()), previous(SEL_ask_current_selection_context()) {
    // The state outlasts the sandbox, but a new selection starts without these settings. Clearing
    // them keeps the toggles from showing as on what the selection does not have. The other
    // choices are kept, and GIT_SAM__create_selection applies those that the selection needs.
    state().gestures = {};  // as in the new selection
    state().options = {};
    state().never_exclusive = false;
    tested.SetList(SEL::SEL_supported_elements, {});
    GIT_SAM__create_selection(*this);
}

// What was picked in the session before is as it was.
Sandbox::~Sandbox() {
    // A destructor must not let an exception out, as that would end the program, so the whole
    // cleanup runs inside ERROR_contain. A step that throws skips the steps after it.
    ERROR_contain([this] {
        // The toggle for this gesture may be off, so the bit is added before everything is
        // deselected.
        GIT_add_gesture_bits(&selection, GIT_GCB_ALL_DESELECTION);
        GIT_deselect_all(&selection);
        SEL_free_list(&selection.selected);
        // The handles go while the selection and their owner still exist: deleting one takes it
        // out of the selected list, and each was created under the owner that is freed below.
        GIT_SAM__delete_all_handles(*this);
        GIT_SAM__unregister_containers(*this);
        DISP_OBJ_free_owner(owner);
        SEL_highlight_list(&SEL_ask_persistent_context()->selected);
    });
}

static MT_items make_items(Sandbox& sandbox) {
    // The selection comes first, ahead of the groups. The items keep its address, which is why the
    // sandbox is passed by reference all the way down.
    MT_items items{{MT_SELECTION, "", &sandbox.selection}}, filters;
    add_group(items, "Gesture Bits", make_gesture_items(sandbox.selection));
    add_group(items, "Sel Options", make_option_items(sandbox.selection));
    add_group(items, "Misc", make_misc_items(sandbox));
    add_group(items, "Bitmaps", make_bitmap_items());
    add_group(items, "Handles", make_handle_items());
    // The filter rows are gathered in a list of their own, because add_group needs the complete
    // contents before it can enclose them.
    add_filter_items(sandbox, filters);
    add_group(items, "Filter", filters);
    return items;
}

}  // namespace QDS::git_sam

void GIT_SAM__create_dialog() {
    using namespace QDS::git_sam;
    // Covers the constructor as well as the dialog, so a failure during setup is reported in the
    // same way. If the dialog throws, the sandbox is cleaned up before the handler runs.
    try {
        // Made before the items that point into it and destroyed after them. Its destructor does
        // the cleanup however the dialog ends.
        Sandbox sandbox;
        const QDUI_special special;
        SEL_set_scope_and_list(SEL_SCOPE_ANY_PART, {3, 1, 4, 5, 8, 9, 14, 10, 11, 12, 13});  // it stays so
        mtDialogExtended("", nat110("GIT Sandbox"), make_items(sandbox));
    } catch (...) { ERROR_rethrow_severe("git_sam_ui"); }
}
