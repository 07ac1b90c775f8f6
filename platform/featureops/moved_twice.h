// Holes and bosses that one update moves twice: with their body, and along the same axis by the formula of their place.
// That was written for where the body stood.
#pragma once
#include "corebase/listeners.h"
#include "featureops/modl.h"

QDS::Listeners<std::function<void(tag_t feature)>>& MODL_when_moved_twice();  // told at the end of the update

// For each of its rounds: where the feature and what carries it stood before, and stand now.
struct MODL_stands_s {
    QDS::Math::Transform feature, carrier;
};
void MODL_note_move(const MODL_feature* feature, const MODL_stands_s& before, const MODL_stands_s& now);
