// How a command ends that has made or changed a point, a vector or a coordinate system for the user.
#pragma once
#include "undoledger/undo.h"

// Updates the model and keeps the change; the error is told under the title instead.
void keep_construction(UNDO_change& change, const char* title, int error = 0);
// The same for a new one, which shows from now on.
void keep_new_construction(UNDO_change& change, const char* title, tag_t object);
