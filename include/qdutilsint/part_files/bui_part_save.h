// The commands Save, Save All and Save As, and the reminder to use them. Each tells the user what came of it.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"

struct MB_callback_info_t;
namespace QDS::Part {
struct SaveFailure;
}

QDUTILSINT_EXPORT void bui_Part_Save(bool save_children, bool close_after);  // the work part
// 0, or an error code. A caller that asks for the outcome gives it to JA_PART_SAVE_STATUS_dispose; it may be null.
QDUTILSINT_EXPORT int bui_Part_SaveAll(QDS::Part::SaveFailure** failure);
// The work part, and those that use it. 0 when it was saved.
QDUTILSINT_EXPORT int bui_Part_SaveAs();
QDUTILSINT_EXPORT void bui_Part__ActivateNextPartAfterClose();

// ---- The reminder ----
QDUTILSINT_EXPORT void bui_PART_save_cb(void (*save_all)(int, void*, MB_callback_info_t*));  // what its "Yes" runs
QDUTILSINT_EXPORT void bui_PART_save_all();

QDUTILSINT_EXPORT void bui_Part_set_up_save_reminder();
QDUTILSINT_EXPORT void bui_Part_remove_save_reminder();       // until the next part is modified
QDUTILSINT_EXPORT void bui_Part_debug_save_reminder();        // into the listing window
QDUTILSINT_EXPORT unsigned bui_Part_SaveReminderInterval();   // in milliseconds; 0: no reminder
QDUTILSINT_EXPORT bool bui_Part_SaveReminderShortInterval();  // for trying it out
QDUTILSINT_EXPORT bool bui_Part_AnyOtherPartModified(tag_t part);
