#include "widgetry/dialogs/mt_tooltip.h"

// Passes one request through the item's tooltip callbacks in turn; a later one can overwrite the
// text of an earlier one.
std::string MT_request_tooltip(DLG_cb_data_s* dialog, int item, int place) {
    QDUI_value_cb_s request{
        .reason = MT_TOOLTIP_REQUESTED, .kind = dialog->item(item).kind, .item = item, .integer = place};
    for (const MT_on& callback : dialog->item(item).callbacks)
        if (callback.reason == MT_TOOLTIP_REQUESTED) callback.call(dialog, &request);
    return request.text;
}
