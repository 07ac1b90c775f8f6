// An update gives up after a few rounds, for a circle. A chain of parts that follow each other needs one for each.
#pragma once
#include <span>

#include "corebase/archive.h"

// For evaluators: this object has carried a change into another part, or back to an earlier turn. Each counts once in
// an update.
void UPDATE_allow_another_round(tag_t carrier);
// Answers UPDATE_in_circles. Its text then names the links between parts among what goes round.
int UPDATE_refuse_circle(std::span<const tag_t> going_round = {});
