// A dialog that waits for an answer keeps the user from undoing, unless it offers that. It then sees to it, by the lock
// of the undo button, that the user stays within its own steps.
#pragma once

struct DLG_cb_data_s;

void MT_offer_undo(DLG_cb_data_s* dialog);  // in place of any other; null: none does
bool MT_offers_undo(const DLG_cb_data_s* dialog);
