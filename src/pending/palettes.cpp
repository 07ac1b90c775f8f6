/*
 * Logs the call and returns false, the answer for an absent palette.
 */
#include "src/pending/palettes.h"

#include "src/pending/pending.h"

bool ROLE_PAL_activate_roles_palette() { return pending(false); }
