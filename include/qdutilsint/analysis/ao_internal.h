// Keeps the display of analysis objects in step with the part that the user sees. Once, at the start.
#pragma once
#include "qdutilsint/export.h"

constexpr int AO_show_through_button = 10324;

QDUTILSINT_EXPORT void AO_init_internal();
