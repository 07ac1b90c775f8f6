// The automation class for the session's preferences on requirements in a motion.
#pragma once
#include "scriptrec/jam.h"

namespace OrvaneOpen {

extern const struct SessionMeasureRequirementsClass {
    JAM_operation<int(int*)> GetFrameFrequency;  // measures are taken at every so many steps
    JAM_operation<int(int)> SetFrameFrequency;
    JAM_operation<int(int*)> GetViolationOption;  // 1: a violation stops the motion
    JAM_operation<int(bool)> SetViolationOption;
} SessionMeasureRequirements;

}  // namespace OrvaneOpen
