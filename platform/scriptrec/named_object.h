// The automation class for what every object of a part can do.
#pragma once
#include "scriptrec/jam.h"

namespace OrvaneOpen {

extern const struct IOrvaneObjectClass {
    JAM_operation<int(tag_t, const char*)> SetName;  // of a layer category, or of what can be shown
} IOrvaneObject;

}  // namespace OrvaneOpen
