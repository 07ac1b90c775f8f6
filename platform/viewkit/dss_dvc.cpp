#include "viewkit/dss_dvc.h"

#include <map>
#include <optional>

#include "corebase/error.h"
#include "modelstore/part.h"
#include "viewkit/disp_obj.h"
#include "viewkit/layout.h"
#include "viewkit/qd_reason.h"

namespace {
struct Window {
    DSS_DVC_window_s as;
    tag_t layout = NULL_TAG;
    int time_stamp = 0;
};
}  // namespace

static auto& windows = *new std::map<int, Window>{{DSS_DVC_main_window, {}}};
static int current_device = DSS_DVC_main_window, active_window = DSS_DVC_main_window,
           focus_window = DSS_DVC_main_window;
static tag_t current_layout = NULL_TAG;

static Window* find(int window) {
    const auto found = windows.find(window);
    return found == windows.end() ? nullptr : &found->second;
}

// ---- Windows ----
int DSS_DVC_open_window(const DSS_DVC_window_s& as) {
    static int last = DSS_DVC_main_window;
    windows[++last] = {as};
    DSS_DVC_resize_window(last, as.width, as.height);
    return last;
}
void DSS_DVC_close_window(int window) {
    if (window != DSS_DVC_main_window) windows.erase(window);
}
static int unused_window = 0;
int DSS_DVC_get_unused_window() { return unused_window; }
void DSS_DVC_release_unused_window(int window) {
    if (window != DSS_DVC_main_window && windows.erase(window)) unused_window = window;
}
void DSS_DVC_resize_window(int number, int width, int height) {
    Window* window = find(number);
    if (!window) return;
    window->as.width = std::max(width, 1);
    window->as.height = std::max(height, 1);
    DISP_OBJ_update_all_objects();  // some draw themselves as the window has room
}

std::vector<int> DSS_DVC_GetWindows() {
    std::vector<int> numbers;
    for (const auto& [number, window] : windows) numbers.push_back(number);
    return numbers;
}
std::vector<int> DSS_DVC_GetWindowsForPart(tag_t part) {
    std::vector<int> numbers = DSS_DVC_GetWindows();
    std::erase_if(numbers, [part](int window) { return !part || DSS_DVC_ask_part_for_device(window) != part; });
    return numbers;
}
bool DSS_DVC_is_window(int window) { return find(window); }
DSS_DVC_window_s DSS_DVC_ask_window(int window) { return find(window) ? find(window)->as : DSS_DVC_window_s(); }

tag_t DSS_DVC_ask_part_for_device(int window) {
    const tag_t layout = DSS_DVC_ask_layout_for_device(window);
    return PART_ask_part_of_object(layout ? layout : DSS_DVC_ask_window(window).part);
}

void DSS_DVC_PrintDeviceValues(int window, const char* label) {
    ERROR_lprintf("%s: window %d has part %u, layout %u\n", label, window, DSS_DVC_ask_part_for_device(window),
                  DSS_DVC_ask_layout_for_device(window));
}
void DSS_DVC_PrintCurrentValues(const char* label) {
    ERROR_lprintf("%s: current device %d, active window %d, focus window %d, current layout %u\n", label,
                  DSS_DVC_ask_current_device(), DSS_DVC_GetActiveWindow(), DSS_DVC_GetFocusWindow(),
                  DISPLAY_ask_current_layout());
}

// ---- Their layouts ----
tag_t DSS_DVC_ask_layout_for_device(int number) {
    if (number == DSS_DVC_main_window) return LAYOUT_ask_main_layout(CONTEXT_ask_root_part());
    const Window* window = find(number);
    return window && TAG_ask_pointer_of_tag(window->layout) ? window->layout : NULL_TAG;
}

