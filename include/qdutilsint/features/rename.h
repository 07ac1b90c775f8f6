// The names that users give to features.
#pragma once
#include "qdutilsint/export.h"

// A dialog for the feature's own name, and that of its master where it has one. MT_OK when any name was given or taken
// back, even if Cancel has undone it; else MT_CANCEL.
QDUTILSINT_EXPORT int UI_MODL_rename_feature(unsigned int feature);
// An empty name takes the feature's own one back. False when the name is not valid.
QDUTILSINT_EXPORT bool UI_MODL_set_feature_name(unsigned int feature, const char* name);
