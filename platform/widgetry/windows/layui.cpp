/*
 * Manages graphics windows and the frames around them, with the windows themselves held by the
 * device layer and the frames in a table here. Opening a window writes its frame anew, and closing
 * one leaves the frame in place. Activation first announces a change of part, then the loss and
 * the gain of focus, and last runs the frame's own on_focus. Whether a window exists is asked of
 * the device layer, not of the table.
 */
#include "widgetry/windows/layui.h"

#include <map>

#include "modelstore/part.h"
#include "viewkit/dss_view.h"
#include "viewkit/view_events.h"
#include "widgetry/windows/window_title.h"

using namespace QDS::UITools;

// ---- Frames ----
// They outlast their windows, which undo may open again.
static auto& frames = *new std::map<int, LAYUI_window_s>{{DSS_DVC_main_window, {.closable = false}}};

// A window opened elsewhere gets a default frame on the first question. The pointer stays good as
// further frames are added.
LAYUI_window_s* LAYUI_ask_window(int window) { return DSS_DVC_is_window(window) ? &frames[window] : nullptr; }
bool LAYUI_ask_float(int window) { return DSS_DVC_is_window(window) && frames[window].floats; }
bool LAYUI_ask_close_button_sensitivity(int window) { return DSS_DVC_is_window(window) && frames[window].closable; }
bool UI_WINDOW_SWITCH_can_activate_window(int window) {
    const LAYUI_window_s* frame = LAYUI_ask_window(window);
    // The active window passes even while activation is barred, but one that isn't switchable
    // never does.
    return frame && frame->switchable && (frame->may_activate || window == DSS_DVC_GetActiveWindow());
}
void GIT_create_client_on_device(int window) { frames[window].takes_gestures = true; }

std::string LAYUI_ask_title(int window) {
    struct Titled final : Window::IWindow {
        tag_t part = NULL_TAG;
        std::uint32_t GetKind() const override { return part; }
    };
    const tag_t part = DSS_DVC_ask_part_for_device(window);
    if (!part || DSS_DVC_is_window_in_dialog(window)) return DSS_DVC_ask_window(window).title;
    // Owns the objects that the manager points to. A map keeps them in place while others are
    // added, which a vector would not.
    std::map<int, Titled> titled;
    Window::WindowManager manager;
    for (const int one : DSS_DVC_GetWindows()) {
        titled[one].part = DSS_DVC_ask_part_for_device(one);
        if (!DSS_DVC_is_window_in_dialog(one)) manager.windows.push_back(&titled[one]);
    }
    return Window::BuildTitle(part, {&titled[window], &manager}).to_locale();
}

static std::vector<int> ask_docked_windows() {
    std::vector<int> windows = DSS_DVC_GetWindows();
    std::erase_if(windows, [](int window) { return LAYUI_ask_float(window) || DSS_DVC_is_window_in_dialog(window); });
    return windows;
}
void LAYUI_tile_graphics_windows(int mode) {
    const DSS_DVC_window_s room;
    const std::vector<int> windows = ask_docked_windows();
    const int count = static_cast<int>(windows.size());
    // Three windows side by side make 1 row and 3 columns, so each gets a third of the width and
    // the full height. Without windows the count is 0, but the loop doesn't run and nothing is
    // divided.
    const int rows = mode == LAYUI_stacked ? count : 1, columns = mode == LAYUI_stacked ? 1 : count;
    for (const int window : windows) DSS_DVC_resize_window(window, room.width / columns, room.height / rows);
}

// ---- Opening, closing and the focus ----
static auto& focus_handler = *new std::function<void(int, bool)>;

void LAYUI_set_focus_handler(std::function<void(int, bool)> handler) { focus_handler = std::move(handler); }

static void tell_of_focus(int window, bool gained) {
    // A handler replaces all that follows, so it must make the window current itself. Without one,
    // a loss needs no action, since the gain that comes next moves everything.
    if (focus_handler) return focus_handler(window, gained);
    if (!gained) return;
    DSS_DVC_SetFocusWindow(window);
    DSS_DVC_set_current_device(window);
    DSS_DVC_SetActiveWindow(window);
    DSS_VIEW_change_work_layout(DSS_DVC_ask_layout_for_device(window));
}

int LAYUI_create_gfx_window(const DSS_DVC_window_s& as) {
    const int window = DSS_DVC_open_window(as);
    frames[window] = {.switchable = !as.in_dialog, .takes_gestures = !as.in_dialog};
    return window;
}
int LAYUI_create_gfx_window(const MGW_info_t* info) {
    const auto [x, y, width, height] = info->rectangle;
    // Checked before anything is opened, so a refusal leaves no window behind. No part at all is
    // allowed.
    if (width <= 0 || height <= 0 || (info->part && !TAG_ask<PART_part>(info->part))) return DSS_DVC_UNKNOWN_DEVICE;
    const int window = LAYUI_create_gfx_window({info->part, info->title ? info->title : "", width, height});
    frames[window].bitmap = info->bitmap ? info->bitmap : "";
    frames[window].floats = info->style == LAYUI_floating_style;
    return window;
}

void LAYUI_close_gfx_window(int window) {
    // Both facts are asked before closing, since the window is gone from the lists afterwards.
    const bool had_focus = window == DSS_DVC_GetFocusWindow();
    const bool was_docked = std::ranges::count(ask_docked_windows(), window);
    DSS_DVC_close_window(window);
    // Only a single remaining docked window is resized, to the whole room. With two or more left,
    // the sizes stay as they are.
    if (was_docked && ask_docked_windows().size() == 1) LAYUI_tile_graphics_windows(LAYUI_side_by_side);
    if (had_focus) tell_of_focus(DSS_DVC_main_window, true);
}

static void tell_of_switch(int to) {
    // Names the window being left, so this must run before the current device changes. Moving
    // between windows of the same part, or into a dialog, is not announced.
    DSS_DVC_switch_s event{DSS_DVC_leaving_window, DSS_DVC_ask_current_device(), true};
    if (!DSS_DVC_is_window_in_dialog(to) &&
        DSS_DVC_ask_part_for_device(to) != DSS_DVC_ask_part_for_device(event.window))
        CALLBACK_call_list(DSS_DVC_switch_reason(), &event);
}

bool LAYUI_activate_graphics_window(int window) {
    if (!DSS_DVC_is_window(window)) return false;
    tell_of_switch(window);
    // A window that already has the focus is told of the gain again, but of no loss.
    if (const int before = DSS_DVC_GetFocusWindow(); before != window) tell_of_focus(before, false);
    tell_of_focus(window, true);
    // The frame is looked up only now, because a focus handler may have closed the window; the
    // answer is then null.
    if (const LAYUI_window_s* frame = LAYUI_ask_window(window); frame && frame->on_focus) frame->on_focus();
    return true;
}

LAYUI_front_end_s& LAYUI_front_end() {
    static LAYUI_front_end_s front_end;
    return front_end;
}
