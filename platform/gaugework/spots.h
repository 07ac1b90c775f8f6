// Where a distance was found that isn't the only one between its objects. Its ends go along with their faces and
// curves, so that the next measurement begins there and not where the objects have been.
#pragma once
#include "spacework/scalar.h"

void MEASURE_note_spots(SCALAR_so* scalar);  // after it was measured, if its number counts on the place
void MEASURE_follow_spots(SCALAR_definition_s& definition);
