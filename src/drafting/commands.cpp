// The drafting application's buttons and toolbars.
#include <utility>

#include "modelstore/context.h"
#include "qdutilsint/drafting/ui_drafting.h"
#include "widgetry/menus/uifw.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/session/evt.h"
#include "widgetry/windows/frame.h"

// ---- Buttons ----
bool UI_DRAFT_has_displayed_part() { return CONTEXT_ask_root_part() != NULL_TAG; }

namespace QDS::DraftingUI {

// The class name travels through the framework's current class, since the command is entered
// without arguments. It must therefore be set before the command starts. A null name is passed on
// as empty text.
void LaunchBlockDialog(int, void* class_name, MB_callback_info_t*) {
    UIFW_set_current_class(class_name ? static_cast<const char*>(class_name) : "");
    PSCM_remove_all_objects(-1);
    QDUI_enter_global_da2(UI_APP_event_loop, UIFW_launch_command, nullptr, nullptr);
}
void LaunchDraftingStandardDialog(int button, void* class_name, MB_callback_info_t* info) {
    LaunchBlockDialog(button, class_name, info);
}
void DefineCustomSymbol(int button, void*, MB_callback_info_t* info) {
    // A writable array because client data is a plain void pointer, and static so that it outlives
    // the call.
    static char class_name[] = "QDS::AnnotUI::UICompMasterSymbol";
    if (UI_DRAFT_has_displayed_part()) LaunchBlockDialog(button, class_name, info);
}

}  // namespace QDS::DraftingUI

// The client data is the address of a function pointer, not the function itself, because a void
// pointer cannot portably hold a function. The pointer it refers to must still exist when the
// button is pressed.
void UI_DRAFT_global_da2_command(int, void* client_data, MB_callback_info_t*) {
    if (client_data) QDUI_enter_global_da2(UI_APP_event_loop, *static_cast<void (**)()>(client_data), nullptr, nullptr);
}

// ---- Toolbars ----
namespace {
// A handle of 0 means that the toolbar is not loaded.
struct Toolbar {
    const char* file;
    int handle = 0;
};
// The tables toolbar is found by its place, so an entry added or removed before it shifts the
// index used below.
Toolbar toolbars[] = {{"qd_drawing_layout.tbr"},
                      {"qd_drafting_dimensions.tbr"},
                      {"qd_drafting_annotation.tbr"},
                      {"qd_drafting_symbol.tbr"},
                      {"orvane_layout2d_component.tbr"},
                      {"qd_drafting_edit.tbr"},
                      {"qd_drafting_drawing_format.tbr"},
                      {"qd_drafting_drawing_compare.tbr"},
                      {"qd_tables_and_parts_lists.tbr"},
                      {"qd_drafting_sketch_curve.tbr"},
                      {"qd_fsm_drafting.tbr"}};
Toolbar& tables = toolbars[8];  // other applications have it too, so it is never unloaded
}  // namespace

void UI_DRAFT_create_tables_toolbar() {
    // Loaded once and hidden at first; later calls only make it available again.
    if (!tables.handle) tables.handle = MT_show_toolbar(tables.file, false);
    MT_set_toolbar_available(tables.handle, true);
}

void display_drafting_toolbar(bool show) {
    for (Toolbar& toolbar : toolbars) {
        if (&toolbar == &tables) {
            // Before UI_DRAFT_create_tables_toolbar has run there is no handle, and the toolbar is
            // passed over.
            if (tables.handle) MT_set_toolbar_vis(tables.handle, show);
        } else if (show && !toolbar.handle) {
            toolbar.handle = MT_show_toolbar(toolbar.file, true);
        } else if (!show && toolbar.handle) {
            // Setting the handle back to 0 lets the next show load the toolbar again, and a second
            // hide finds nothing to do.
            MT_hide_toolbar(std::exchange(toolbar.handle, 0));
        }
    }
}
