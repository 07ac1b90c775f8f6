// Opening, closing and tiling graphics windows.
#include "application/command.h"
#include "application/start.h"
#include "modelstore/context.h"
#include "qdutilsint/services/library_interfaces.h"
#include "qdutilsint/windows/mgw.h"
#include "qdutilsint/windows/mgw_display.h"
#include "undoledger/showing.h"
#include "userwords/user.h"
#include "viewkit/layout.h"
#include "viewkit/view.h"

using namespace QDS::Part::Context;

namespace {
// A part that becomes the displayed one appears in the main window, and the user goes on there.
struct FollowDisplayedPart final : IContextEventListener {
    // Waits for the notification that follows the change, when the main window can be asked for
    // the layout of the new root part. Other events of the context are ignored.
    void OnActiveContextEvent(const ActiveContextEvent* event) override {
        if (!event->IsRootPartChangeEvent() || !event->IsPostNotificationEvent()) return;
        // The layout becomes current before the last line asks for the views. Since this ends in
        // the main window, code that wants another window after a change of part must activate
        // that one afterwards.
        DISPLAY_set_current_layout(DSS_DVC_ask_layout_for_device(DSS_DVC_main_window));
        DSS_DVC_SetActiveWindow(DSS_DVC_main_window);
        MGW_activate_window(DSS_DVC_main_window);
        DSS_VIEW_keep_fitted(DSS_LYT_ask_views(), false);
    }
    const char* GetContextEventListenerName() override { return "FollowDisplayedPart"; }
} follower;
}  // namespace

// The listener is added last, so that no event reaches it before the windows and their layout are
// set up.
static void start() {
    MGW_init_module();
    MGW_init_layout();
    QDS::Gateway::RegisterMGWImpl();
    AddContextEventListener(&follower, 0);
}
static const SessionStep step{
    {.name = "windows", .start = start, .stop = [] { RemoveContextEventListener(&follower); }}};

// A preview, whose window belongs to a dialog, shows only some objects.
static tag_t ask_view_to_copy() {
    // Usually the work view. When the active window belongs to a dialog, the work view of the main
    // window's layout stands in for it.
    if (!DSS_DVC_is_window_in_dialog(DSS_DVC_GetActiveWindow())) return DSS_VIEW_ask_work_view();
    return LAYOUT_ask_current_work_view(DSS_DVC_ask_layout_for_device(DSS_DVC_main_window));
}

// The missing view is tested first, since the second test asks for the type of a view that must
// exist. An empty text lets the command run.
static std::string needs_model_view() {
    if (!ask_view_to_copy()) return "No part is displayed.";
    return VIEW_is_modeling_type(ask_view_to_copy()) ? "" : "A drawing has one window only; \"view model\" leaves it.";
}

// Given to the windows that new_window makes, and called with the data of the one that closes, so
// that the views made for that window go with it.
static void delete_views(int, void* close_data, void*) {
    MGW_delete_views_in_window(static_cast<MGW_close_callback_t*>(close_data)->device_index);
}

// The view to copy is asked for before the new window is activated, as the answer depends on which
// window is active. When the part can't be shown, the refusal leaves the function before keep(),
// so the half-made window doesn't count as a kept change.
static void new_window() {
    UNDO_showing change("New Window");
    const int window = MGW_create_standard(CONTEXT_ask_root_part(), false, false, delete_views, nullptr);
    if (!MGW_display_view_in_window(ask_view_to_copy(), window)) throw UI_refused("The part is not ready to be shown.");
    MGW_activate_window(window);
    change.keep();
    UI_print("Window " + std::to_string(window) + " is open; \"window 1\" goes back to the main one.");
}

// The dialog is asked about first, because its window has a reason of its own to stay. For other
// windows, the state of the close button decides, so the command and the button agree.
static std::string needs_extra_window() {
    const int window = DSS_DVC_GetActiveWindow();
    if (DSS_DVC_is_window_in_dialog(window)) return "This window goes with its dialog.";
    return LAYUI_ask_close_button_sensitivity(window) ? ""
                                                      : "This window stays open; \"window NUMBER\" goes to another.";
}

static std::string needs_windows() {
    return DSS_DVC_GetWindows().size() > 1 ? "" : "There is a single window; \"New Window\" opens another.";
}

static void close_window() {
    UNDO_showing change("Close Window");
    // Read before closing and kept, because afterwards another window may be active, while the
    // test and the message below still mean this one.
    const int window = DSS_DVC_GetActiveWindow();
    MGW_close(window, MGW_closed_by_user, false);
    // Whether the close went through is seen from the window itself: if it still exists, the
    // command is refused and the change is not kept.
    if (DSS_DVC_is_window(window)) throw UI_refused("The window is still needed.");
    change.keep();
    UI_print("Window " + std::to_string(window) + " is closed.");
}

static const Command commands[] = {
    Command{{.name = "New Window",
             .menu = "View",
             .help = "Opens another window on the displayed part, with a view of its own.",
             .obstacle = needs_model_view,
             .run = new_window}},
    Command{{.name = "Close Window",
             .menu = "View",
             .help = "Closes the graphics window that you work in.",
             .obstacle = needs_extra_window,
             .run = close_window}},
    Command{{.name = "Tile Windows",
             .menu = "View",
             .help = "Puts the graphics windows side by side.",
             .obstacle = needs_windows,
             .run = [] { MGW_tile(LAYUI_side_by_side); }}}};
