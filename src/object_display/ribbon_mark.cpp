/*
 * Holds one undo mark at a time for a preview, found by comparing the newest hidden mark before
 * and after an update. It then either becomes visible or is undone to and deleted.
 */
#include "src/object_display/ribbon_mark.h"

#include <utility>

#include "scriptrec/session.h"
#include "undoledger/undo.h"

namespace QDS::DisplayUI {

using OrvaneOpen::Session;

static int ask_newest_hidden_mark() {
    int mark = 0;
    JAM_log_failure(Session.NewestUndoMark(UNDO_hidden, &mark));
    return mark;
}

void RibbonMark::Watch(const std::function<void()>& update) {
    const int before = ask_newest_hidden_mark();
    update();
    if (const int newest = ask_newest_hidden_mark(); newest != before) m_mark = newest;
}

void RibbonMark::KeepPendingMark() {
    // The mark is given up before the call runs, so it isn't pending afterwards even if that
    // fails.
    if (m_mark)
        JAM_log_failure(Session.SetUndoMarkVisibility.journalled(std::exchange(m_mark, 0), nullptr, UNDO_visible));
}

void RibbonMark::RollBackPendingMark() {
    if (!m_mark) return;
    const int error = Session.UndoToMark.journalled(m_mark, nullptr);
    JAM_log_failure(error);
    if (!error) JAM_log_failure(Session.DeleteUndoMark.journalled(std::exchange(m_mark, 0), nullptr));
}

}  // namespace QDS::DisplayUI
