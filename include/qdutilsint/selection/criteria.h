// Narrowing a selection of features by their size. The dialog only asks; the caller filters.
#pragma once
#include "qdutilsint/export.h"

class FEATURE_RECORD;

struct SEL_selection_criteria_s {  // where a flag is not 0, only what is less than its limit is wanted
    int hole_on;
    double hole_diameter;
    int blend_on;
    double blend_radius;
    int chamfer_on;
    double chamfer_offset;
};
// Answers MT_OK, MT_BACK or MT_CANCEL. Only OK writes the record, and only the criteria that the user has switched on.
QDUTILSINT_EXPORT int sel_selection_criteria_dialog(SEL_selection_criteria_s* criteria);

// Any of those that are on. Sizes are in the unit of the feature's part.
QDUTILSINT_EXPORT bool SEL_meets_criteria(const FEATURE_RECORD* feature, const SEL_selection_criteria_s& criteria);
