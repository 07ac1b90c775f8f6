// An axis is aligned with a vector, the origin placed at a point.
#include "corebase/l10n.h"
#include "corebase/raise_if.h"
#include "corebase/scope.h"
#include "modelstore/condemned.h"
#include "modelstore/context.h"
#include "modelstore/update.h"
#include "qdutilsint/point/ui_point.h"
#include "qdutilsint/vector/ui_dirr_frame.h"
#include "spacework/dirr.h"
#include "src/wcs/wcsdyn.h"
#include "viewkit/dss_temp.h"
#include "viewkit/wcs_display.h"
#include "widgetry/dialogs/message.h"

namespace QDS::WcsDyn {

static void discard(tag_t object) {
    UPDATE_log_entity_to_delete(object);
    ERROR_raise_if(UPDATE_do_delete_no_update());
}

static void discard_if_condemned(tag_t point) {
    // The tag is checked for a living object before its state is asked, as the object may already
    // be gone.
    if (TAG_ask_pointer_of_tag(point) && RM_ask_condemned_state(point)) discard(point);
}

// ---- Dialogs inside the run ----
namespace {
// While it lives, the fields are disabled and view_transform_change_cb neither moves nor remakes
// them. The destructor does the reset, so it also happens when the dialog throws.
struct InConstructor {
    InConstructor() {
        dynui.in_constructor = true;
        enable_fields(false);
    }
    ~InConstructor() {
        dynui.in_constructor = false;
        enable_fields(true);
    }
};
}  // namespace

// False: the part has changed meanwhile, and the run is over.
static bool lend_focus(const std::function<void()>& dialog) {
    // Taken before the dialog, during which the part may change; a different context afterwards
    // ends the run. The guard's block closes first, so the fields are enabled again before
    // end_run. Callers must stop on false.
    const CONTEXT_s context = CONTEXT_ask_user_root_part_context();
    {
        const InConstructor inside;
        dialog();
    }
    if (CONTEXT_ask_user_root_part_context() != context) end_run();
    return dynui.dialog;
}

// ---- Aligning ----
// The constructor answers in the work part's space. What it has made goes before the step's mark, or an undo would
// bring it back.
static void process_vector(tag_t vector, tag_t picked) {
    Math::Vector3 direction = DIRR_ask_direction(vector);
    CONTEXT_adjust_direction(CONTEXT_work_space, direction, CONTEXT_displayed_space, direction);
    // An object the user picked is theirs and stays; one the constructor made is deleted once its
    // direction is read.
    if (vector != picked) discard(vector);
    // Aligned on a copy: if TRIAD_align refuses, the system is untouched and no mark is set for a
    // step that changes nothing.
    Math::Matrix3 axes = wcs.axes;
    if (!TRIAD_align(&axes, current_axis(), direction)) return;
    mark_before_change();
    WCS_set_origin_and_orientation(wcs.origin, axes);
    restart_along_new_axis();
}

static bool needs_dialog(UI_DIRR_base_method_t method) {
    return method == UI_DIRR_AT_ANGLE || method == UI_DIRR_VECTOR_CONSTRUCTOR;
}
// Else it would align every axis that becomes current.
static bool aligns_once(UI_DIRR_base_method_t method) {
    return needs_dialog(method) || (method >= UI_DIRR_XC && method <= UI_DIRR_NEG_ZC);
}

static void infer_again(DLG_cb_data_s* dialog) {
    UI_DIRR_set_dialog_data(dynui.vector_frame, dialog);
    UI_DIRR_set_method(dynui.vector_frame, UI_DIRR_INFERRED);
}

static void restart_vector_selection() {
    deactivate_vector_selection();
    activate_vector_selection();
}

static void dirr_cb(void*, tag_t object) {
    if (!object || !dynui.dialog) return;
    // The frame reports picked handles here too. They change the current handle instead of giving
    // a direction, and pick_handle restarts the selection itself.
    if (const MANIP_handle_type_t type = type_of(object); type != MANIP_HANDLE_NONE) return pick_handle(type);
    process_vector(object, UI_DIRR_ask_options_ptr(dynui.vector_frame)->first_object);
    const UI_DIRR_base_method_t method = UI_DIRR_ask_method(dynui.vector_frame);
    if (aligns_once(method)) infer_again(dynui.dialog);
    restart_vector_selection();
}

void activate_vector_selection() {
    // Calls may repeat: a second one finds the flag set and does nothing. Handles that cannot be
    // aligned get no vector selection.
    if (dynui.vector_selection_active || !can_align()) return;
    if (needs_dialog(UI_DIRR_ask_method(dynui.vector_frame)))
        infer_again(dynui.dialog);  // or no handle could be picked
    dynui.vector_selection_active = true;
    UI_DIRR_activate_selection(dynui.dialog, dynui.vector_frame, nat110("Define WCS axis"), dirr_cb);
    highlight_current(true);
    if (QDUI_selection_s* selection = UI_DIRR_ask_frame_sel(dynui.vector_frame)) {
        selection->unprehighlight_cb = hide_hint;
        selection->double_click_candidate = current_handle();
    }
}

void deactivate_vector_selection() {
    if (!dynui.vector_selection_active) return;
    dynui.vector_selection_active = false;
    hide_hint();
    UI_DIRR_frame_s* frame = dynui.vector_frame;
    // With one of two constraints given, the frame holds a first point that may be a leftover. Its
    // tag is read before the deactivation, and a condemned point is deleted after it, when the
    // frame no longer works with it.
    const tag_t first_of_two = frame->num_constraints == 1 ? frame->constraint_tag[0] : NULL_TAG;
    UI_DIRR_deactivate_selection(frame);
    if (RM_ask_entity_type(first_of_two) == RM_point) discard_if_condemned(first_of_two);
}

// ---- The menu of methods ----
static bool dirr_gesture_cb(QDUI_selection_s* selection, void*) {
    process_gesture(selection);
    // Picking a handle or beginning a drag may end the vector selection, so the flag is read after
    // the gesture and not before.
    return dynui.vector_selection_active;
}

// Left to itself, a method with a dialog would close ours, and the run's steps would be lost.
static void choose_method(DLG_cb_data_s* dialog, QDUI_value_cb_s* choice) {
    const UI_DIRR_base_method_t method = UI_DIRR_ask_method(dynui.vector_frame);
    const auto tell_frame = [&] { UI_DIRR_option_menu_cb(dialog, dynui.vector_frame, choice); };
    // Without an active selection there is no axis to align, so a method that acts once is set
    // back to inferred and the user is told to pick a handle.
    if (!dynui.vector_selection_active && aligns_once(method)) {
        infer_again(dialog);
        return mtStatusAreaImmediate(nat110("Select an arrow or an axis first: it is what will be aligned"));
    }
    if (!needs_dialog(method)) return tell_frame();
    // The frame opens the angle dialog itself, so it is told of the choice inside lend_focus; the
    // vector constructor is run from here and the frame hears nothing of it.
    if (method == UI_DIRR_AT_ANGLE)
        lend_focus(tell_frame);
    else
        run_vector_constructor();
    if (dynui.dialog) restart_vector_selection();
}

MT_item_s make_vector_menu() {
    UI_DIRR_options_s options;
    UI_DIRR_init_options(&options);
    options.use_component_part = false;
    options.part = CONTEXT_ask_root_part();
    options.client_data = options.filter_data = &dynui;
    options.launch_subdialogs = true;
    options.allow_display_objects = options.enable_drag = options.enable_dbclick = options.enable_motion = true;
    options.filter_cb = [](tag_t* object, int[], void*, QDUI_selection_s*) -> int {
        return !DISP_OBJ_is_display_object(*object) || type_of(*object) != MANIP_HANDLE_NONE;
    };
    options.drag_filter_cb = [](SEL_selected_object_s* object, void*, QDUI_selection_s*) -> int {
        return can_drag(object->tag);
    };
    options.drag_cb = options.gesture_cb = options.dbclick_cb = dirr_gesture_cb;

    MT_item_s menu;
    UI_DIRR_add_menu(menu_item, &menu, nullptr, 0, nullptr, "", &options, &dynui.vector_frame);
    menu.callbacks.push_back({MT_CHANGED, choose_method});
    return menu;
}

// ---- The whole constructors ----
void run_vector_constructor() {
    UI_DIRR_options_s options;
    UI_DIRR_init_options(&options);
    options.prompt = nat110("Define new direction vector");
    options.associativity = UI_DIRR_NON_ASSOCIATIVE;
    int response = MT_OK;
    tag_t vector = NULL_TAG;
    const auto ask = [&] {
        options.values = mapvaw(TRIAD_axis(wcs.axes, current_axis()));
        vector = UI_DIRR_construct(&options, &response);
    };
    // Starts with MT_OK and no vector, so the dialog comes up at least once. An OK without a
    // vector asks again; any other response ends the loop, and then nothing is aligned.
    while (response == MT_OK && !vector)
        if (!lend_focus(ask)) return;
    if (response == MT_OK) process_vector(vector, options.first_object);
}

void run_point_constructor() {
    constexpr int marker_label = 1;
    // The emphasis setting is restored on every way out, early returns and exceptions included.
    const AtEnd restored([before = QDS::Display::Emphasis::GetObjectsOffWorkPlaneNonSelectable()] {
        QDS::Display::Emphasis::SetObjectsOffWorkPlaneNonSelectable(before);
    });
    QDS::Display::Emphasis::SetObjectsOffWorkPlaneNonSelectable(false);
    UI_POINT_options_s options;
    UI_POINT_init_options(&options);
    options.prompt = nat110("Indicate new WCS origin");
    options.creator_flag_a = true;
    options.coord_reference = UI_POINT_IN_WCS;
    options.point_type = UI_POINT_NON_ASSOCIATIVE;
    // The dialog works in the work part's space and wcs in displayed space, so the point is
    // converted here and back again after an OK.
    CONTEXT_adjust_point(CONTEXT_displayed_space, wcs.origin, CONTEXT_work_space, options.point);

    int response = MT_CANCEL;
    const bool goes_on = lend_focus([&] {
        const DSS_TEMP_label label(marker_label);
        bool reset = true;
        // The coordinates come back in options.point, so the point object itself is not needed; it
        // is deleted if condemned.
        discard_if_condemned(UI_POINT_construct(&reset, &options, &response));
    });
    if (!goes_on || response != MT_OK) return;
    CONTEXT_adjust_point(CONTEXT_work_space, options.point, CONTEXT_displayed_space, options.point);
    mark_before_change();
    place_origin(options.point);
    update_display();
}

}  // namespace QDS::WcsDyn
