/*
 * Presses the cancel button of the waiting modal dialog, then checks from an event callback until
 * that dialog is freed, and reports whether another has taken its place.
 */
#include "widgetry/menus/rewind.h"

#include <algorithm>

#include "widgetry/dialogs/mt_input.h"
#include "widgetry/session/evt.h"

static std::shared_ptr<DLG_cb_data_s> find_modal_dialog() {
    const auto dialogs = MT_dialogs_in_reach();
    const auto found = std::ranges::find_if(dialogs, &DLG_cb_data_s::modal);
    return found == dialogs.end() ? nullptr : *found;
}

int QDUI_rewind(std::function<void(int)> continuation) {
    const auto dialog = find_modal_dialog();
    if (!dialog) return QDUI_rewind_done;
    if (EVT_loop_ask_modal_level() > 1 || !dialog->buttons[MT_CANCEL_BUTTON]) return QDUI_rewind_refused;
    MT_press_button(dialog.get(), MT_CANCEL_BUTTON);
    if (!dialog->response) return QDUI_rewind_refused;

    // The number is shared because the callback is made before it is known. The dialog is held
    // weakly, or it would never expire.
    const auto id = std::make_shared<int>();
    *id = EVT_add_event_cb([id, continuation, cancelled = std::weak_ptr(dialog)] {
        if (!cancelled.expired()) return;
        EVT_remove_event_cb(*id);
        continuation(find_modal_dialog() ? QDUI_rewind_refused : QDUI_rewound);
    });
    return QDUI_rewind_later;
}
