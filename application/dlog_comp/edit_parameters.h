#pragma once
#include "featurecore/frec.h"

// Asks for the name of a feature and for its expressions. True when the user pressed OK.
bool edit_parameters(FEATURE_RECORD* feature);
