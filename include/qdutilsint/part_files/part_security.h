#pragma once
#include "qdutilsint/export.h"

// Once, when the application starts: where the site encrypts its part files, the user is asked for their passwords.
QDUTILSINT_EXPORT void UI_SECURITY_init_module();
