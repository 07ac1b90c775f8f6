/*
 * Finds pairs of holes where one takes both its numbers by name from the other though different
 * bodies carry them, and tells the listeners when an update has put the two out of line.
 * MODL_watch_namesakes has to run while the old places still stand: it picks the pairs that are in
 * line by then, and the comparison of the new places waits for the outcome of the update.
 */
#include "featureops/parted.h"

#include <algorithm>
#include <array>

#include "corebase/om_cast.h"
#include "featureops/placement.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_text.h"
#include "modelstore/update_outcome.h"
#include "numerix/vec3.h"

using namespace QDS;

Listeners<std::function<void(tag_t, tag_t)>>& MODL_when_parted() {
    static auto& listeners = *new Listeners<std::function<void(tag_t, tag_t)>>;
    return listeners;
}

// Only a bare name counts, and for both numbers: with "p12 + 5" as its "x" the hole stands beside
// the other, not on it.
static bool has_numbers_of(const MODL_feature* hole, const MODL_feature* other) {
    return std::ranges::all_of(std::array{"x", "y"}, [&](const char* role) {
        const EXP_generic *own = hole->GetExpression(role), *named = other->GetExpression(role);
        return own && named && EXP_GetRhsString(own) == named->GetVarName();
    });
}
static bool are_in_line(const MODL_feature* hole, const MODL_feature* other) {
    constexpr double noise = 1e-6;
    const Math::Transform &here = hole->GetStart(), &there = other->GetStart();
    return VEC3_mag(VEC3_cross(here.axes.z, there.axes.z)) < noise &&
           VEC3_mag(VEC3_cross(here.axes.z, there.origin - here.origin)) < noise;
}

// Only tags are kept until the outcome, so each is cast anew here, and a pair of which one is gone
// is dropped.
static void tell_if_parted(tag_t hole_tag, tag_t other_tag) {
    const auto *hole = OM_cast_tag<MODL_feature>(hole_tag), *other = OM_cast_tag<MODL_feature>(other_tag);
    if (hole && other && !hole->IsSuppressed() && !other->IsSuppressed() && !are_in_line(hole, other))
        MODL_when_parted().tell(hole_tag, other_tag);
}
static void watch(const MODL_feature* hole, const MODL_feature* other) {
    if (hole && other && has_numbers_of(hole, other) && are_in_line(hole, other) &&
        MODL_placement::ask_place_carrier(hole) != MODL_placement::ask_place_carrier(other))
        UPDATE_tell_outcome(
            hole->tag(), [hole = hole->tag(), other = other->tag()] { tell_if_parted(hole, other); }, "parted");
}

void MODL_watch_namesakes(const MODL_feature* feature) {
    const EXP_generic* place = feature->GetExpression("x");
    if (!place) return;
    for (const EXP_generic* used : EXP_ask_all_used(place))
        for (const FEATURE_RECORD* owner : EXP_ask_features_of_exp(used))
            watch(feature, dynamic_cast<const MODL_feature*>(owner));
    // The other way round, too: this feature may be the one whose numbers are named.
    for (const EXP_generic* user : EXP_ask_all_users(place))
        for (const FEATURE_RECORD* owner : EXP_ask_features_of_exp(user))
            watch(dynamic_cast<const MODL_feature*>(owner), feature);
}
