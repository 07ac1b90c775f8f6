// The command that measures distances, lengths, radii and diameters.
#pragma once
#include "featurecore/frec.h"

void edit_measure(FEATURE_RECORD* feature);  // by the command that measures such
