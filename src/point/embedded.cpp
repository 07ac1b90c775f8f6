// The constructor inside another's dialog: a menu of methods or the snap toolbar, and a selection.
#include <algorithm>
#include <optional>

#include "numerix/cu.h"
#include "src/point/common.h"
#include "src/point/methods.h"
#include "widgetry/dialogs/cue.h"
#include "widgetry/gestures/git.h"
#include "widgetry/windows/frame.h"

// ---- Making the frame ----
// The caller's own options learn of the methods, too.
static UI_POINT_frame_s* new_hosted_frame(UI_POINT_options_s* options, int count, UI_POINT_base_method_t* methods) {
    // With no options from the caller, the frame's own options part is used, so the method list is
    // written there and then taken from itself.
    UI_POINT_frame_s* frame = UI_POINT_new_frame();
    UI_POINT_options_s& source = options ? *options : *frame;
    source.num_methods = count;
    source.methods = methods;
    UI_POINT__take_options(frame, source);
    UI_POINT__take_coordinates(frame);
    frame->toolbar_active = frame->show_snap_toolbar;
    frame->start_point = frame->point;
    return frame;
}

// Hosts outside a point block come this way, with no selection of their own; activation then
// pushes one for them.
bool UI_POINT_add_menu(int item_index, MT_item_s* items, MT_options_s* menu, int num_methods,
                       UI_POINT_base_method_t* methods, const char label[], UI_POINT_options_s* options,
                       UI_POINT_frame_s** frame) {
    return UI_POINT_add_menu(false, item_index, items, menu, num_methods, methods, label, options, nullptr, frame);
}

// Makes the frame, hands it back through `frame` and fills the one entry of `items` at item_index.
// That entry keeps the address of the frame's menu_option, so the frame must live for as long as
// the dialog uses the item.
bool UI_POINT_add_menu(bool in_point_block, int item_index, MT_item_s* items, MT_options_s* menu, int num_methods,
                       UI_POINT_base_method_t* methods, const char label[], UI_POINT_options_s* options,
                       QDUI_selection_s* selection, UI_POINT_frame_s** frame) {
    if (!label) label = "";
    UI_POINT__trace("UI_POINT_add_menu called, item_index=%d, num_methods=%d\n", item_index, num_methods);
    UI_POINT__trace("UI_POINT_add_menu called, options = %p\n", static_cast<void*>(options));
    UI_POINT__trace("  label is %s\n", label);
    UI_POINT_frame_s* const made = *frame = new_hosted_frame(options, num_methods, methods);
    made->in_point_block = in_point_block;
    if (in_point_block) {
        // A null selection is logged and stored as it is. UI_POINT_activate_selection later
        // answers false for such a frame, unless the menu stands at the nested dialog.
        if (!ERROR_check(selection, "ui_point", "selection != NULL"))
            ERROR_lprintf("UI_POINT - The selection context supplied by UICOMP_point is NULL.\n");
        made->selection = selection;
    }
    made->method_index = item_index;
    made->option_label = MT_cut_cue(label);
    UI_POINT__trace("  after copying to option label, %s\n", made->option_label.c_str());
    UI_POINT__configure_menu(made, menu);
    items[item_index] = {MT_OPTION_MENU, made->option_label, &made->menu_option, made->menu_labels};
    items[item_index].row_bitmaps = made->menu_bitmaps;
    return true;
}

void UI_POINT_show_toolbar(int count, UI_POINT_base_method_t* methods, UI_POINT_options_s* options,
                           UI_POINT_frame_s** frame) {
    // Set before the frame is made, so that UI_POINT__take_options already finds the flag. It is
    // set on the frame again below because options may be null.
    if (options) options->show_snap_toolbar = true;
    UI_POINT_frame_s* const made = *frame = new_hosted_frame(options, count, methods);
    made->show_snap_toolbar = made->toolbar_active = true;
    // Replaces the start point from new_hosted_frame, which leaves the offset out.
    made->start_point = made->point + made->offset;
}

// ---- The menu ----
static bool has_menu_item(const UI_POINT_frame_s* frame) { return frame->dialog_data && frame->method_index >= 0; }

