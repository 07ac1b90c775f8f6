// The dialog, and the runs that last while it has the focus.
#include "qdutilsint/wcs/ui_wcsdyn.h"

#include <cstdarg>
#include <utility>

#include "corebase/error_texts.h"
#include "corebase/l10n.h"
#include "corebase/rdebug.h"
#include "corebase/rdebug_trace.h"
#include "modelstore/context.h"
#include "modelstore/part.h"
#include "qdutilsint/help/help.h"
#include "src/wcs/wcsdyn.h"
#include "viewkit/dss_temp.h"
#include "viewkit/wcs_display.h"
#include "widgetry/gestures/git.h"
#include "widgetry/menus/mb.h"

namespace QDS::WcsDyn {

Data& dynui = *new Data;

void trace(const char* flag, const char* format, ...) {
    if (!RDEBUG_ask_flag(flag, 0)) return;
    std::va_list arguments;
    va_start(arguments, format);
    RDEBUG_vtrace(format, arguments);
    va_end(arguments);
}

// ---- A run ----
namespace {
class UiWcsDynContextEventListener final : public Part::Context::IContextEventListener {
    void OnActiveContextEvent(const Part::Context::ActiveContextEvent*) override { end_run(); }
    const char* GetContextEventListenerName() override { return "UiWcsDynContextEventListener"; }
};
}  // namespace
static UiWcsDynContextEventListener context_listener;

static void begin_run(DLG_cb_data_s* dialog) {
    constexpr int listener_level = 1;
    if (dynui.dialog || !CONTEXT_ask_root_part()) return;
    trace(dialog_flag, "begin_run\n");
    dynui.dialog = dialog;
    dynui.current = MANIP_HANDLE_ORIGIN;
    const double unit = PART_ask_scale(CONTEXT_ask_root_part(), NULL_TAG);
    dynui.snap_distance *= std::exchange(dynui.unit, unit) / unit;
    init_selection();
    dynui.was_displayed = WCS_ask_wcs_display();
    base_WCS_Display(true);
    AddContextEventListener(&context_listener, listener_level);
    create_handles();
    create_fields();
    mtPromptArea(nat110("Drag a handle; use Alt key to turn off Snap Increment and/or object snapping"));
    select_current(true);
    begin_undo();
}

void end_run() {
    if (dynui.in_constructor || !dynui.dialog) return;
    trace(dialog_flag, "end_run\n");
    dynui.dialog = nullptr;
    if (!dynui.was_displayed) base_WCS_Display(false);
    deactivate_vector_selection();
    delete_handles();
    delete_fields();
    dynui.sel.mask = 0;  // the dialog may stay, and the rest of a drag be on its way
    dynui.sel.snap_toolbar_shown = false;
    MB_main_set_toggle_state(UI_WCSDYN_button, false);
    RemoveContextEventListener(&context_listener);
    end_undo();
    smUIexitState(MB_ask_main_menubar(), UI_WCSDYN_state);
}

// ---- The dialog ----
static void focus_cb(DLG_cb_data_s* dialog, QDUI_value_cb_s* event) {
    if (event->reason == MT_FOCUS_GAINED) begin_run(dialog);
    if (event->reason == MT_FOCUS_LOST) end_run();
}

static int run_dialog() {
    const MT_items items{make_vector_menu(),
                         {MT_FOCUS_CB, focus_cb},
                         {MT_SELECTION, "", &dynui.sel},
                         {MT_PANIC_CB, [](auto*, auto*) { end_run(); }}};
    for (int response = 0; response != MT_OK && response != MT_CANCEL;)
        response = mtDialogExtended(nat110("Drag a handle or select a handle for direct entry"), nat110("WCS Dynamics"),
                                    items);
    return 0;
}

static void report(int error) {
    if (!ERROR_has_text(error)) ERROR_lprintf("%s, line %d: No error text for code %d\n", source, __LINE__, error);
    mtErrorDialog(nat110("WCS Dynamics"), {ERROR_has_text(error) ? ERROR_decode(error) : nat110("Unknown error code")});
}

}  // namespace QDS::WcsDyn

using namespace QDS::WcsDyn;

void UI_WCSDYN_init_module() {
    for (const char* flag : {dialog_flag, selection_flag, display_flag, drag_flag})
        RDEBUG_register_token(flag, "WCS Dynamics");
}

void UI_WCSDYN_create_dialog() {
    const HELP_context help("gwy_wcsdynamics");
    GIT_init_context(&dynui.sel, &dynui);
    const int error = ERROR_catch(source, run_dialog);
    end_run();
    DSS_TEMP_erase();
    UI_DIRR_free(std::exchange(dynui.vector_frame, nullptr));
    if (error) report(error);
}
