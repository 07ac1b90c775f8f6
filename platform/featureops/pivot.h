// About which point a feature turns.
#pragma once
#include "featureops/placement.h"

// The one that stays when nothing but an angle changes, as the feature has it in its own frame. Through links, too.
// None where the feature can't turn, or where more than one angle has a hand in it. As the model has it, or without one
// as all was last built.
std::optional<QDS::Math::Point3> MODL_ask_pivot(const MODL_feature* feature, MODL_placement::Model* model = nullptr);
