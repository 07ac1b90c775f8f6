#include "qdutilsint/windows/mgw.h"

static int pre_list = 0, post_list = 0;

static void* log_for_undo(int list, void* data, void*) {
    const auto [reason, window] = *static_cast<const MGW_callback_t*>(data);
    const bool created = list == post_list && reason == MGW_POST_CREATE;
    const bool closing = list == pre_list && reason == MGW_PRE_DESTROY;
    if (!created && !closing) return nullptr;
    const DSS_UNDO_entry_s entry{created ? DSS_UNDO_window_created : DSS_UNDO_window_closing,
                                 DSS_DVC_ask_layout_for_device(window), window};
    DSS_UNDO_add_entry(&entry);
    return nullptr;
}

void DSS_UNDO_add_window_callbacks(int pre_reason, int post_reason) {
    pre_list = pre_reason;
    post_list = post_reason;
    for (const int list : {pre_list, post_list}) CALLBACK_add_function(list, log_for_undo, nullptr);
}
