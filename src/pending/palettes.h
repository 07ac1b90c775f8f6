// What is done with the palettes themselves.
#pragma once

bool ROLE_PAL_activate_roles_palette();  // false where it isn't there
