// The work part's expressions, by the features, sketches and other objects that refer to them.
#pragma once
#include "qdutilsint/export.h"

QDUTILSINT_EXPORT void INFO_EXP_list_exps_by_feature();
