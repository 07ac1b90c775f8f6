// What there is to know of features: the browser, and its listings without it.
#pragma once
#include "qdutilsint/export.h"

class FEATURE_RECORD;

// Features that were picked before are taken over: several are listed at once, without the dialog. 3 after OK or that,
// else 2.
QDUTILSINT_EXPORT void UI_MODL_browse_feature(int* response);
QDUTILSINT_EXPORT void UI_MODL_browse_features(int count, FEATURE_RECORD** features);
QDUTILSINT_EXPORT void UI_MODL_list_feature_update_status();  // of the work part
