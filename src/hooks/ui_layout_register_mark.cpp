/*
 * Ties the layout states of the menu bar to an undo mark, so that undoing to the mark sets them
 * again. UI_LAYOUT_register_mark() creates one record for both callbacks: restore_states() reads
 * it after an undo, and release() deletes it when the mark is released.
 */
#include "qdutilsint/hooks/ui_layout_register_mark.h"

#include "corebase/error.h"
#include "corebase/text.h"
#include "undoledger/undo.h"
#include "widgetry/session/interlocks.h"

namespace {

struct UI_LAYOUT_mark_data_s {
    bool enter_layout;
    int release_cb_id = 0, state_cb_id = 0;
};

int release(int, void* data) {
    // Frees the record on return, after its ids have served to unregister both callbacks.
    const std::unique_ptr<UI_LAYOUT_mark_data_s> record(static_cast<UI_LAYOUT_mark_data_s*>(data));
    UNDO_QD_unregister_misc_cb(record->release_cb_id);
    UNDO_QD_unregister_misc_cb(record->state_cb_id);
    return 0;
}

int restore_states(int, void* data) {
    MB_menubar_s* menubar = MB_ask_main_menubar();
    const bool enter_layout = static_cast<UI_LAYOUT_mark_data_s*>(data)->enter_layout;
    smUIexitState(menubar, enter_layout ? smUI_one_view : smUI_on_drawing);
    if (enter_layout) smUIenterState(menubar, smUI_on_drawing);
    return 0;
}

// The default argument is evaluated where check() is called, so the error carries the caller's
// line.
void check(int error, const char* call, int line = std::source_location::current().line()) {
    if (error)
        ERROR_raise(error, "ui_layout_register_mark", line,
                    QDS::UString::format("%s error: %d", call, error).to_locale());
}

}  // namespace

void UI_LAYOUT_register_mark(int mark, bool enter_layout) {
    check(UNDO_QD_set_mark_visibility(mark, nullptr, UNDO_visible), "UNDO_QD_set_mark_visibility");
    auto* record = new UI_LAYOUT_mark_data_s{enter_layout};  // goes with the mark
    check(UNDO_QD_register_misc_cb(UNDO_mark_released, mark, UNDO_visible, release, record, &record->release_cb_id),
          "UNDO_QD_register_misc_cb");
    check(UNDO_QD_register_misc_cb(UNDO_after_undo, mark, UNDO_visible, restore_states, record, &record->state_cb_id),
          "UNDO_QD_register_misc_cb");
}
