#include "widgetry/layui.h"

#include "viewkit/dss_view.h"

static auto& focus_handler = *new std::function<void(int, bool)>;

void LAYUI_set_focus_handler(std::function<void(int, bool)> handler) { focus_handler = std::move(handler); }

static void tell_of_focus(int window, bool gained) {
    if (focus_handler) return focus_handler(window, gained);
    if (!gained) return;
    DSS_DVC_SetFocusWindow(window);
    DSS_DVC_set_current_device(window);
    DSS_DVC_SetActiveWindow(window);
    DSS_VIEW_change_work_layout(DSS_DVC_ask_layout_for_device(window));
}

int LAYUI_create_gfx_window(const DSS_DVC_window_s& window) { return DSS_DVC_open_window(window); }

void LAYUI_close_gfx_window(int window) {
    const bool had_focus = window == DSS_DVC_GetFocusWindow();
    DSS_DVC_close_window(window);
    if (had_focus) tell_of_focus(DSS_DVC_main_window, true);
}

bool LAYUI_activate_graphics_window(int window) {
    if (!DSS_DVC_is_window(window)) return false;
    if (const int before = DSS_DVC_GetFocusWindow(); before != window) tell_of_focus(before, false);
    tell_of_focus(window, true);
    return true;
}
