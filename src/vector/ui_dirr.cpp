// Options, frames, and the calls that open a dialog.
#include <optional>
#include <utility>

#include "corebase/l10n.h"
#include "corebase/rdebug.h"
#include "corebase/scope.h"
#include "modelaid/picking_facts.h"
#include "modelstore/entry_unit.h"
#include "numerix/wcs.h"
#include "qdutilsint/point/ui_point.h"
#include "scriptrec/jam.h"
#include "src/vector/ui_dirr_private.h"
#include "widgetry/dialogs/cue.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/handed_scope.h"
#include "widgetry/selection/sel_scope.h"

// Sets up the options and frames with which a vector is chosen, and runs the dialogs that make or
// edit one. Options filled with defaults are either copied into a new frame, which then lives
// until it is freed, or handed to a dialog call, which works on the caller's own struct and leaves
// its result in the struct's vector field. A frame may be freed while one of its own calls is
// still running, so the running calls are counted and the last one to end deletes it.
void UI_DIRR_init_module() {
    RDEBUG_register_token(UI_DIRR__source, "Constructors");
    RDEBUG_register_token("ui_dirr_dialog", "Constructors");
}

void UI_DIRR_init_options(UI_DIRR_options_s* options) {
    *options = {};
    // The origin and part are those of this moment. Options kept across a change of work part go
    // on naming the earlier part until they are initialised again.
    options->origin = wcs.origin;
    options->part = CONTEXT_ask_work_part();
    options->facet_modeling = PICKING_facts().facet_modeling;
}
void UI_DIRR_init_inferred_options(UI_DIRR_options_s* options) {
    UI_DIRR_init_options(options);
    options->inferred_mode = true;
}

// ---- Frames ----
UI_DIRR_frame_s* UI_DIRR_new_frame(int area) {
    // The caller owns the frame and must end it with UI_DIRR_free, since a plain delete would
    // leave its point frame behind.
    auto* frame = new UI_DIRR_frame_s;
    frame->area = area;
    UI_DIRR_init_options(&frame->options);
    return frame;
}

static UI_DIRR_frame_s* new_client_frame(const UI_DIRR_options_s* options) {
    constexpr int client_area = 1;
    UI_DIRR_frame_s* frame = UI_DIRR_new_frame(client_area);
    // The copy replaces all the defaults, so a client's null part or null filter data would come
    // through with it. The two lines below fill those in again. Without filter data of the
    // client's, the frame itself takes that place.
    if (options) frame->options = *options;
    if (!frame->options.filter_data) frame->options.filter_data = frame;
    if (!frame->options.part) frame->options.part = CONTEXT_ask_work_part();
    return frame;
}

bool UI_DIRR_init_inferred_selection(const UI_DIRR_options_s* options, UI_DIRR_frame_s** frame) {
    UI_DIRR__trace("UI_DIRR_init_inferred_selection\n");
    *frame = new_client_frame(options);
    return true;
}

bool UI_DIRR_add_menu(int item_index, MT_item_s* items, MT_options_s* menu_options, int num_methods,
                      const UI_DIRR_base_method_t* methods, const char* label, const UI_DIRR_options_s* options,
                      UI_DIRR_frame_s** frame) {
    return UI_DIRR_add_menu(UI_DIRR_TOOLKIT_MENU, item_index, items, menu_options, num_methods, methods, label, options,
                            frame);
}

bool UI_DIRR_add_menu(UI_DIRR_toolkit_mode_t mode, int item_index, MT_item_s* items, MT_options_s* menu_options,
                      int num_methods, const UI_DIRR_base_method_t* methods, const char* label,
                      const UI_DIRR_options_s* options, UI_DIRR_frame_s** frame_out) {
    UI_DIRR__trace("UI_DIRR_add_menu\n");
    // The caller's pointer is set before the menu is configured, so it already names the frame if
    // anything called from there looks at it.
    UI_DIRR_frame_s* frame = *frame_out = new_client_frame(options);
    frame->menu_label = MT_cut_cue(label ? label : "");
    frame->menu_index = item_index;
    frame->toolkit_mode = mode;
    frame->options.num_methods = num_methods;
    frame->options.methods = methods;
    UI_DIRR__configure_menu(frame, menu_options);
    // The item holds the address of the frame's menu_option, so the frame must outlive the menu
    // that shows the item.
    items[item_index] = {MT_OPTION_MENU, frame->menu_label, &frame->menu_option, frame->menu_labels};
    // This has to follow the assignment above, which replaces the whole item and would wipe the
    // bitmaps.
    items[item_index].row_bitmaps = frame->menu_icons;
    return true;
}

static void close(UI_DIRR_frame_s* frame) {
    UI_POINT_free(frame->point_frame);
    delete frame;
}

UI_DIRR_inside::~UI_DIRR_inside() {
    // With two calls nested, the inner one takes the count from 2 to 1 and leaves the frame alone.
    // The outer one takes it to 0 and deletes the frame if UI_DIRR_free was called meanwhile.
    // Nothing may touch the frame after the outermost guard has gone.
    if (!--m_frame->calls_inside && m_frame->is_freed) close(m_frame);
}

