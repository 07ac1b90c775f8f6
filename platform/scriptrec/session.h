// The automation class for the session and its undo marks.
#pragma once
#include "scriptrec/jam.h"

namespace OrvaneOpen {

extern const struct SessionClass {
    JAM_operation<int(int, const char*, int*)> SetUndoMark;  // visibility, name, the mark
    JAM_operation<int(int, const char*)> UndoToMark, DeleteUndoMark;
    JAM_operation<int(int, int*)> NewestUndoMark;  // of a visibility; 0 when there is none
    JAM_operation<int(int, const char*, int)> SetUndoMarkVisibility;
    JAM_operation<int(int, const char*)> SetUndoMarkName;
} Session;

}  // namespace OrvaneOpen