static void put_layout(int number, tag_t layout) {
    QDS::OM::add_step({[number, before = std::exchange(find(number)->layout, layout)]() mutable {
        if (Window* window = find(number)) std::swap(window->layout, before);
    }});
}
void DSS_DVC_set_layout_for_device(int window, tag_t layout) {
    const int other = DISPLAY_ask_device_for_layout(layout);
    if (!find(window) || other == window || other == DSS_DVC_main_window) return;
    if (find(other)) put_layout(other, NULL_TAG);
    if (window == DSS_DVC_main_window)
        LAYOUT_set_main_layout(layout);
    else
        put_layout(window, layout);
    DISP_OBJ_update_all_objects();
}

int DISPLAY_ask_device_for_layout(tag_t layout) {
    for (const auto& [number, window] : windows)
        if (layout && DSS_DVC_ask_layout_for_device(number) == layout) return number;
    return DSS_DVC_UNKNOWN_DEVICE;
}
tag_t DISPLAY_ask_active_layout_of_view(tag_t view) {
    tag_t active = NULL_TAG;
    for (const tag_t layout : LAYOUT_ask_layouts_containing_view(view))
        if (layout == DISPLAY_ask_current_layout() || (!active && find(DISPLAY_ask_device_for_layout(layout))))
            active = layout;
    return active;
}
int DSS_VIEW_ask_window_for_view(tag_t view) {
    return DISPLAY_ask_device_for_layout(DISPLAY_ask_active_layout_of_view(view));
}

// ---- What is current ----
static int or_main(int window) { return find(window) ? window : DSS_DVC_main_window; }

int DSS_DVC_ask_current_device() { return or_main(current_device); }
void DSS_DVC_set_current_device(int window) {
    static int time = 0;
    current_device = window;
    if (find(window)) find(window)->time_stamp = ++time;
}
int DSS_DVC_GetActiveWindow() { return or_main(active_window); }
void DSS_DVC_SetActiveWindow(int window) { active_window = window; }
int DSS_DVC_GetFocusWindow() { return or_main(focus_window); }
void DSS_DVC_SetFocusWindow(int window) { focus_window = window; }
int DSS_DVC_ask_device_time_stamp(int window) { return find(window) ? find(window)->time_stamp : 0; }

tag_t DISPLAY_ask_current_layout() {
    const bool holds = PART_ask_part_of_object(current_layout) == CONTEXT_ask_root_part() &&
                       find(DISPLAY_ask_device_for_layout(current_layout));
    return holds ? current_layout : DSS_DVC_ask_layout_for_device(DSS_DVC_main_window);
}
void DISPLAY_set_current_layout(tag_t layout) {
    current_layout = layout;
    DISP_OBJ_update_all_objects();
}
void DSS_LYT_change_layout(tag_t layout) {
    if (!layout || PART_ask_part_of_object(layout) != CONTEXT_ask_root_part()) return;
    const int window = DISPLAY_ask_device_for_layout(DISPLAY_ask_current_layout());
    DSS_DVC_set_layout_for_device(window, layout);
    if (DSS_DVC_ask_layout_for_device(window) != layout) return;  // the main window keeps its own
    QDS::OM::add_step({[before = current_layout, shown = DISPLAY_ask_current_layout()](QDS::OM::mark_t since) mutable {
        if (since) return DISPLAY_ask_current_layout() != shown;
        DISPLAY_set_current_layout(std::exchange(before, current_layout));
        return true;
    }});
    DISPLAY_set_current_layout(layout);
    QD_REASON_tell(QD_REASON_views_of_layout, layout);
}

// ---- Undo ----
static void log_window(int number, std::optional<Window> former) {
    QDS::OM::add_step({[number, former]() mutable {
        const auto present = windows.extract(number);
        if (former) windows.emplace(number, *former);
        former = present ? std::optional(present.mapped()) : std::nullopt;
    }});
}
void DSS_UNDO_add_entry(const DSS_UNDO_entry_s* entry) {
    const int number = entry->device;
    if (!find(number) || number == DSS_DVC_main_window) return;
    if (entry->kind == DSS_UNDO_window_created) log_window(number, std::nullopt);
    if (entry->kind != DSS_UNDO_window_closing) return;
    Window window = *find(number);  // its layout may have gone with its part, and come back with that
    if (entry->layout) window.layout = entry->layout;
    log_window(number, window);
}
