// The dialog in which a developer runs an image test by hand, as the callback of a button.
#pragma once
#include "qdutilsint/export.h"

struct MB_callback_info_t;
QDUTILSINT_EXPORT void showDriverTesting(int, void*, MB_callback_info_t*);
