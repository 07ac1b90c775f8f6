// How gestures reach a manipulator: chains, filters, and what the selection waits for in each state.
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "qdutilsint/vector/ui_dirr_frame.h"
#include "spacework/dirr.h"
#include "spacework/so.h"
#include "src/manipulator/manip_private.h"
#include "widgetry/gestures/git_snap.h"

using Options = MANIP_options_s;
using Selection = QDUI_selection_s;

// ---- Chains ----
static Options* ask_last(Options* options) {
    // A null chain ends here too: find_in_chain() skips its first loop on null and then calls
    // this, so the error is reported before anything is dereferenced.
    if (!options) ERROR_internal(MANIP__source, __LINE__, "Options not found");
    while (options->next) options = options->next;
    return options;
}

// On to the end of the chain, and from there back to its start.
static Options* find_in_chain(Options* options, auto fits) {
    // The nearest fit from the given manipulator onwards wins. In a chain A, B, C entered at B the
    // order is B, C, then C, B, A, so A is reached last.
    for (Options* one = options; one; one = one->next)
        if (one->manip_data && fits(*one->manip_data)) return one;
    for (Options* one = ask_last(options); one; one = one->prev)
        if (one->manip_data && fits(*one->manip_data)) return one;
    return nullptr;
}

// Callbacks are bound to one manipulator, but the current handle may belong to another of its
// chain, so they resolve it here first. With no current handle the start of the chain stands in,
// and the result is not null.
Options* MANIP__ask_active(Options* options) {
    if (Options* active = find_in_chain(options, [](const MANIP_data_s& data) { return data.current_handle; }))
        return active;
    while (options->prev) options = options->prev;
    return options;
}

// The handle's parent is compared with the root of each manipulator in the chain. If none matches,
// the manipulator passed in is returned, so callers need no null check.
Options* MANIP__ask_owner(Options* options, tag_t handle) {
    const tag_t root = DISP_OBJ_ask_parent_object(handle);
    Options* owner = find_in_chain(options, [root](const MANIP_data_s& data) { return data.anim_obj.root == root; });
    return owner ? owner : options;
}

// ---- Hooks ----
static int filter(SEL_selected_object_s* object, Options* any, Selection* selection) {
    const Options* options = MANIP__ask_active(any);
    const SEL_filter_procedure_t& client = options->filter_cb;
    // The manipulator's handles pass before the client's filter is asked, so a client can't make
    // them unselectable by refusing them.
    if (options->IsManipAnimationObject(object->tag)) return true;
    // A display object of the client's own may be picked even while a handle is current, when the
    // code below turns away most other things.
    if (object->type == RM_display_object && client && client(object, selection)) return true;
    // With a current handle, a model object passes as a CSYS during CSYS snapping, or when both
    // the direction filter and then the client accept it. Without direction picking it is refused
    // here; snapping to points has a filter of its own.
    if (const MANIP_data_s* data = options->manip_data; data && data->current_handle) {
        if (data->csys_snap_active && object->type == RM_csys) return true;
        int kind[] = {object->type, object->subtype};
        if (!data->vector_selection_active ||
            !UI_DIRR__filter_cb(&object->tag, kind, data->dirr_frame.get(), selection))
            return false;
    }
    return !client || client(object, selection);
}

// Handles are judged by the manipulator, everything else by the client's drag filter; without such
// a filter nothing else can be dragged. The hint is set here for handles, and left to the client
// for its own objects.
static bool drag_filter(SEL_selected_object_s* object, Selection* selection, void* any, GIT_presel_csr_hint_t* hint) {
    Options* options = MANIP__ask_active(static_cast<Options*>(any));
    if (!options->IsManipAnimationObject(object->tag) || !DISP_OBJ_is_handle(object->tag))
        return options->drag_filter_cb && options->drag_filter_cb(object, selection, options, hint);
    // The owner is asked and not the active manipulator, because the cursor may be over a handle
    // of another one in the chain.
    const bool draggable = MANIP__ask_owner(options, object->tag)->IsDraggableAnimationObject(object->tag);
    *hint = draggable ? GIT_draggable : GIT_not_draggable;
    return draggable;
}

