#include "widgetry/dialogs/mt_response.h"

#include "widgetry/dialogs/mt_dialog.h"

// Makes a button whose callback carries the response and ends the dialog's event loop with it.
MT_item_s MT_make_response_button(const std::string& label, int response, const MT_enabled_if& rule) {
    const auto end = [response](DLG_cb_data_s* dialog, auto*) { mtEndEventLoop(dialog, response); };
    return {MT_BUTTON, label, MT_on(MT_ACTIVATED, end), rule};
}
