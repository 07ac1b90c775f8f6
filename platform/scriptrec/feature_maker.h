// How the automation classes of features make one.
#pragma once
#include <string>

#include "corebase/error.h"
#include "modelstore/update.h"
#include "undoledger/undo.h"

// The whole feature, updated, or nothing, an error code and the reason. The call answers whether it could make it, and
// else writes the reason itself.
template <class F> int JA_make_feature(const char* name, F make, std::string* reason) {
    constexpr int refused = 1;
    UNDO_change change(name, UNDO_hidden);
    if (!make()) return refused;
    const int error = UPDATE_do_update_no_message();
    if (error)
        *reason = ERROR_decode(error);
    else
        change.keep();
    return error;
}
