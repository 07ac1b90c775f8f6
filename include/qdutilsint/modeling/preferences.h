// The modelling preferences at the start of a session, and helpers of their dialogs.
#pragma once
#include "qdutilsint/export.h"
#include "widgetry/dialogs/mt_dialog.h"

QDUTILSINT_EXPORT void MODL_UI_PREFS__init_internal();

QDUTILSINT_EXPORT int MODL_last_text_pos(DLG_cb_data_s* dialog, int item);  // where typing goes on in a text field
QDUTILSINT_EXPORT void MODL_set_text_pos(DLG_cb_data_s* dialog, int item, int position);
QDUTILSINT_EXPORT void MODL_set_radio_labels(DLG_cb_data_s* dialog, int item, int count, const char* const labels[]);