// Keeps menu_option and the widget in step. The widget is touched only while a dialog with the
// item is known and the constructor's own dialog is not up; otherwise just the number is kept.
static void show_row(UI_POINT_frame_s* frame, int row) {
    frame->menu_option = row;
    if (has_menu_item(frame) && !frame->in_dialog) mtSetItemValue(frame->dialog_data, frame->method_index, &row);
}
// The reverse of show_row. With no menu item, menu_option keeps its last value.
static void read_menu(UI_POINT_frame_s* frame) {
    if (has_menu_item(frame)) mtAskItemValue(frame->dialog_data, frame->method_index, &frame->menu_option);
}

void UI_POINT_set_method(UI_POINT_frame_s* frame, UI_POINT_base_method_t method) {
    const int row = UI_POINT_ask_index_of_method(frame, method);
    if (row >= 0) UI_POINT__trace("UI_POINT_set_method, method = %d, indx = %d\n", method, row);
    // A method the menu lacks has a negative row, so -1 becomes 0 and the first row is shown. The
    // method is then read back from the menu and may differ from the one asked for, but it agrees
    // with what the user sees.
    show_row(frame, std::max(row, 0));
    frame->method = UI_POINT_ask_method(frame);
}

void UI_POINT_set_point_type(UI_POINT_frame_s* frame, UI_POINT_types_allowed_t type) {
    UI_POINT__trace("UI_POINT_set_point_type\n");
    const bool required = UI_POINT_requires_associative(type);
    frame->point_type = frame->types_allowed = type;
    // The cursor method gives way to control points when the type must be associative. Only
    // types_allowed is narrowed; point_type keeps what the caller asked for. The method changes
    // even if the menu has no row for it.
    if (required && frame->method == UI_POINT_CURSOR_PT) {
        frame->types_allowed = UI_POINT_ASSOCIATIVE_ONLY;
        if (const int row = UI_POINT_ask_index_of_method(frame, UI_POINT_CONTROL_PT); row >= 0) show_row(frame, row);
        UI_POINT__set_base_mode(frame, UI_POINT_CONTROL_PT);
    }
    // Rows of the cursor method follow `required` both ways, so a later call with a less strict
    // type makes them available again.
    if (has_menu_item(frame) && !frame->in_dialog)
        for (int row = 0; row < std::ssize(frame->menu_methods); ++row)
            if (frame->menu_methods[row] == UI_POINT_CURSOR_PT)
                mtChangeSensWithinItem(frame->dialog_data, frame->method_index, row, !required);
    if (UI_POINT__allows_cursor(frame)) frame->object_required = false;
}

// Shows the rows listed in `visible` and hides the frame's other methods: with methods A, B, C and
// only B listed, A and C disappear. A count of 0 hides them all. The frame needs its own dialog
// data even when `dialog` is given, or nothing happens.
void UI_POINT_set_menu_options(void* dialog, UI_POINT_base_method_t* visible, int count, UI_POINT_frame_s* frame) {
    if (!ERROR_check(count >= 0, "ui_point", "num_methods >= 0")) return;
    UI_POINT__trace("num methods is %d\n", count);
    UI_POINT__trace("total subitems is %d\n", frame->num_methods);
    if (!has_menu_item(frame)) return;
    for (int i = 0; i < frame->num_methods; ++i) {
        const int row = UI_POINT_ask_index_of_method(frame, frame->methods[i]);  // the menu may lack some
        if (row < 0) continue;
        const bool shown = std::count(visible, visible + count, frame->methods[i]);
        if (shown) UI_POINT__trace("setting visibility of %d to true\n", row);
        MT_change_opt_menu_visibility(dialog ? static_cast<DLG_cb_data_s*>(dialog) : frame->dialog_data,
                                      frame->method_index, row, shown);
    }
}

