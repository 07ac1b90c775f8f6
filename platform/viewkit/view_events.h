// Callback lists that tell of the user's saving a view, and of going to a window of another part.
#pragma once
#include "corebase/callback.h"

// With an array of tags: the view; for a Save As the old view and the new one.
inline int VIEW_save_reason() { return CALLBACK_add_reason("VIEW_save_reason"); }
inline int VIEW_save_as_reason() { return CALLBACK_add_reason("VIEW_save_as_reason"); }

constexpr int DSS_DVC_leaving_window = 6;
struct DSS_DVC_switch_s {
    int kind;
    int window;
    bool is_shown;  // still
};
inline int DSS_DVC_switch_reason() { return CALLBACK_add_reason("DSS_DVC_switch_reason"); }
