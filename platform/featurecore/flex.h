// Features that components show in another shape than their part has. The application makes none, so this is a fact of
// the session.
#pragma once
#include "featurecore/frec.h"

bool FLEX_is_flexed_frec(const FEATURE_RECORD* feature);
void FLEX_set_flexed(const FEATURE_RECORD* feature, bool flexed);
