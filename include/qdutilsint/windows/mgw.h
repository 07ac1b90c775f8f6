// Graphics windows beside the main one: opening, closing and activating them, and telling everybody of it. A window is
// known by its number; -1 is none. What they show is in mgw_display.h.
#pragma once
#include "corebase/callback.h"
#include "qdutilsint/export.h"
#include "widgetry/windows/layui.h"

// ---- The callback lists "QDII: MGW-TOOLS-PRE", "QDII: MGW" and "QDII: MGW-TOOLS-POST", called in this order ----
enum MGW_reason_t {
    MGW_PRE_CREATE,   // with window 0
    MGW_POST_CREATE,  // with -1 when there is no window after all
    MGW_FOCUS_IN,
    MGW_FOCUS_OUT,
    MGW_PRE_DESTROY = 6,  // 4 and 5 are other libraries'
    MGW_POST_DESTROY,
    MGW_WORK_TO_TOP,
    MGW_TOP_RELEASED,
    MGW_LAST_REASON
};
struct MGW_callback_t {
    int reason;
    int device_index;
};
struct MGW_close_callback_t : MGW_callback_t {
    bool continue_destroy;  // the owner, and nobody else, may clear it to keep the window
    int close_mode;         // as the caller gave it
    tag_t part;             // that the window showed when the close began
};
constexpr int MGW_closed_by_user = 1, MGW_closed_with_part = 2;  // modes
using MGW_close_fn_t = void (*)(int reason, void* close_data, void* client);

QDUTILSINT_EXPORT void MGW_init_module();  // once, before all else
QDUTILSINT_EXPORT void MGW_init_layout();  // makes the spare window, where the front end needs one

QDUTILSINT_EXPORT void MGW_init_callback_data(int reason, int window, MGW_callback_t* data);
QDUTILSINT_EXPORT void MGW_callback(MGW_callback_t* data);                   // all three lists
QDUTILSINT_EXPORT void MGW_close_callback(MGW_close_callback_t* data);       // those of the tools
QDUTILSINT_EXPORT void MGW_close_callback_only(MGW_close_callback_t* data);  // the owner, before a close
// Enters the owner, who is asked before each close. A second one is a severe error.
QDUTILSINT_EXPORT CALLBACK_registered_fn_s* MGW_add_pre_callback(CALLBACK_fn_t function, void* client);
// Has the windows that these two lists report opened and closed again by undo.
QDUTILSINT_EXPORT void DSS_UNDO_add_window_callbacks(int pre_reason, int post_reason);

// ---- Opening and closing ----
QDUTILSINT_EXPORT void MGW_init_info(MGW_info_t* info);
// The new window, empty, or -1. The callback may be null.
QDUTILSINT_EXPORT int MGW_create(MGW_info_t* info, MGW_close_fn_t on_close, void* client);
QDUTILSINT_EXPORT int MGW_create_standard(tag_t part, bool floating, bool option, MGW_close_fn_t on_close,
                                          void* client);
QDUTILSINT_EXPORT void MGW_undisplay_layout_on_close_cb(int reason, void* close_data, void* client);

// Rewinding ends the running command first, so the window may close later, or not at all.
QDUTILSINT_EXPORT void MGW_close(int device, int mode, bool rewind);
QDUTILSINT_EXPORT void MGW_close_via_macro(int device, int mode);  // rewinds, and heeds the close button

// ---- Activating ----
QDUTILSINT_EXPORT void MGW_activate_window(int device_index);  // unless it lies in a dialog
QDUTILSINT_EXPORT void* MGW_ask_window(int device_index);      // its frame
QDUTILSINT_EXPORT void MGW_process_focus_change(int window, bool gained);
// Makes the window and its layout current, as far as its part is the displayed one and nothing is held on top.
QDUTILSINT_EXPORT void MGW_on_activate_view(int new_active_window);
QDUTILSINT_EXPORT void MGW_tile(int mode);

// ---- Holding the work view's window on top; opening or closing any window releases it ----
QDUTILSINT_EXPORT bool MGW_set_work_to_top_zorder(bool on);  // answers whether one was held
QDUTILSINT_EXPORT void MGW_allow_work_to_top_zorder(bool allow);
QDUTILSINT_EXPORT int MGW_ask_top_zorder();
QDUTILSINT_EXPORT void MGW_set_top_zorder_device(int window);  // nobody is told
