// The undo mark of a change from the ribbon. It is hidden while the change is only a preview.
#pragma once
#include <functional>

namespace QDS::DisplayUI {

class RibbonMark {
public:
    bool IsPending() const { return m_mark; }
    // Runs an update. If that sets a hidden mark, it is pending from then on; no other command's ever is.
    void Watch(const std::function<void()>& update);

    void KeepPendingMark();      // it becomes a step that the user can undo
    void RollBackPendingMark();  // it goes with what was done; it stays pending if that fails

private:
    int m_mark = 0;
};

}  // namespace QDS::DisplayUI
