/*
 * Logs the call and returns MT_CANCEL with layers left unwritten.
 */
#include "src/pending/layers.h"

#include "src/pending/pending.h"
#include "widgetry/mt.h"

int bui_Layer_ClassSelection(const char*, const char*, bool, bool*) { return pending<int>(MT_CANCEL); }
