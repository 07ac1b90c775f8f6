// What becomes current when a window gets the focus.
#include "corebase/error.h"
#include "corebase/rdebug.h"
#include "modelstore/context.h"
#include "qdutilsint/windows/mgw.h"
#include "src/windows/internal.h"
#include "viewkit/display_state.h"
#include "viewkit/dss_view.h"
#include "viewkit/layout.h"

using namespace QDS;

// Raised by MGW_on_activate_view when displayed parts are being processed and the call would move
// to another window.
static constexpr int not_while_processing = 925403;

void MGW_activate_window(int device_index) {
    MGW__check_window(device_index, "device_index");
    if (!DSS_DVC_is_window_in_dialog(device_index)) LAYUI_activate_graphics_window(device_index);
}

void* MGW_ask_window(int device_index) {
    MGW__check_window(device_index, "device_index");
    return LAYUI_ask_window(device_index);
}

void MGW_tile(int mode) { LAYUI_tile_graphics_windows(mode); }

static void log_state(int window) {
    ERROR_lprintf("MGW_on_activate_view(%d)\n", window);
    DSS_DVC_PrintDeviceValues(window, "MGW");
    DSS_DVC_PrintCurrentValues("MGW");
}

// The layout of the old window is the one to compare with, and the current layout stands in when
// that window has none. If the old window shows layout 7 and the current layout is 9, a new window
// with 7 changes nothing and is just logged, while one with 8 makes 8 the work layout.
static void follow_with_layout(int window, int old_window) {
    const tag_t layout = DSS_DVC_ask_layout_for_device(window), current = DISPLAY_ask_current_layout();
    const tag_t old_layout = DSS_DVC_ask_layout_for_device(old_window);
    if (layout != (old_layout ? old_layout : current)) {
        DSS_VIEW_change_work_layout(layout);
        set_menu_bar_state(smUI_one_view, DSS_LYT_ask_list_of_views(layout).size() == 1);
    } else if (layout && layout != current) {
        log_state(window);
        ERROR_lprintf("Layout of the active window is not the current layout\n");
    }
}

static const RDEBUG_token traces{"MGW", "Windows"}, tracebacks{"MGW_tracebacks", "Windows"};

void MGW_on_activate_view(int window) {
    MGW__check_window(window, "new_active_window");
    if (traces.is_on()) {
        log_state(window);
        if (tracebacks.is_on()) ERROR_lprintf("Note: MGW_on_activate_view(%d)\n", window);
    }
    if (!DSS_DVC_is_window(window)) return;

    // Read before DSS_DVC_SetActiveWindow below; after it the old window would be the new one, and
    // follow_with_layout would compare a layout with itself.
    const int old_window = DSS_DVC_GetActiveWindow();
    const bool frozen = MGW_ask_top_zorder() != DSS_DVC_UNKNOWN_DEVICE || MT_is_in_peek_and_pump();
    // The same window or a frozen state ends the call quietly here, before the focus is noted.
    if (Part::ContextRestricted::IsProcessingDisplayedParts()) {
        if (window == old_window || frozen) return;
        ERROR_raise(not_while_processing, "mgw", __LINE__,
                    "MGW_on_activate_view is not supported for ProcessDisplayedParts\n");
    }
    // The focus is noted even while frozen, but device, active window and layout then stay as they
    // were.
    DSS_DVC_SetFocusWindow(window);
    if (frozen) return;

    const tag_t part = DSS_DVC_ask_part_for_device(window);
    // A window without a part, or with one other than the active root part, becomes the current
    // device but not the active window.
    if (!part || part != Part::Context::GetActiveRootPartTag()) return DSS_DVC_set_current_device(window);
    if (!Display::StateApi::IsDisplayReady(part)) return;
    // The device can have moved away while the active window stayed, so either difference is
    // enough.
    if (window != old_window || window != DSS_DVC_ask_current_device()) {
        DSS_DVC_set_current_device(window);
        DSS_DVC_SetActiveWindow(window);
    }
    const tag_t old_part = DSS_DVC_ask_part_for_device(old_window);
    if (!old_part || old_part == part) follow_with_layout(window, old_window);
}

void MGW_process_focus_change(int window, bool gained) {
    if (window == DSS_DVC_UNKNOWN_DEVICE || window == DSS_DVC_get_unused_window()) return;
    MACRO_record_focus_change(window, gained);
    if (gained) {
        DSS_DVC_SetFocusWindow(window);
        if (UI_WINDOW_SWITCH_can_activate_window(window)) MGW_on_activate_view(window);
    }
    MGW__raise(gained ? MGW_FOCUS_IN : MGW_FOCUS_OUT, window);
}
