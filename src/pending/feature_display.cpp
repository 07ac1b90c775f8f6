/*
 * Logs the call and leaves value unread and result unwritten.
 */
#include "src/pending/feature_display.h"

#include "src/pending/pending.h"

void ds0312(const int*, int, int, int*) { pending(); }
