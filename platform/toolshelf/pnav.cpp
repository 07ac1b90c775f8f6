/*
 * Holds the pointer that PNAV_display_error_message calls, null at the start.
 */
#include "toolshelf/pnav.h"

bool (*PNAV_error_display)(int) = nullptr;
