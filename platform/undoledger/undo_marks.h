// For modes that keep a list of undo steps of their own, and hear when the user takes one back.
#pragma once
#include "undoledger/undo.h"

std::vector<int> UNDO_QD_ask_full_mark_list(int visibility);  // the oldest first
bool UNDO_QD_is_mark_hidden(int mark);                        // false for one that is gone
void UNDO_QD_set_mark_name(int mark, const char* name);
bool UNDO_QD_has_changes(int mark);     // that undoing to it would take back
void UNDO_QD_delete_to_mark(int mark);  // that one and all later ones; the changes stay
void UNDO_forget_undone();              // a mode redoes no steps but its own, and nobody else redoes those

namespace QDS::Undo {

// Hears of UNDO_undo_latest when the mark is gone, and not of a program's undoing its own trials.
class IUndoEventListener {
public:
    virtual ~IUndoEventListener() = default;
    virtual void OnPostUndoEvent() = 0;
};

namespace UndoEventManager {
void RegisterUndoEventListener(IUndoEventListener* listener, int level);  // those of a lower level are told first
void UnRegisterUndoEventListener(IUndoEventListener* listener);
}  // namespace UndoEventManager

}  // namespace QDS::Undo
