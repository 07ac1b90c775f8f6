// Who wants to hear that a cause for leaving out a feature is about to come or go; not of undo.
#pragma once
#include "corebase/listeners.h"
#include "featurecore/frec.h"

QDS::Listeners<std::function<void(const FEATURE_RECORD* feature)>>& FREC_when_suppression_changes();
