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
// How what turns a feature lies, as it was last built. None where some of that is in other parts.
std::optional<MODL_folded> MODL_ask_folded(const MODL_feature* feature);
MODL_folded MODL_ask_unfolded(const MODL_feature* feature);  // the same if all angles were 0
// Where the feature would begin if it were folded as it was then, such as the flap of a lid. What isn't among that had
// no angle. None where that isn't clear.
std::optional<QDS::Math::Transform> MODL_unfold(const MODL_feature* feature, const MODL_folded& then,
                                                MODL_placement::Model* model = nullptr);
// The same if it would lie as it did then.
std::optional<QDS::Math::Point3> MODL_ask_origin_then(const MODL_feature* feature, const QDS::Math::Matrix3& then,
                                                      const MODL_folded& folded = {},
                                                      MODL_placement::Model* model = nullptr);
// False where the place counts on the angle, too, and no point stays, as in a slat that stands on its lower edge. The
// pivot is then the point that is held.
bool MODL_has_steady_point(const MODL_feature* turning);
// Whether the pivot stays along that axis of the part, at least.
bool MODL_is_steady(const MODL_feature* feature, const MODL_feature* turning, const QDS::Math::Vector3& axis);
// Whether the formula of its "x" or "y" changes with the angle just as the pivot's place in its face does. Then it says
// how far from that the feature stands: "560*sin(lean) + 100" is 100 up a leaning wall that begins at 560.
bool MODL_counts_from_pivot(const MODL_feature* feature, const std::string& role,
                            MODL_placement::Model* model = nullptr);
