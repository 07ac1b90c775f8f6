/*
 * Keeps one flag for each feature under its tag; setting it again replaces the earlier answer.
 */
#include "featurecore/flex.h"

#include "corebase/facts.h"

static QDS::Facts<bool> flexed_features;
bool FLEX_is_flexed_frec(const FEATURE_RECORD* feature) { return flexed_features.ask(feature->tag()); }
void FLEX_set_flexed(const FEATURE_RECORD* feature, bool flexed) { flexed_features[feature->tag()] = flexed; }