static int on_gesture(DLG_cb_data_s* dialog, Options* any, QDUI_DIALOG_PICK_CB_s* event) {
    Options* options = MANIP__ask_active(any);
    if (!options->manip_data) return 0;
    const SEL_gesture_s& gesture = event->selection->gesture;
    // While a direction is being picked, a selected model object goes to the direction selection.
    // Display objects, handles among them, still take the usual way below, and the client hears of
    // a gesture there if MANIP__process_gesture() returns true.
    if (options->manip_data->vector_selection_active && gesture.code == SEL_SELECTED &&
        gesture.object.type != RM_display_object) {
        const auto frame = options->manip_data->dirr_frame;  // the client may free the data meanwhile
        UI_DIRR__select_cb(dialog, frame.get(), event);
    } else if (MANIP__process_gesture(event->selection, options) && options->client_gesture_cb) {
        options->client_gesture_cb(dialog, options, event);
    }
    return 0;
}

// ---- States ----
static constexpr int always =
    GIT_GCB_SINGLE_SELECTION | GIT_GCB_SINGLE_DESELECTION | GIT_GCB_PRESEL_NOTIFY | GIT_GCB_HANDLE_DRAG;
static constexpr int for_a_csys = always | GIT_GCB_DRAG_PRESEL_NOTIFY;
// A position or a double click is taken while no handle is current. The origin handle adds
// snapping instead of double clicks, and other handles take double clicks but no positions.
static constexpr int without_handle = for_a_csys | GIT_GCB_SINGLE_POSITION | GIT_GCB_DBCLICK;
static constexpr int with_the_origin = for_a_csys | GIT_GCB_SINGLE_POSITION | GIT_GCB_SNAP | GIT_GCB_DRAG_SNAP;
static constexpr int with_another_handle = always | GIT_GCB_DBCLICK;

// Reads the vector and CSYS flags of the data, so these must be set before the call. If none of
// the three conditions holds, the selection is confined to display objects.
static void wait_for(Options* options, int mask) {
    const MANIP_data_s* data = options->manip_data;
    const bool takes_model =
        options->extended_object_selection || data->vector_selection_active || data->csys_snap_active;
    GIT_set_gesture_mask(options->selection, mask);
    options->selection->filter_procedure = {filter, options};
    options->selection->objects = takes_model ? SEL_SELECT_OBJECTS_BOTH : SEL_SELECT_DISPLAY_OBJECTS_ONLY;
}

// The filter keeps a pointer to the options, so MANIP__end_snapping() has to clear it before they
// go away. Without a client's snap filter every object may be snapped to.
void MANIP__begin_snapping(Options* options) {
    GIT_set_snap_toolbar(options->selection, true);
    options->selection->snap_client.filter = [options](SEL_selected_object_s* object, Selection*) {
        return !options->snap_filter_cb || options->snap_filter_cb(object->tag, options);
    };
}

void MANIP__end_snapping(Options* options) {
    GIT_set_snap_toolbar(options->selection, false);
    options->selection->snap_client.filter = {};
}

static void offer_point_dialog(Options* options) {
    // Cleared first, so that a button from an earlier set-up does not stay when the point dialog
    // has been switched off.
    options->selection->snap_client.button = nullptr;
    if (options->point_dialog_enabled)
        options->selection->snap_client.button = [options](Selection*) { MANIP__on_point_button(options); };
}

void MANIP__set_up_selection(Options* options) {
    const MANIP_data_s* data = options->manip_data;
    Selection* selection = options->selection;
    // With a handle current, just these two bits of the client's mask are kept; without one the
    // whole mask is added. A client's double click bit, for example, has no effect while the
    // origin is current.
    const int several = data->client_gesture_mask & (GIT_GCB_RECTANGLE_SELECTION | GIT_GCB_CLASS_LIKE_SELECTION);
    offer_point_dialog(options);
    GIT_register_drag_filter_cb(selection, drag_filter, options);
    if (data->current_handle_type == MANIP_HANDLE_NONE) {
        wait_for(options, data->client_gesture_mask | without_handle);
        if (data->handles_only) SEL_disable_all_types(&selection->filter);
    } else if (data->csys_snap_active) {
        MANIP_SetCsysSelection(options);
    } else if (data->current_handle_type == MANIP_HANDLE_ORIGIN) {
        wait_for(options, with_the_origin | several);
        GIT_add_snap_tb_methods(selection, INFER_PT_grid_points | INFER_PT_plain_positions);
        GIT_add_snap_types(selection, INFER_PT_grid);
        GIT_add_snap_types(selection, INFER_PT_plain);
        MANIP__begin_snapping(options);
    } else {
        wait_for(options, with_another_handle | several);
        MANIP__end_snapping(options);
    }
}

