#pragma once
#include "qdutilsint/export.h"
#include "widgetry/dialogs/mt.h"

struct BUI_object_dialog_s {
    bool is_up = false;
    DLG_cb_data_s* dialog_data = nullptr;  // its first item is the layer
};
QDUTILSINT_EXPORT BUI_object_dialog_s& BUI_object_dialog();  // for whoever opens it