void UI_POINT__set_base_mode(UI_POINT_frame_s* frame, UI_POINT_base_method_t method) {
    UI_POINT__trace("UI_POINT__set_base_mode called to set mode to %d\n", method);
    if (!ERROR_check(method < UI_POINT_NUM_MODE_OPTIONS, "ui_point", "newMode < UI_POINT_NUM_MODE_OPTIONS")) return;
    frame->method = method;
    frame->mode_msg = UI_POINT_ask_method_name(method);
    // Before activation there is no selection to set up, so only the method and its message are
    // recorded; activate_point_tool calls again once there is one.
    if (!frame->selection) return;
    if (frame->toolbar_active && UI_POINT__infers(method))
        UI_POINT__setup_snap_toolbar(frame);
    else
        GIT_set_snap_toolbar(frame->selection, false);
    if (!frame->in_dialog) UI_POINT__start_method(frame);
}

const char* UI_POINT_ask_callback_name() { return "UI_POINT_set_base_mode_cb"; }

int UI_POINT_set_base_mode_cb(void* dialog, void* data, QDUI_value_cb_s*) {
    auto* frame = static_cast<UI_POINT_frame_s*>(data);
    UI_POINT__reject_steps(frame);
    // Tested while `method` still holds the former choice, since the code below may overwrite it.
    if (frame->selection_active && frame->method == UI_POINT_INTERSECT_PT) {  // which may have one of its two objects
        SEL_free_list(&frame->selection->selected);
        frame->picked_object = NULL_TAG;
    }
    frame->state = UI_POINT_AWAITS_BASE;
    // Must come before read_menu, which asks the widget only when the frame has dialog data.
    UI_POINT_set_dialog_data(frame, dialog);
    if (frame->show_snap_toolbar) frame->toolbar_active = true;
    const bool waits = frame->selection_cb || frame->position_cb;  // `method` may be a nested constructor's
    read_menu(frame);

    const UI_POINT_base_method_t chosen = UI_POINT_ask_method(frame);
    // Without callbacks no selection is waiting, as after UI_POINT_deactivate_selection, so the
    // choice is merely remembered for the next activation.
    if (!waits) {
        frame->method = chosen;
    } else if (chosen != UI_POINT_DIALOG_PT) {
        UI_POINT__set_base_mode(frame, chosen);
    } else if (frame->allow_nested_constructor) {
        // Lives to the end of this branch and so spans the whole nested constructor; without
        // special_mode it stays empty.
        std::optional<QDUI_special> special;
        if (frame->special_mode) special.emplace();
        UI_POINT__construct_nested(frame);
    } else if (dialog) {
        // The host does not allow nesting, so its event loop ends at the menu item. The frame's
        // method is left as it was.
        mtEndEventLoop(frame->dialog_data, frame->method_index);
    }
    return 0;
}

int UI_POINT__construct_nested(UI_POINT_frame_s* frame) {
    // Kept aside because the nested constructor works on this same frame and may leave another
    // method in it.
    const UI_POINT_base_method_t method = frame->method;
    const bool has_result = frame->response == UI_POINT_DONE || frame->response == UI_POINT_CONTINUE;
    if (has_result) UI_POINT__start_at_base(frame);
    frame->toolbar_active = false;
    int response = MT_OK;
    const tag_t point = frame->pt_tag = UI_POINT_construct(&frame->reset, frame, &response);
    if (UI_POINT__infers(method)) {  // the host's next point may come from anything again
        frame->method = method;
        frame->toolbar_active = frame->show_snap_toolbar;
    }
    // The host hears only of a point that was made; a cancelled constructor shows in the response
    // alone.
    if (point && frame->point_cb) frame->point_cb(frame->client_data, point);
    return response;
}

// ---- The selection ----
static void push_selection(UI_POINT_frame_s* frame) {
    // The callbacks hold the bare frame pointer, so the frame must outlive this selection. When it
    // is destroyed, the frame's selection is cleared before destroy_cb runs, so the host finds the
    // frame already inactive.
    QDUI_selection_s* selection = frame->selection = SEL_push_current_selection(frame->dialog_data);
    GIT_init_context(selection, frame);
    selection->callback = {UI_POINT__process_selection, frame};
    selection->destroy_callback = [frame] {
        UI_POINT__trace("UI_POINT__destroy_cb\n");
        UI_POINT__trace("   destroy normal reason\n");
        frame->selection_active = false;
        frame->selection = nullptr;
        if (frame->destroy_cb) frame->destroy_cb(frame->client_data);
    };
}