void MANIP_SetCsysSelection(Options* options) {
    // It must also come before the type filter is changed below, since ending the direction
    // selection puts the client's saved filter back and would undo the restriction to CSYS.
    MANIP__end_vector_selection(options);  // or the pick would align an axis
    // Set before wait_for(), which admits model objects on the strength of this flag.
    options->manip_data->csys_snap_active = true;
    wait_for(options, for_a_csys);
    MANIP__end_snapping(options);
    SEL_disable_all_types(&options->selection->filter);
    SEL_enable_rm_types(&options->selection->filter, {RM_csys});
    mtPromptArea(nat110("Select CSYS to snap handle"));
}

// ---- Taking the selection over, and giving it back ----
void MANIP_init_selection(Options* options) {
    // Shared by the manipulators that bring no selection of their own, and kept for the life of
    // the program.
    static auto& own_selection = *new Selection;
    if (!options->manip_data) ERROR_internal(MANIP__source, __LINE__, "No manip_data in MANIP_init_selection");
    if (!options->selection && options->selection_mode == MANIP_OWN_SELECTION) options->selection = &own_selection;
    if (!options->selection) ERROR_internal(MANIP__source, __LINE__, "No selection context in MANIP_init_selection");
    MANIP__end_vector_selection(options);
    // A linked manipulator skips this block: its neighbour has already set up the selection that
    // they share.
    if (options->selection_mode == MANIP_CLIENTS_SELECTION || options->selection_mode == MANIP_OWN_SELECTION) {
        if (options->init_gesture_context) GIT_init_context(options->selection, options);
        MANIP__set_up_selection(options);
        options->selection->callback = {on_gesture, options};
    }
    // Cleared after the set-up has used it. A client that wants its gestures kept in later
    // set-ups, or restored by MANIP_deactivate_selection(), sets the mask after this call.
    options->manip_data->client_gesture_mask = 0;
}

void MANIP_activate_selection(Options* options) {
    options->selection->callback = {on_gesture, options};
    // A handle that was current is activated again, so that the selection returns to the state for
    // that handle.
    if (options->current_handle_type == MANIP_HANDLE_NONE) return MANIP__set_up_selection(options);
    MANIP_activate_handle(options, static_cast<MANIP_handle_type_t>(options->current_handle_type));
}

void MANIP_deactivate_selection(Options* options, MANIP_gesture_cb_t clients_cb) {
    MANIP_deactivate_current_handle(options);
    Selection* selection = options->selection;
    // Replaces the whole mask. It is zero if the client has not set one since
    // MANIP_init_selection().
    if (options->manip_data) GIT_set_gesture_mask(selection, options->manip_data->client_gesture_mask);
    selection->callback = clients_cb ? SEL_callback_t(clients_cb, options) : SEL_callback_t();
    selection->filter_procedure = selection->drag_filter = {};
    options->current_handle_type = MANIP_HANDLE_NONE;
}

// Stores the mask for the next set-up or for deactivation; the selection's present mask is not
// touched.
void MANIP_set_client_gesture_mask(Options* options, int mask) {
    if (!options->manip_data) return ERROR_lprintf("No manipulator data found\n");
    options->manip_data->client_gesture_mask = mask;
}

