// Holes and bosses that one update moves twice: with their body, and along the same axis by the formula of their place,
// since both count on something that has changed. The formula was written for where the body stood.
#pragma once
#include "corebase/listeners.h"
#include "featureops/modl.h"

QDS::Listeners<std::function<void(tag_t feature)>>& MODL_when_moved_twice();  // told at the end of the update

// Before the feature gets its new place. What carries it may have its own already, and stood there before.
void MODL_watch_moves(const MODL_feature* feature, const QDS::Math::Transform& carrier);
