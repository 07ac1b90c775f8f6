// How the operations that create a feature end.
#pragma once
#include <string>

#include "corebase/error.h"
#include "modelstore/update.h"
#include "undoledger/undo.h"

// The change is kept when the model could be built with it. Else the answer is the error, and the reason says why.
inline int JAM_keep_created(UNDO_change* change, std::string* reason) {
    const int error = UPDATE_do_update_no_message();
    if (!error) change->keep();
    if (error && reason) *reason = ERROR_decode(error);
    return error;
}
