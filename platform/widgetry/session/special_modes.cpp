/*
 * Counts nested begins, so the mode lasts until the outermost end; a surplus end leaves the count
 * at 0.
 */
#include "widgetry/session/special_modes.h"

static int depth = 0;

void QDUI_begin_extra_special() { ++depth; }
void QDUI_end_extra_special() { depth -= depth > 0; }
bool QDUI_is_extra_special() { return depth > 0; }
