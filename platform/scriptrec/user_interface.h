// The automation classes for the preferences of the user interface, in a part and in the session.
#pragma once
#include "scriptrec/jam.h"

namespace OrvaneOpen {

extern const struct PartUserInterfaceClass {
    JAM_operation<int(tag_t part, int* places)> GetDecimalPlaces;  // of the numbers that the user sees
} PartUserInterface;

extern const struct SessionUserInterfaceUIClass {
    JAM_operation<int(bool*)> GetSaveLayoutAtExit;
} SessionUserInterfaceUI;

}  // namespace OrvaneOpen