// ---- Picking a direction for the current axis ----
void MANIP__init_vector_frame(Options* options) {
    UI_DIRR_options_s& vectors = options->manip_data->dirr_options;
    UI_DIRR_init_inferred_options(&vectors);
    // Both are the options, because the callbacks below and on_vector() cast their untyped
    // argument back to them.
    vectors.client_data = vectors.filter_data = options;
    vectors.no_temp_display = vectors.enable_drag = vectors.enable_dbclick = vectors.enable_motion = true;
    vectors.drag_filter_cb = [](SEL_selected_object_s* object, void* any, Selection* selection) -> int {
        // This callback has no place for the cursor hint, so it is received here and dropped.
        GIT_presel_csr_hint_t hint;
        return drag_filter(object, selection, any, &hint);
    };
    vectors.dbclick_cb = [](Selection*, void* any) { return MANIP__flip(static_cast<Options*>(any)); };
    vectors.facet_selection = vectors.replace_lightweight = options->enable_facet_selection;
    vectors.associativity = UI_DIRR_NON_ASSOCIATIVE;
    UI_DIRR_frame_s* frame = nullptr;
    UI_DIRR_init_inferred_selection(&vectors, &frame);
    // The holder frees the frame through UI_DIRR_free once the last copy is gone; on_gesture()
    // relies on this when it takes a copy.
    options->manip_data->dirr_frame = {frame, UI_DIRR_free};
}

void Options::SetEnableFacetSelection(bool enable) {
    enable_facet_selection = enable;
    if (!manip_data) return;
    // The stored options and those held by the existing frame are both changed, so that neither
    // keeps the old setting. Without data the flag alone is kept, and MANIP__init_vector_frame()
    // reads it later.
    for (UI_DIRR_options_s* vectors :
         {&manip_data->dirr_options, UI_DIRR_ask_options_ptr(manip_data->dirr_frame.get())})
        vectors->facet_selection = vectors->replace_lightweight = enable;
}

static void on_vector(void* client, tag_t vector) {
    auto* options = static_cast<Options*>(client);
    // A handle was picked instead of a direction. Direction picking ends first, which restores the
    // client's filter, and the handle is then treated as an ordinary pick.
    if (options->IsManipAnimationObject(vector)) {
        MANIP__end_vector_selection(options);
        SEL_add_tag_to_list(&options->selection->selected, vector);
        MANIP__select_last(options->selection, options);
        return;
    }
    if (!vector) return;
    UI_DIRR_unselect_picked_objects(options->manip_data->dirr_frame.get());
    MANIP__align(options, DIRR_ask_direction(vector));
    // Aligning may lead the client to destroy the manipulator or end the picking, so both are
    // checked again before the selection is restarted for the next direction.
    if (MANIP__is_created(options) && options->manip_data->vector_selection_active) {
        MANIP__end_vector_selection(options);
        MANIP__begin_vector_selection(options);
    }
    SO_delete_if_unused(vector);
}

void MANIP__begin_vector_selection(Options* options) {
    MANIP_data_s* data = options->manip_data;
    if (!MANIP__has_direction(data->current_handle_type)) return;
    Selection* selection = options->selection;
    if (!data->vector_selection_active) {
        MANIP__end_snapping(options);
        // Saved before the direction selection is activated; MANIP__end_vector_selection() puts it
        // back.
        data->clients_filter = selection->filter;
        UI_DIRR_activate_inferred_selection(options->dialog_data, selection, data->dirr_frame.get(),
                                            nat110("Define axis"), on_vector);
        data->vector_selection_active = true;
    }
    // A second click on the axis just picked can then count as a double click. This is done even
    // if direction picking was already active.
    if (MANIP_is_axis(data->current_handle_type) && selection->gesture.code == SEL_SELECTED)
        selection->double_click_candidate = data->current_handle;
}

void MANIP__end_vector_selection(Options* options) {
    MANIP_data_s* data = options->manip_data;
    // Makes repeated calls harmless. Without it an outdated copy of the client's filter would
    // overwrite the present one.
    if (!data->vector_selection_active) return;
    UI_DIRR_unselect_picked_objects(data->dirr_frame.get());  // the first of two points
    UI_DIRR_deactivate_inferred_selection(data->dirr_frame.get());
    options->selection->filter = data->clients_filter;
    data->vector_selection_active = false;
}
