// Whether undo asks first, and which alerts are shown. What is set holds for the session; the preferences are read at
// the first question, and then replace what was set before.
#pragma once
#include "qdutilsint/export.h"

QDUTILSINT_EXPORT int PRFGWY_ask_confirm_undo();
QDUTILSINT_EXPORT int PRFGWY_set_confirm_undo(bool on);  // these answer 0

QDUTILSINT_EXPORT int PRFGWY_ask_display_alerts();
QDUTILSINT_EXPORT int PRFGWY_set_display_alerts(bool on);
QDUTILSINT_EXPORT int PRFGWY_ask_display_alerts_on_warnings();
QDUTILSINT_EXPORT int PRFGWY_set_display_alerts_on_warnings(bool on);
QDUTILSINT_EXPORT int PRFGWY_ask_display_alerts_on_information();
QDUTILSINT_EXPORT int PRFGWY_set_display_alerts_on_information(bool on);
