// The automation class for developers' switches.
#pragma once
#include "scriptrec/jam.h"

namespace OrvaneOpen {
extern const struct DebugSessionClass {
    JAM_operation<int(const std::string& name, int state)> SetToken;  // a debug flag: 1 on, 0 off
} DebugSession;
}  // namespace OrvaneOpen

inline bool JAM_is_recording() { return !JAM_is_recording_paused(); }
