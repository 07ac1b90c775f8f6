/*
 * Holds one switch for the whole process, off until it is set.
 */
#include "widgetry/trees/selective_validation.h"

static bool selected_only = false;
void QDS::GetSelectiveNodeValidation(bool* validate) { *validate = selected_only; }
void QDS::SetSelectiveNodeValidation(bool validate) { selected_only = validate; }
