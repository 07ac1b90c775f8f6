// Making and freeing a frame, and its fields.
#include <algorithm>

#include "modelstore/context.h"
#include "qdutilsint/links/interpart_selection.h"
#include "src/point/common.h"

// Creates, resets and frees the frame that the point constructor's other functions share, and
// gives access to its fields. A new frame gets default options first and its run state second,
// because the run state copies the starting reference from the options. Clients then replace the
// options as a whole or set single fields. Options and run state are separate bases of the frame,
// so either can be overwritten without the other. Some setters keep two fields in step, so those
// fields shouldn't be written directly.
UI_POINT_frame_s* UI_POINT_new_frame(int) {
    auto* frame = new UI_POINT_frame_s;
    UI_POINT__trace("UI_POINT__open_frame, new point frame = %p\n", static_cast<void*>(frame));
    UI_POINT_init_options(frame);
    UI_POINT__init_frame(frame);
    return frame;
}

// Accepts null. The toolbar frame is released while the frame that leads to it still exists.
void UI_POINT_free(UI_POINT_frame_s* frame) {
    if (!frame) return;
    if (frame->selection_active && !frame->in_point_block) {  // or its gestures would come to a frame that is gone
        // Cleared first, so that the deactivation can't reach the client's callback through a
        // frame about to be deleted.
        frame->destroy_cb = nullptr;
        UI_POINT_deactivate_selection(frame);
    }
    UI_POINT__free_toolbar_frame(frame);
    delete frame;
}

void UI_POINT__init_frame(UI_POINT_frame_s* frame) {
    // The cast limits the reset to the run state; assigning to the whole frame would wipe the
    // options as well.
    static_cast<UI_POINT_run_s&>(*frame) = {};
    frame->initialized = true;
    frame->interpart_test = QDS::UI::Comp::InterpartSOUtilities::IsInterpartTag;
    frame->reference_at_start = frame->coord_reference;
}

void UI_POINT_set_options(UI_POINT_frame_s* frame, const UI_POINT_options_s* options) {
    *UI_POINT_ask_options_ptr(frame) = *options;
    // Derived anew with each set of options, so that it can't disagree with the point_type just
    // copied.
    frame->types_allowed = frame->point_type ? UI_POINT_ASSOCIATIVE_ONLY : UI_POINT_NON_ASSOCIATIVE;
}
void UI_POINT__take_options(UI_POINT_frame_s* frame, const UI_POINT_options_s& options) {
    UI_POINT_set_options(frame, &options);
    // The options may have brought another reference, so the copy made by UI_POINT__init_frame is
    // out of date.
    frame->reference_at_start = frame->coord_reference;
    // Defaults fill in what is still null: the frame serves as its own filter data, and the part
    // becomes the work part.
    if (!frame->filter_data) frame->filter_data = frame;
    if (!frame->part) frame->part = CONTEXT_ask_work_part();
}

void UI_POINT__take_coordinates(UI_POINT_frame_s* frame) {
    if (!UI_POINT__are_apart(frame->point, frame->coord_values)) return;
    // These expressions belong to the former coordinates. If they stayed,
    // UI_POINT__get_coord_input_values would take them ahead of any other source.
    std::ranges::fill(frame->coord_field_exp, NULL_TAG);
    frame->coord_values = POINT_map_abs_to_current(frame, &frame->point);
}

// ---- Fields ----
UI_POINT_options_s* UI_POINT_ask_options_ptr(UI_POINT_frame_s* frame) { return frame; }
void UI_POINT_set_client_data(UI_POINT_frame_s* frame, void* data) { frame->client_data = data; }
void* UI_POINT_ask_client_data(UI_POINT_frame_s* frame) { return frame->client_data; }
// Takes a copy of the pointer, so a later UI_POINT_set_client_data doesn't change what drag
// callbacks receive.
void UI_POINT__set_drag_client_data(UI_POINT_frame_s* frame) { frame->drag_client_data = frame->client_data; }
void UI_POINT_set_destroy_cb(UI_POINT_frame_s* frame, void (*destroy_cb)(void*)) { frame->destroy_cb = destroy_cb; }
void UI_POINT_set_filter_data(UI_POINT_frame_s* frame, void* data) { frame->filter_data = data; }
void UI_POINT_set_reset_frame(UI_POINT_frame_s* frame, bool on) { frame->reset = on; }
void UI_POINT_set_dialog_data(UI_POINT_frame_s* frame, void* dialog) {
    frame->dialog_data = static_cast<DLG_cb_data_s*>(dialog);
}
void UI_POINT_set_enabled_methods(UI_POINT_frame_s* frame, int count, UI_POINT_base_method_t* methods) {
    frame->num_methods = count;
    // The array isn't copied and must stay alive as long as the frame uses it.
    frame->methods = methods;
}
void UI_POINT_change_update_option(UI_POINT_frame_s* frame, SO_update_option_t option) {
    frame->update_option = option;
}

void UI_POINT_set_map_view(UI_POINT_frame_s* frame, tag_t view) {
    UI_POINT__trace("UI_POINT_set_map_view, view = %u\n", view);
    frame->map_view = view;
    // A map view implies mapping, so setting one turns the switch on. A null view leaves the
    // switch alone, while turning the switch off below clears the view.
    if (view) frame->map_cursor_to_dwg = true;
}
void UI_POINT_set_map_cursor_to_dwg(UI_POINT_frame_s* frame, bool on) {
    frame->map_cursor_to_dwg = on;
    if (!on) frame->map_view = NULL_TAG;
}

void UI_POINT_set_snap_toggles_mask(UI_POINT_frame_s* frame, int mask) {
    frame->snap_toggles_mask = mask;
    // A selection that already exists needs the mask too; without one, the frame's copy is all
    // that is set.
    if (frame->selection) frame->selection->snap_methods = mask;
}
int UI_POINT_ask_snap_toggles_mask(UI_POINT_frame_s* frame) { return frame->snap_toggles_mask; }

void UI_POINT_remove_tag_reference(UI_POINT_frame_s* frame, tag_t tag) {
    // The two are tested separately, since one tag can be both the pick and the result.
    if (frame->picked_object == tag) frame->picked_object = NULL_TAG;
    if (frame->result_tag == tag) frame->result_tag = NULL_TAG;
}

UI_POINT_base_method_t UI_POINT_ask_current_method(UI_POINT_frame_s* frame) { return frame->method; }
UI_POINT_types_allowed_t UI_POINT_ask_point_type(UI_POINT_frame_s* frame) { return frame->point_type; }
void UI_POINT_ask_selection_data(UI_POINT_frame_s* frame, QDUI_selection_s** selection) {
    *selection = frame->selection;
}
tag_t UI_POINT_ask_objView_of_selection(UI_POINT_frame_s* frame) {
    // The view comes from the selection's current gesture, whereas selection_view holds the one
    // last noted by UI_POINT__note_view.
    return frame && frame->selection ? frame->selection->gesture.object.view : NULL_TAG;
}
tag_t UI_POINT_ask_view_of_selection(UI_POINT_frame_s* frame) { return frame->selection_view; }
