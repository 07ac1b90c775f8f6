/*
 * Logs the call and ignores button, data and info.
 */
#include "src/pending/button_dialogs.h"

#include "src/pending/pending.h"

void MODL_ui_info_other_modeling(int, void*, MB_callback_info_t*) { pending(); }
