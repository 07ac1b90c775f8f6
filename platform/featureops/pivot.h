// About which point a feature turns.
#pragma once
#include "featureops/placement.h"

// All whose angles turn it.
std::vector<const MODL_feature*> MODL_ask_all_turning(const MODL_feature* feature);
// The only one whose angle turns it, be it itself or below it, also through links. Null where there is none, or where
// it isn't clear which of them has turned.
const MODL_feature* MODL_ask_turning(const MODL_feature* feature);
// The nearest that turns it by an angle: itself, or what it stands on. Null where there is none.
const MODL_feature* MODL_ask_nearest_turning(const MODL_feature* feature);
// Of a feature that has one. Null for others.
const QDS::EXP_generic* MODL_ask_angle(const MODL_feature* feature);
// The point that stays while only that angle changes, as the feature has it in its own frame. None for what doesn't
// turn with it, or where no point stays. As the model has it, or without one as all was last built.
std::optional<QDS::Math::Point3> MODL_ask_pivot(const MODL_feature* feature, const MODL_feature* turning,
                                                MODL_placement::Model* model = nullptr);
// Where a feature would begin that several angles turn, such as the flap of a lid, if it still lay as it did then. None
// where that isn't clear: all angles must have been 0.
std::optional<QDS::Math::Point3> MODL_ask_origin_then(const MODL_feature* feature, const QDS::Math::Matrix3& then,
                                                      MODL_placement::Model* model = nullptr);
// False where the place counts on the angle, too, and no point stays, as in a slat that stands on its lower edge. The
// pivot is then the point that is held.
bool MODL_has_steady_point(const MODL_feature* turning);
// Whether the pivot stays along that axis of the part, at least.
bool MODL_is_steady(const MODL_feature* feature, const MODL_feature* turning, const QDS::Math::Vector3& axis);
