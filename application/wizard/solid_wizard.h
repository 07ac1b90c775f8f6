#pragma once
#include "featurecore/frec.h"

// Where a solid of the wizard stands: "Corner at 100,20,10". Nothing for other features.
std::string describe_solid(const FEATURE_RECORD* feature);
