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
}  // namespace QDS::OM
