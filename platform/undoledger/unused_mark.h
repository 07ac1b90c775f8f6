// A dialog that was only looked at, or cancelled, leaves the user nothing to undo.
#pragma once
#include "corebase/om_log.h"
#include "undoledger/undo.h"

inline void UNDO_drop_latest_mark_if_unused() {
    const int mark = UNDO_QD_ask_latest_mark(UNDO_visible);
    if (mark != UNDO_no_mark && !QDS::OM::has_changes(mark)) UNDO_QD_delete_mark(mark);
}
