// Wizards. One call of WIZ_dialog shows one step and answers what the user chose; the caller then shows the next.
// There is one at a time.
#pragma once
#include "qdutilsint/export.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/dialogs/mt_layout.h"

class AW2D__context_s;

struct WIZ_step_s {
    const char* note = nullptr;
    const char* status_bitmap = nullptr;  // behind its label
    const char* label = nullptr;
    int level = 0;       // of indentation
    bool locked = true;  // a click doesn't lead to it
};

enum WIZ_style_e { WIZ_step_list = 0, WIZ_navigator_tree = 1 };

struct WIZ_dialog_s {  // the caller's, with all that it points to
    const char *title = nullptr, *cue = nullptr;
    void* aux = nullptr;
    const char* top_bitmap = nullptr;  // under the logo; null: a blank one
    int top_bitmap_offset = 4;
    const char* bottom_bitmap = nullptr;
    int bottom_bitmap_offset = 1;
    int* item_offset_out = nullptr;  // gets the number that the caller's first item has in the dialog
    int focus_item = -1;             // of the caller's items; -1: the buttons
    int style = WIZ_step_list;
    bool back_disabled = false, last_step = false, finish_button = false;
    int current_step = 0;  // from 1
    int step_count = 0;    // at most 100
    WIZ_step_s* steps = nullptr;
    WIZ_wiznav_data_s* nav_data = nullptr;    // for the navigator tree
    MT_attributes_s* attributes = nullptr;    // null: those of WIZ_init_attributes
    AW2D__context_s* logo_context = nullptr;  // for a toolkit that paints the logo
    bool logo_context_made = false;
    bool show_logo = true;
};

// A positive response is the number of a step that the user has clicked.
enum WIZ_response_e { WIZ_finish = -2, WIZ_cancel = -3, WIZ_back = -4, WIZ_next = -5 };
enum WIZ_alternate_response_e { WIZ_alternate_cancel = 3, WIZ_alternate_back = 4 };

QDUTILSINT_EXPORT void WIZ_init_dialog(WIZ_dialog_s* wizard);  // and the size of wizards
QDUTILSINT_EXPORT void WIZ_init_steps(int count, WIZ_step_s* steps);
QDUTILSINT_EXPORT void WIZ_init_attributes(MT_attributes_s* attributes);
QDUTILSINT_EXPORT void WIZ_set_to_da2_dialog(WIZ_dialog_s* wizard, MT_attributes_s* attributes);
QDUTILSINT_EXPORT int WIZ_dialog(WIZ_dialog_s* wizard, int item_count, const MT_item_s* items);

// ---- For the next dialog only ----
using WIZ_callback_t = void (*)(DLG_cb_data_s* dialog, void* data, QDUI_value_cb_s* record);
using WIZ_apply_t = int (*)(DLG_cb_data_s* dialog, void* data, void* more_data);
QDUTILSINT_EXPORT void WIZ_add_post_constructor(WIZ_callback_t function, void* data);
QDUTILSINT_EXPORT void WIZ_add_destructor(WIZ_callback_t function, void* data);
QDUTILSINT_EXPORT void WIZ_add_panic_callback(WIZ_callback_t function, void* data);
QDUTILSINT_EXPORT void WIZ_add_apply(WIZ_apply_t function, void* data, void* more_data);  // at Next
QDUTILSINT_EXPORT void WIZ_set_next_sensitivity_off();

// ---- The buttons. The first three do nothing while no wizard is up. ----
QDUTILSINT_EXPORT void WIZ_change_back_sensitivity(DLG_cb_data_s* dialog, bool sensitive);
QDUTILSINT_EXPORT void WIZ_change_next_sensitivity(DLG_cb_data_s* dialog, bool sensitive);
QDUTILSINT_EXPORT void WIZ_change_finish_sensitivity(DLG_cb_data_s* dialog, bool sensitive);
QDUTILSINT_EXPORT void WIZ_step_enable_finish_button(WIZ_dialog_s* wizard);
QDUTILSINT_EXPORT void WIZ_step_disable_finish_button(WIZ_dialog_s* wizard);
QDUTILSINT_EXPORT bool WIZ_step_is_finish_button_enabled(WIZ_dialog_s* wizard);

QDUTILSINT_EXPORT int WIZ_get_item_offset();
QDUTILSINT_EXPORT void WIZ_set_item_offset(int offset);
QDUTILSINT_EXPORT void WIZ_change_window_size(int width, int height);  // a width that the user chose stays

// ---- For a caller that builds and runs the dialog itself, with the navigator tree ----
QDUTILSINT_EXPORT void WIZ_set_def(WIZ_dialog_s* wizard);
QDUTILSINT_EXPORT void WIZ_ask_def(WIZ_dialog_s** wizard);
// They write the items before and after the caller's into its array, as far as they fit, and advance the index.
QDUTILSINT_EXPORT void WIZ_setup_prelude(int item_count, MT_item_s* items, int* index);
QDUTILSINT_EXPORT void WIZ_setup_conclude(bool alternate, int item_count, MT_item_s* items, int* index);
QDUTILSINT_EXPORT void WIZ_post_construct_cb(DLG_cb_data_s* dialog, WIZ_dialog_s* wizard, QDUI_value_cb_s* record);
QDUTILSINT_EXPORT void WIZ_destructor_cb(DLG_cb_data_s* dialog, WIZ_dialog_s* wizard, QDUI_value_cb_s* record);

// ---- Help ----
QDUTILSINT_EXPORT void WIZ_display_help(const char* text);  // a help context, an address or a path
QDUTILSINT_EXPORT void WIZ_set_help(bool on);

// ---- The button that starts the simulation wizard, which another library brings ----
QDUTILSINT_EXPORT void UI_WIZARD_register_buttons();
QDUTILSINT_EXPORT void UI_WIZARD_register_function(void (*function)(void*), void* data);
QDUTILSINT_EXPORT void UI_WIZARD_set_button_states(bool available);
QDUTILSINT_EXPORT void UI_WIZARD_set_wizard_stack(int value);  // 0 again when a wizard is torn down
QDUTILSINT_EXPORT int UI_WIZARD_ask_wizard_stack();
