#include "widgetry/dialogs/mt_undo.h"

#include "widgetry/dialogs/mt_dialog.h"

// Remembers which dialog offers undo, weakly, so that a dialog that is gone no longer counts.
static std::weak_ptr<DLG_cb_data_s> offering;

void MT_offer_undo(DLG_cb_data_s* dialog) { offering = dialog ? dialog->shared_from_this() : nullptr; }
bool MT_offers_undo(const DLG_cb_data_s* dialog) { return dialog && offering.lock().get() == dialog; }
