// What the undo service needs of the object store.
#pragma once
#include "corebase/om.h"

namespace QDS::OM {
// A class's option beside window, for what only follows the model and the selection: alone, it is no step to undo.
constexpr int follower = 0x40000;

mark_t set_mark();
bool has_changes(mark_t mark);  // that undoing to it would take back
bool is_step(mark_t mark);      // for the user: more has changed than what only follows
void undo_to(mark_t mark);      // the mark itself stays
void delete_mark(mark_t mark);  // keeps the changes; undoing the mark before it takes them back

// ---- Redo ----
// Also keeps what has been taken back. Another mark follows, since redo has to begin where the undo has ended. What an
// earlier undo has taken back stays, too. Once undo goes back further than that one, what was only shown in between is
// forgotten.
void undo_for_redo(mark_t mark);
std::size_t count_undone();
bool can_redo();  // not once more has changed than windows and what only follows, since that would be lost
void settle();    // what has changed until now has only followed the latest undo or redo
void redo();      // makes the latest changes again that were taken back so, with their mark
void forget_undone();

// Of those that take_changes will answer: undo or redo has brought them back to what they were when all was up to date,
// and nothing has changed them since.
std::vector<tag_t> ask_brought_back();
}  // namespace QDS::OM
