// Holes that stand on one of another body by its numbers' names, as in older parts. These count as if no body had
// turned, so the two part when one is leant.
#pragma once
#include "corebase/listeners.h"
#include "featureops/modl.h"

QDS::Listeners<std::function<void(tag_t hole, tag_t other)>>& MODL_when_parted();  // told at the end of the update

void MODL_watch_namesakes(const MODL_feature* feature);  // before it gets its new place