void UI_DIRR_free(UI_DIRR_frame_s* frame) {
    UI_DIRR__trace("UI_DIRR_free, frame = %p\n", static_cast<void*>(frame));
    UI_DIRR__trace("UI_DIRR__close_frame, frame = %p\n", static_cast<void*>(frame));
    // A null frame is accepted and only traced.
    if (!frame) return;
    // Cleared first, so that nothing done from here on can call back into a client that is letting
    // the frame go.
    frame->destroy_cb = nullptr;
    UI_DIRR_deactivate_selection(frame);  // or a later pick would find the frame gone
    frame->is_freed = true;
    // With a call still inside, the frame stays allocated and is_freed tells the last
    // UI_DIRR_inside to close it.
    if (!frame->calls_inside) close(frame);
}

void* UI_DIRR_ask_client_data(const UI_DIRR_frame_s* frame) { return frame->options.client_data; }
QDUI_selection_s* UI_DIRR_ask_frame_sel(const UI_DIRR_frame_s* frame) { return frame->selection; }
// The pointer leads into the frame itself: writing through it changes the frame's options at once,
// and it dangles once the frame is closed.
UI_DIRR_options_s* UI_DIRR_ask_options_ptr(UI_DIRR_frame_s* frame) { return &frame->options; }
UI_POINT_frame_s* UI_DIRR_ask_point_frame(const UI_DIRR_frame_s* frame) { return frame->point_frame; }
tag_t UI_DIRR_ask_view_of_selection(const UI_DIRR_frame_s* frame) { return frame->selection_view; }
void UI_DIRR_set_destroy_cb(UI_DIRR_frame_s* frame, void (*destroy_cb)(void*)) { frame->destroy_cb = destroy_cb; }
void UI_DIRR_set_dialog_data(UI_DIRR_frame_s* frame, DLG_cb_data_s* dialog) { frame->dialog_data = dialog; }
// Unlike at creation, a null given here stays null and is not replaced by the frame.
void UI_DIRR_set_filter_data(UI_DIRR_frame_s* frame, void* data) { frame->options.filter_data = data; }
void UI_DIRR_set_menu_index(UI_DIRR_frame_s* frame, int index) { frame->menu_index = index; }

// ---- Dialogs ----
static int run_command(UI_DIRR_options_s* options) try {
    // Being optional, the pause can start under a condition and still last until the command has
    // returned.
    std::optional<JAM_pause> pause;
    if (!options->keep_journalling) pause.emplace();
    const UIFW_handed_scope scope;
    UIFW_set_current_class(UI_DIRR_command_name);
    return UIFW_edit_command(UI_DIRR_command_name, options, nullptr);
} catch (...) { ERROR_rethrow_severe(UI_DIRR__source); }

tag_t UI_DIRR_construct(UI_DIRR_options_s* options, int* response) {
    UI_DIRR__trace("UI_DIRR_construct\n");
    // A vector left from an earlier run would otherwise be returned as the result when the command
    // makes none.
    options->vector = NULL_TAG;
    const int given = run_command(options);
    if (response) *response = given;
    return options->vector;
}

int UI_DIRR_edit_dialog(UI_DIRR_options_s* options, tag_t* vector_tag, bool* changed) {
    UI_DIRR__trace("UI_DIRR_edit_dialog\n");
    // When the check fails, neither *changed nor *vector_tag is written, so the caller has to look
    // at the response first.
    if (!ERROR_check(vector_tag && *vector_tag && changed && options, UI_DIRR__source,
                     "*vector_tag != NULL_TAG && changed != NULL && options != NULL"))
        return MT_CANCEL;
    const UI_DIRR_type_t type = UI_DIRR__type_of(*vector_tag);
    // Taken before the command runs, because the command may alter the vector under the same tag.
    // Afterwards a different tag counts as a change by itself. Only for an unchanged tag are the
    // two directions compared, which is why the type found here still fits then.
    const QDS::Math::Vector3 before = UI_DIRR__ask_direction(type, *vector_tag);
    options->vector = *vector_tag;
    const int response = run_command(options);
    *changed = std::exchange(*vector_tag, options->vector) != options->vector ||
               VEC3_mag(UI_DIRR__ask_direction(type, *vector_tag) - before) > VEC3_length_tolerance;
    return response;
}

tag_t UI_DIRR_create(UI_DIRR_frame_s* frame, int* response) {
    // Declared first and so destroyed last: what the later locals do to the frame on leaving still
    // finds it there, even if it was freed during the call.
    const UI_DIRR_inside inside(frame);
    UI_DIRR__trace("UI_DIRR_create\n");
    *response = MT_BACK;
    // Only the angle method asks for a number here. For the others the caller gets MT_BACK and no
    // vector.
    if (UI_DIRR_ask_method(frame) != UI_DIRR_AT_ANGLE) return NULL_TAG;

    // In a menu, whoever has asked tells the client.
    const QDS::Meanwhile saved(frame->vector_cb);
    if (frame->toolkit_mode == UI_DIRR_TOOLKIT_MENU) frame->vector_cb = nullptr;
    frame->dialog_data = nullptr;
    const std::string title = nat110("Enter base angle for vector");
    const std::string label =
        QDS::Part::Unit::NameWithOwnUnit(frame->options.part, MEASURE_ANGLE, nat110("Base Angle"));
    *response = mtDialogExtended(title, title, {{MT_REAL, label, &frame->options.angle}});
    if (*response != MT_OK) return NULL_TAG;

    frame->text_entry = false;
    std::optional<JAM_pause> pause;
    // The pause starts after the dialog has closed, so it covers the creation alone.
    if (!frame->options.keep_journalling) pause.emplace();
    UI_DIRR__create_angle(frame);
    return frame->vector;
}
