/*
 * Puts a view into a graphics window in a layout made for it, and takes layouts out of windows
 * again, with or without deleting them. Showing gives the window its layout, fits the views with
 * that window as the current one, and then hands the work back to the focus window. Taking out
 * runs in the context of the layout's part, and when the layout is the current one, another window
 * of that part takes over first if there is one.
 */
#include "qdutilsint/windows/mgw_display.h"

#include <cmath>

#include "corebase/error.h"
#include "qdutilsint/windows/mgw.h"
#include "viewkit/display_state.h"
#include "viewkit/layout.h"
#include "viewkit/qd_reason.h"
#include "viewkit/view.h"

using namespace QDS;
using Part::ContextRestricted::IsProcessingDisplayedParts;

static constexpr const char* source = "mgw_display";

// ---- Working in a window ----
namespace {
// Window 5 with layout 8 makes both current until the destructor puts the old ones back. A window
// without a layout changes just the device, and the window that is already current changes
// nothing.
class CurrentWindow {  // for as long as this lives
public:
    explicit CurrentWindow(int window) : m_switched(window != m_device) {
        if (!m_switched) return;
        DSS_DVC_set_current_device(window);
        const tag_t layout = DSS_DVC_ask_layout_for_device(window);
        m_layout_switched = layout && layout != m_layout;
        if (m_layout_switched) DISPLAY_set_current_layout(layout);
    }
    CurrentWindow(const CurrentWindow&) = delete;
    ~CurrentWindow() {
        if (m_switched) DSS_DVC_set_current_device(m_device);
        if (m_layout_switched && m_layout) DISPLAY_set_current_layout(m_layout);
    }

private:
    // Declared first because members are set up in this order: m_switched compares with m_device,
    // and the old values must be read before the constructor body switches.
    const int m_device = DSS_DVC_ask_current_device();
    const tag_t m_layout = DISPLAY_ask_current_layout();
    const bool m_switched;
    bool m_layout_switched = false;
};
}  // namespace

// Returns what the operation returns, or 0 when there is no window or operation. If the operation
// throws, the old device and layout are back before the handler runs.
int MGW_do_operation_in_window(int window, int (*operation)(int, void*), void* data) try {
    if (window == DSS_DVC_UNKNOWN_DEVICE || !operation) return 0;
    const CurrentWindow current(window);
    return operation(window, data);
} catch (const std::exception&) { ERROR_rethrow_severe(source); }

static void in_context_of(tag_t part, const char* name, const std::function<void()>& body) {
    if (part == CONTEXT_ask_root_part()) return body();
    Part::ContextRestricted::ProcessDisplayedPart(part, name, body);
}

// ---- Showing a view ----
static int open_layout(int window, void*) {
    constexpr double nearly = 0.001;
    // A share within 0.001 of 1 counts as exactly 1: 0.9995 becomes 1, while 0.95 is used as it
    // is.
    const double share = base_Display_GetFitPercent();
    for (const tag_t view : DSS_LYT_ask_list_of_views(DSS_DVC_ask_layout_for_device(window)))
        DSS_fit_view_percent(view, std::abs(share - 1) <= nearly ? 1 : share);
    return 1;
}

static tag_t make_layout(tag_t view, tag_t source_layout) {
    // A view that already has an active layout is copied, which leaves that layout whole. The new
    // layout takes over its name if it held a single view, and is called L1 if it held several.
    const bool keeps_name = DSS_LYT_ask_list_of_views(source_layout).size() == 1;
    return LAYOUT_create_layout({source_layout ? VIEW_copy_view(view, false) : view},
                                keeps_name ? OM_ask_user_name(source_layout) : "L1", false);
}

// A new window is the current device, though the user still works where the focus is.
static void return_to_focus_window(int window) {
    if (window != DSS_DVC_ask_current_device() || window == DSS_DVC_GetActiveWindow()) return;
    const int focus = DSS_DVC_GetFocusWindow();
    // With the focus window still marked active, MGW_on_activate_view would compare its layout
    // with itself and not change the work layout.
    if (focus == DSS_DVC_GetActiveWindow()) DSS_DVC_SetActiveWindow(window);
    MGW_on_activate_view(focus);
}

bool MGW_display_view_in_window(tag_t given_view, int window) {
    if (!DSS_DVC_is_window(window) || DSS_DVC_ask_layout_for_device(window)) return false;
    const tag_t view = given_view ? given_view : DSS_VIEW_ask_work_view(), part = PART_ask_part_of_object(view);
    if (!VIEW_is_modeling_type(view) || !Display::PartApi::IsPartDisplayed(part) ||
        !Display::StateApi::IsDisplayReady(part))
        return false;
    // The layout must be set first, as CurrentWindow and open_layout both ask the window for it.
    DSS_DVC_set_layout_for_device(window, make_layout(view, DISPLAY_ask_active_layout_of_view(view)));
    MGW_do_operation_in_window(window, open_layout, nullptr);
    return_to_focus_window(window);
    return true;
}

