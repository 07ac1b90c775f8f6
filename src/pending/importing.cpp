/*
 * Logs the call; no mapping data is cleaned yet.
 */
#include "src/pending/importing.h"

#include "src/pending/pending.h"

void QDS::SI::CleanSectionsMappingData() { pending(); }
