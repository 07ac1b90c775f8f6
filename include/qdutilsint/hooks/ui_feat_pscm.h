// The client of the session's selection that sees to cutting, copying and pasting features.
#pragma once
#include "qdutilsint/export.h"

constexpr char UI_FEAT_clipboard_type[] = "Quadrel_FeatureList";
constexpr int UI_FEAT_delete_button = 2049;  // while it can't be used, the client leaves the selection to others

QDUTILSINT_EXPORT void UI_FEAT_init_pscm();  // both are safe to repeat
QDUTILSINT_EXPORT void UI_FEAT_stop_pscm();

QDUTILSINT_EXPORT void UI_PSCM_paste_special_unsupported_warning();
// Where features and other objects are selected together, asks whether the features' bodies are to go instead.
QDUTILSINT_EXPORT bool UI_PSCM_should_export_on_mixed_feature_and_nonfeature_selection(bool copy);
