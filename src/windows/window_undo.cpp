/*
 * Adds an undo entry with the device and its layout before a window is destroyed and after one is
 * created.
 */
#include "qdutilsint/windows/mgw.h"

template <int reason, int kind> static void* log_for_undo(int, void* data, void*) {
    const auto* event = static_cast<const MGW_callback_t*>(data);
    // The callback passes over events with another reason than the one it was made for.
    if (event->reason != reason) return nullptr;
    const DSS_UNDO_entry_s entry{kind, DSS_DVC_ask_layout_for_device(event->device_index), event->device_index};
    DSS_UNDO_add_entry(&entry);
    return nullptr;
}

void DSS_UNDO_add_window_callbacks(int pre_reason, int post_reason) {
    CALLBACK_add_function(pre_reason, log_for_undo<MGW_PRE_DESTROY, DSS_UNDO_window_closing>, nullptr);
    CALLBACK_add_function(post_reason, log_for_undo<MGW_POST_CREATE, DSS_UNDO_window_created>, nullptr);
}
