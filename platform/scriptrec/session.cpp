#include "scriptrec/session.h"

#include "undoledger/undo.h"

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
};

}  // namespace OrvaneOpen
