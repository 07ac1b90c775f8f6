// Windows go with their part.
#include <set>

#include "modelstore/undisplay.h"
#include "qdutilsint/windows/mgw.h"
#include "src/windows/internal.h"
#include "widgetry/session/evt.h"

using namespace QDS::Part::Context;

namespace {

// Closes the graphics windows that a part leaves behind. They are gathered in m_pending_close
// before the part goes and closed after it has gone, or after the root part change that is
// running.
class MgwContextEventListener final : public IPartDisplayListener {
public:
    ~MgwContextEventListener() override {
        EVT_remove_event_cb(m_update_ui_handle);
        RemoveContextEventListener(this);
    }

private:
    void OnActiveContextEvent(const ActiveContextEvent* event) override {
        // Other context events leave the flag as it was, so it stays set from before a root change
        // until after it.
        if (event->IsRootPartChangeEvent()) m_root_change_in_progress = event->IsPreNotificationEvent();
        if (!m_root_change_in_progress && !m_part_is_going && !m_pending_close.empty()) close_pending(false);
    }
    void OnPartDisplayEvent(const PartUndisplayEvent* event) override {
        m_part_is_going = !event->post;
        if (!event->post)
            for (const int window : DSS_DVC_GetWindowsForPart(event->root_part)) m_pending_close.insert(window);
        else if (!m_root_change_in_progress)
            close_pending(false);
    }
    const char* GetContextEventListenerName() override { return "MgwContextEventListener"; }

    // The window that the user is in waits until the present step is over, unless the pass is forced.
    void close_pending(bool forced) {
        // A window that has gone, is the main one or has a layout again is taken off the list and
        // not closed.
        std::erase_if(m_pending_close, [](int window) {
            return !DSS_DVC_is_window(window) || window == DSS_DVC_main_window || DSS_DVC_ask_layout_for_device(window);
        });
        // The loop runs over a copy because it erases from m_pending_close; a window that has left
        // the set in the meantime is not closed.
        std::set<int> windows = m_pending_close;
        if (!forced) windows.erase(DSS_DVC_GetActiveWindow());
        for (const int window : windows)
            if (m_pending_close.erase(window)) MGW_close(window, MGW_closed_with_part, false);

        // A single callback is kept while windows remain. It forces the pass, active window
        // included, unless a root part change is running.
        if (m_pending_close.empty())
            EVT_remove_event_cb(std::exchange(m_update_ui_handle, 0));
        else if (!m_update_ui_handle)
            m_update_ui_handle = EVT_add_event_cb([this] { close_pending(!m_root_change_in_progress); });
    }

    bool m_root_change_in_progress = false;
    bool m_part_is_going = false;  // its windows still have their layouts, and would be taken for ones that stay
    std::set<int> m_pending_close;
    int m_update_ui_handle = 0;
};

}  // namespace

void MGW__watch_parts() {
    constexpr int level = 771;
    // Static, as the listener must still exist when events come after this returns.
    static MgwContextEventListener listener;
    AddContextEventListener(&listener, level);
}
