// A test bench for those who work on gestures and selections: a dialog whose own selection they set up switch by
// switch.
#pragma once
#include "qdutilsint/export.h"

QDUTILSINT_EXPORT void GIT_SAM__create_dialog();  // returns when it is closed, and takes along what it has made
