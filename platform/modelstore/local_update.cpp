#include "modelstore/local_update.h"

#include "corebase/error.h"

static int level = 0;

void UPDATE_start_local_update() { ++level; }
void UPDATE_end_local_update() {
    if (ERROR_check(level > 0, "local_update", "level > 0")) --level;
}
bool UPDATE_is_local() { return level > 0; }
