// Why FREC_reorder refuses a place.
#pragma once
#include "featurecore/frec.h"

// The parent or child that the feature would pass; null when none keeps it from that place.
const FEATURE_RECORD* FREC_ask_obstacle(const FEATURE_RECORD* feature, const FEATURE_RECORD* reference, bool after);