// ---- Taking a layout out ----
static void leave_current_layout(tag_t layout, int window) {
    std::vector<int> others = DSS_DVC_GetWindowsForPart(PART_ask_part_of_object(layout));
    std::erase_if(others, [window](int other) { return other == window || !DSS_DVC_ask_layout_for_device(other); });
    if (others.empty() && window == DSS_DVC_main_window) return;  // the only one, which stays current
    if (others.empty())
        ERROR_internal(source, __LINE__, "Cannot undisplay current layout %u from device %d.\n", layout, window);
    const int heir = *std::ranges::max_element(others, {}, DSS_DVC_ask_device_time_stamp);
    // MGW_on_activate_view would raise an error here for a window other than the active one, so
    // the work layout is changed directly.
    if (IsProcessingDisplayedParts()) return DSS_VIEW_change_work_layout(DSS_DVC_ask_layout_for_device(heir));
    if (heir == DSS_DVC_GetActiveWindow()) DSS_DVC_SetActiveWindow(window);  // so that it is a change
    MGW_on_activate_view(heir);
}

static void undisplay(int window) {
    const tag_t layout = DSS_DVC_ask_layout_for_device(window);
    if (!layout) return;
    // Done while the window still has its layout; the views are told before it is taken away too.
    if (layout == DISPLAY_ask_current_layout()) leave_current_layout(layout, window);
    for (const tag_t view : DSS_LYT_ask_list_of_views(layout)) QD_REASON_tell(QD_REASON_view_undisplayed, view);
    DSS_DVC_set_layout_for_device(window, NULL_TAG);
}

tag_t MGW_undisplay_layout_in_window(int window) {
    const tag_t layout = DSS_DVC_ask_layout_for_device(window);
    if (layout)
        in_context_of(PART_ask_part_of_object(layout), "MGW_undisplay_layout_in_window", [=] { undisplay(window); });
    return layout;
}

static void delete_if_transient(tag_t layout) {
    // Listed before the layout can be deleted. A view goes when it is not persistent and no layout
    // contains it, so the views of a persistent layout stay.
    const std::vector<tag_t> views = DSS_LYT_ask_list_of_views(layout);
    if (!LAYOUT_is_persistent(layout)) OM_delete_object(TAG_ask_pointer_of_tag(layout));
    for (const tag_t tag : views)
        if (auto* view = TAG_ask<VIEW_view>(tag); !view->persistent && LAYOUT_ask_layouts_containing_view(tag).empty())
            OM_delete_object(view);
}

void MGW_delete_views_in_window(int window) {
    const tag_t layout = DSS_DVC_ask_layout_for_device(window), part = PART_ask_part_of_object(layout);
    if (!layout) return;
    in_context_of(part, "MGW_delete_views_in_window", [=] {
        undisplay(window);
        if (!TAG_ask<PART_part>(part)->is_being_deleted()) delete_if_transient(layout);
    });
}

static void undisplay_all_layouts(tag_t part) {
    std::vector<int> windows = DSS_DVC_GetWindowsForPart(part);
    for (std::size_t n = std::erase_if(windows, DSS_DVC_is_window_in_dialog); n > 0; --n)
        ERROR_assertion_failed(source, __LINE__, "Always condition false: %s",
                               "!DSS_DVC_is_window_in_dialog(devices[deviceIndex])");
    const auto is_current = [](int window) {
        return DSS_DVC_ask_layout_for_device(window) == DISPLAY_ask_current_layout();
    };
    for (const int window : windows) {
        // The window with the current layout waits until the end; taken earlier, it could make a
        // window take over that is about to be emptied as well. A sole window is left to that last
        // step too, and is handled there if its layout is current.
        if (windows.size() == 1 || is_current(window)) continue;
        if (LAYOUT_is_persistent(DSS_DVC_ask_layout_for_device(window)))
            MGW_undisplay_layout_in_window(window);
        else
            MGW_delete_views_in_window(window);
    }
    if (const auto last = std::ranges::find_if(windows, is_current); last != windows.end())
        MGW_undisplay_layout_in_window(*last);
}

void MGW_undisplay_all_layouts_for_part(tag_t part) {
    if (Display::PartApi::IsPartDisplayed(part))
        in_context_of(part, "MGW_undisplay_all_layouts_for_part", [part] { undisplay_all_layouts(part); });
}
