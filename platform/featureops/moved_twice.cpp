#include "featureops/moved_twice.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <set>
#include <utility>

#include "corebase/om_cast.h"
#include "featureops/placement.h"
#include "featureops/position.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/update_outcome.h"
#include "numerix/vec3.h"

using namespace QDS;
using Expressions = std::set<const EXP_generic*>;

Listeners<std::function<void(tag_t)>>& MODL_when_moved_twice() {
    static auto& listeners = *new Listeners<std::function<void(tag_t)>>;
    return listeners;
}

constexpr double noise = 1e-6;

static constexpr struct {
    const char* role;
    bool is_upright, is_size;  // along the feature's z, or in its plane
} movers[] = {{"x", false, false},    {"y", false, false},    {"z", true, false},      {"width", false, true},
              {"depth", false, true}, {"height", true, true}, {"distance", true, true}};

// What moves the feature along an axis: its own place, and that of what it stands on. The sizes of that do, too, where
// they move the plane between them.
static Expressions ask_movers(const MODL_feature* feature, const Math::Vector3& axis) {
    Expressions found;
    std::set<std::pair<const MODL_feature*, bool>> seen;
    for (std::vector waiting{std::pair(feature, false)}; !waiting.empty();) {
        const auto [next, sizes_count] = waiting.back();
        waiting.pop_back();
        if (!next || !seen.emplace(next, sizes_count).second) continue;
        const double rise = std::abs(VEC3_dot(axis, next->GetStart().axes.z));
        for (const auto& [role, is_upright, is_size] : movers)
            if ((sizes_count || !is_size) && (is_upright ? rise > noise : rise < 1 - noise))
                found.insert(next->GetExpression(role));
        for (const RPO_dimension* dimension : RPO_ask_dimensions(next)) {
            found.insert(dimension->GetExpression());
            if (const RM_entity* target = dimension->GetTarget())
                waiting.emplace_back(dynamic_cast<const MODL_feature*>(target->GetFeature()), true);
        }
        const MODL_feature* carrying = MODL_placement::ask_carrying_feature(next);
        const bool is_on_sketch = MODL_ask_rules(next).stands_on == MODL_on_sketch;
        waiting.emplace_back(carrying ? carrying : MODL_ask_base(next), is_on_sketch ? sizes_count : rise > noise);
    }
    found.erase(nullptr);
    return found;
}

static Expressions with_all_used(const Expressions& expressions) {
    Expressions all;
    for (std::vector waiting(expressions.begin(), expressions.end()); !waiting.empty();) {
        const EXP_generic* next = waiting.back();
        waiting.pop_back();
        if (all.insert(next).second) std::ranges::copy(EXP_ask_all_used(next), back_inserter(waiting));
    }
    return all;
}

static bool has_changed(const EXP_generic* expression) {
    return UPDATE_ask_entity_event(expression->tag()) != UPDATE_no_event;
}

// Another part may have changed before: who counts on it follows only once it is opened, or no longer waits.
static Expressions ask_changed_before(const Expressions& expressions) {
    Expressions sources;
    for (const EXP_generic* follower : expressions) {
        const std::vector used = EXP_ask_all_used(follower);
        if (!has_changed(follower) || std::ranges::any_of(used, has_changed)) continue;
        std::ranges::copy_if(used, std::inserter(sources, sources.end()),
                             [&](const EXP_generic* one) { return one->GetPart() != follower->GetPart(); });
    }
    return with_all_used(sources);
}

static void tell_if_moved_twice(tag_t tag, const Math::Transform& start, const Math::Transform& carrier) {
    const auto* feature = OM_cast_tag<MODL_feature>(tag);
    const MODL_feature* carrying = feature ? MODL_placement::ask_carrying_feature(feature) : nullptr;
    if (!carrying) return;
    const Math::Transform &now = feature->GetStart(), &carrier_now = carrying->GetStart();
    const Math::Vector3 by_body = carrier_now.origin - carrier.origin;
    const Math::Vector3 by_itself = now.origin - carrier_now(carrier.inverse())(start).origin;
    const auto has_moved_twice = [&](const char* role, const Math::Vector3& axis) {
        const EXP_generic* place = feature->GetExpression(role);
        if (!place || std::abs(VEC3_dot(by_body, axis)) < noise || std::abs(VEC3_dot(by_itself, axis)) < noise)
            return false;
        const Expressions counted = with_all_used({place}), moving = with_all_used(ask_movers(carrying, axis));
        const Expressions before = ask_changed_before(counted);
        const bool has_waited = !has_changed(place);  // for an update that was delayed: nobody knows what has changed
        return std::ranges::any_of(counted, [&](const auto* one) {
            return moving.contains(one) && (has_waited || has_changed(one) || before.contains(one));
        });
    };
    if (has_moved_twice("x", now.axes.x) || has_moved_twice("y", now.axes.y)) MODL_when_moved_twice().tell(tag);
}

void MODL_watch_moves(const MODL_feature* feature, const Math::Transform& carrier) {
    UPDATE_tell_outcome(feature->tag(), [tag = feature->tag(), start = feature->GetStart(), carrier] {
        tell_if_moved_twice(tag, start, carrier);
    });
}
