// Roles say what the menus offer. The Roles palette lists those of the installation and the site, by category, and the
// user's own.
#pragma once
#include "qdutilsint/export.h"

// To be called once, at the start. Without roles in the session, nothing is registered.
QDUTILSINT_EXPORT void ROLE_PAL_init_module();
QDUTILSINT_EXPORT bool ROLE_PAL_activate_roles_palette();  // false: it isn't there
// Both are freed with SM_free; null: there is none.
QDUTILSINT_EXPORT void ROLE_PAL_ask_bundle_name(char** bundle_name, char** default_role);
