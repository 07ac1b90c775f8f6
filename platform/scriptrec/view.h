// The automation class for views.
#pragma once
#include "scriptrec/jam.h"

namespace OrvaneOpen {

extern const struct ViewClass { JAM_operation<int(tag_t)> Fit; } View;

}  // namespace OrvaneOpen
