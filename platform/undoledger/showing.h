// Steps that change only what is shown, such as the displayed part or a window. They are undone like others, but what
// undo has taken back before can still be redone. Redo goes on from there, so it takes them back first.
#pragma once
#include "undoledger/undo.h"

class UNDO_showing : public UNDO_change {
public:
    explicit UNDO_showing(const char* name);
    ~UNDO_showing();
};
// For redo: the latest of them since the undo from which it goes on, if there is any. Answers its name.
std::string UNDO_take_back_shown();
