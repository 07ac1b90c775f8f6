// Whether the user interface is ready for an interruption, and the dialog that shows an object.
#pragma once
#include "qdutilsint/export.h"

QDUTILSINT_EXPORT bool BUI_safe_to_add_undo_mark();      // no change of the model is under way
QDUTILSINT_EXPORT bool BUI_safe_for_exception_dialog();  // neither that, nor a question about a delete

QDUTILSINT_EXPORT void bui_Object_set_work_layer(int layer);  // nothing while that dialog is not up
