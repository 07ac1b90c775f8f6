// The automation class for the settings of a sketch.
#pragma once
#include "scriptrec/jam.h"

namespace OrvaneOpen::Preferences {

extern const struct SketchPreferencesClass { JAM_operation<int(tag_t, bool)> SetDisplayObjectColor; } SketchPreferences;

}  // namespace OrvaneOpen::Preferences
