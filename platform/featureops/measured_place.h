// Numbers that are measured: whether one says where something stands, and whether it changes as a body goes.
#pragma once
#include <set>

#include "featureops/modl.h"

// Whether the number would be another if all whose coordinates are measured had gone further along the axis, so that
// it is no length between them. counted: all that it is worked out from.
bool MODL_is_measured_place(const QDS::EXP_generic& number, const std::set<const QDS::EXP_generic*>& counted,
                            const QDS::Math::Vector3& axis);
// Whether it is measured from the feature's body to something else, so that it changes as that body goes; turns: or
// where a point stands, which the body may have turned; pushes: or only on others, as the width of the post that pushes
// the body.
bool MODL_follows_body(const QDS::EXP_generic* number, const MODL_feature* feature, bool turns, bool pushes);
