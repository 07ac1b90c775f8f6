#include "featureops/moved_twice.h"

#include <cmath>
#include <map>
#include <utility>

#include "corebase/om_cast.h"
#include "modelstore/formula.h"
#include "modelstore/update.h"
#include "numerix/vec3.h"

using namespace QDS;

Listeners<std::function<void(tag_t)>>& MODL_when_moved_twice() {
    static auto& listeners = *new Listeners<std::function<void(tag_t)>>;
    return listeners;
}

namespace {
struct Move {
    MODL_stands_s before, now;
};
}  // namespace
static auto& moves = *new std::map<tag_t, Move>;  // of the running update

void MODL_note_move(const MODL_feature* feature, const MODL_stands_s& before, const MODL_stands_s& now) {
    moves.try_emplace(feature->tag(), Move{before, now}).first->second.now = now;
}

static bool has_moved_twice(const MODL_feature* feature, const Move& move) {
    const auto& [before, now] = move;
    const Math::Vector3 by_body = now.carrier.origin - before.carrier.origin;
    const Math::Transform carried = now.carrier(before.carrier.inverse())(before.feature);
    const Math::Vector3 by_itself = now.feature.origin - carried.origin;
    const auto has_moved = [&](const char* role, const Math::Vector3& axis) {
        constexpr double noise = 1e-6;
        const EXP_generic* expression = feature->GetExpression(role);
        return expression && !Formula(expression->GetFormula()).names().empty() &&
               std::abs(VEC3_dot(by_body, axis)) > noise && std::abs(VEC3_dot(by_itself, axis)) > noise;
    };
    return has_moved("x", now.feature.axes.x) || has_moved("y", now.feature.axes.y);
}

static void* tell(int, void*, void*) {
    for (const auto& [tag, move] : std::exchange(moves, {}))
        if (const auto* feature = OM_cast_tag<MODL_feature>(tag); feature && has_moved_twice(feature, move))
            MODL_when_moved_twice().tell(tag);
    return nullptr;
}
[[maybe_unused]] static const bool tells = (UPDATE_add_end_cb(tell, nullptr), true);
