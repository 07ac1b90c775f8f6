#include "scriptrec/session.h"

#include <algorithm>

#include "undoledger/undo.h"
#include "undoledger/undo_marks.h"

namespace OrvaneOpen {

const SessionClass Session{
    {"OrvaneOpen.Session.SetUndoMark",
     [](int visibility, const char* name, int* mark) {
         int error = 0;
         *mark = UNDO_QD_set_mark(visibility, name, &error);
         return error;
     }},
    {"OrvaneOpen.Session.UndoToMark", UNDO_QD_undo_to_mark},
    {"OrvaneOpen.Session.DeleteUndoMark", UNDO_QD_delete_mark},
    {"OrvaneOpen.Session.NewestUndoMark",
     [](int visibility, int* mark) {
         *mark = std::max(UNDO_QD_ask_latest_mark(visibility), 0);
         return 0;
     }},
    {"OrvaneOpen.Session.SetUndoMarkVisibility", UNDO_QD_set_mark_visibility},
    {"OrvaneOpen.Session.SetUndoMarkName",
     [](int mark, const char* name) {
         UNDO_QD_set_mark_name(mark, name);
         return 0;
     }},
};

}  // namespace OrvaneOpen