static void activate_point_tool(UI_POINT_frame_s* frame) {
    UI_POINT__trace("activate_point_tool called, point frame = %p\n", static_cast<void*>(frame));
    if (frame->in_point_block) {
        UI_POINT__bypass_global_filter(frame);
    } else {
        // An active frame gives up its former selection first, so activating twice leaves one on
        // the stack, not two.
        if (QDUI_selection_s* former = frame->selection_active ? frame->selection : nullptr) {
            former->destroy_callback = nullptr;  // a host that activates again has not given up
            SEL_pop_current_selection(former);
        }
        push_selection(frame);
    }
    QDUI_selection_s* selection = frame->selection;
    frame->selection_active = true;
    selection->debug_name = "UI_POINT";
    selection->mask = GIT_GCB_SINGLE_SELECTION;
    selection->options = SEL_OVERRIDE_VIEW_GLOBAL;
    UI_POINT__set_filter(frame, UI_POINT__filter_cb);
    // Brings back the snap toggles that UI_POINT_deactivate_selection saved from the last
    // selection.
    if (frame->snap_toggles_mask > 0) selection->snap_methods = frame->snap_toggles_mask;
    if (frame->update_option == SO_after_modeling) selection->after_modeling = true;
    frame->coord_mode = cu0007();
    // Comes last, because it sets up the toolbar on frame->selection and may start the method at
    // once.
    UI_POINT__set_base_mode(frame, UI_POINT__not_allowed_in_menu(frame->method) ? UI_POINT_INFERRED_PT : frame->method);
}

// Takes the method from the menu, then either runs the nested constructor to its end or starts a
// selection that reports later. False means that nesting is not allowed, that the nested
// constructor was cancelled, or that a point block has no selection.
bool UI_POINT_activate_selection(void* dialog, UI_POINT_frame_s* frame, const char* prompt,
                                 void (*point_cb)(void*, tag_t)) {
    UI_POINT__trace("UI_POINT_activate_selection called, point frame = %p\n", static_cast<void*>(frame));
    UI_POINT__trace("    caller is ...\n");
    UI_POINT_set_dialog_data(frame, dialog);
    frame->prompt = MT_cut_cue(prompt ? prompt : "");
    frame->point_cb = point_cb;
    if (has_menu_item(frame)) {
        read_menu(frame);
        frame->method = UI_POINT_ask_method(frame);
    }
    if (frame->method == UI_POINT_DIALOG_PT) {
        if (!frame->allow_nested_constructor) return false;
        // Replaces the dialog entry, so UI_POINT__construct_nested saves and restores a real
        // method and not the entry that led here.
        frame->method = frame->nested_method;
        return UI_POINT__construct_nested(frame) != MT_CANCEL;
    }
    if (frame->in_point_block && !frame->selection) return false;

    if (!UI_POINT__offers(frame->method, UI_POINT__gives_point)) frame->method = UI_POINT_INFERRED_PT;
    activate_point_tool(frame);
    // Has to follow activate_point_tool, which may have just replaced frame->selection.
    if (frame->show_snap_toolbar && frame->method == UI_POINT_INFERRED_PT) {
        GIT_add_gesture_bits(frame->selection, UI_POINT__snap_gestures);
        UI_POINT__setup_snap_toolbar(frame);
    }
    return true;
}

void UI_POINT_deactivate_selection(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT_deactivate_selection, point frame = %p\n", static_cast<void*>(frame));
    frame->dialog_data = nullptr;
    // With these cleared, a later menu change no longer acts on a selection. This happens even
    // when none is active.
    frame->selection_cb = frame->position_cb = nullptr;
    frame->pt_tag = NULL_TAG;
    if (!frame->selection_active) return;
    frame->selection_active = false;
    // Read before the pop below, since the destroy callback sets frame->selection to null.
    frame->snap_toggles_mask = frame->selection->snap_methods;
    UI_POINT__free_toolbar_frame(frame);
    // An intersection with its first object picked still has it highlighted.
    if (frame->method == UI_POINT_INTERSECT_PT && frame->picked_object)
        SEL_unhighlight_list(&frame->selection->selected);
    // A point block's selection belongs to its host and stays on the stack.
    if (!frame->in_point_block) SEL_pop_current_selection(frame->selection);
}
