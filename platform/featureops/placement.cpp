#include "featureops/placement.h"

#include <cmath>

#include "featureops/missed.h"
#include "modelstore/exp_text.h"
#include "modelstore/solid_pieces.h"
#include "numerix/to_zelt.h"

using namespace QDS;

std::vector<MODL_feature*> MODL_ask_parents(const MODL_feature* feature) {
    std::vector<MODL_feature*> parents;
    for (FEATURE_RECORD* record : feature->GetParents())
        if (auto* parent = dynamic_cast<MODL_feature*>(record); parent && FREC_earlier()(parent, feature))
            parents.push_back(parent);
    return parents;
}
MODL_feature* MODL_ask_base(const MODL_feature* feature) {
    const std::vector<MODL_feature*> parents = MODL_ask_parents(feature);
    return parents.empty() || feature->Outlives(parents.front()) ? nullptr : parents.front();
}

static MODL_feature* ask_maker(const PART_part* part, const std::string& face) {
    const std::vector<PART_member*> makers = RM_ask_makers(OM_ask_object_tag(part), face);
    return makers.empty() ? nullptr : dynamic_cast<MODL_feature*>(makers.front());
}
MODL_feature* MODL_placement::ask_carrying_feature(const PART_part* part, const std::string& face, bool on_several) {
    MODL_feature* maker = ask_maker(part, face);
    while (maker && on_several && !maker->m_edges->empty() && MODL_ask_rules(maker).stands_on == MODL_on_face) {
        MODL_feature* below = ask_maker(part, maker->m_edges->front());
        if (!below || !FREC_earlier()(below, maker)) break;
        on_several = maker->m_on_several;
        maker = below;
    }
    const bool has_place = !maker || !maker->m_target || MODL_ask_rules(maker).stands_on == MODL_on_face;
    return has_place ? maker : maker->m_target.get();  // a blend, say, has none
}
MODL_feature* MODL_placement::ask_carrying_feature(const MODL_feature* feature) {
    switch (MODL_ask_rules(feature).stands_on) {
        case MODL_on_face:
            if (feature->m_edges->empty()) return nullptr;
            return ask_carrying_feature(feature->GetPart(), feature->m_edges->front(), feature->m_on_several);
        case MODL_on_first_reference: {
            const std::vector<MODL_reference_s> references = feature->GetReferences();
            if (references.empty()) return nullptr;
            return ask_maker(feature->GetPart(), static_cast<const RM_entity*>(references.front().object)->GetId());
        }
        case MODL_on_sketch:
        case MODL_on_parent:
            break;
    }
    return nullptr;
}
// A groove counts up a boss and down a bore.
Math::Transform MODL_placement::ask_begin(const std::string& type, const MODL_feature* carrying,
                                          Math::Transform start) {
    if (MODL_ask_rules(type).positioned != MODL_by_rims || !MODL_ask_rules(carrying).cuts) return start;
    start.axes.y = -1 * start.axes.y;
    start.axes.z = -1 * start.axes.z;
    return start;
}
Math::Transform MODL_placement::ask_begin(const MODL_feature* feature) {
    const MODL_feature* carrying = ask_carrying_feature(feature);
    return ask_begin(feature->GetType(), carrying, carrying->m_start);
}
std::optional<Math::Transform> MODL_placement::ask_carrier(const MODL_feature* feature) {
    MODL_feature* carrying = ask_carrying_feature(feature);
    if (!carrying || !FREC_earlier()(carrying, feature)) return {};
    return ask_begin(feature->GetType(), carrying, MODL_to_transform(m_model.step_of(carrying).start));
}
Math::Transform MODL_placement::seen_from_origin(const MODL_feature* feature, const Math::Transform& place) {
    return feature->m_origin->inverse()(place);
}
Math::Transform MODL_placement::ask_carried(const MODL_feature* feature) {
    const std::optional<Math::Transform> carrier = ask_carrier(feature);
    if (!carrier) return feature->m_origin;
    const Math::Transform& noted = feature->m_carrier;
    const Math::Transform before = noted.scale ? noted : seen_from_origin(feature, *carrier);
    return *carrier == before ? Math::Transform() : (*carrier)(before.inverse());
}

constexpr std::pair<const char*, Math::Vector3 Math::Matrix3::*> numbers[] = {{"x", &Math::Matrix3::x},
                                                                              {"y", &Math::Matrix3::y}};
Math::Transform MODL_placement::ask_zero(const MODL_feature* feature) {
    const Math::Transform from = ask_begin(feature)(feature->m_carrier->inverse());
    Math::Transform zero = feature->m_start;
    const Math::Vector3 way = from.origin - zero.origin;
    zero.origin = zero.origin + VEC3_dot(way, zero.axes.x) * zero.axes.x;
    const bool stays_on_axis = MODL_ask_rules(feature).positioned == MODL_by_rims;
    if (!stays_on_axis) zero.origin = zero.origin + VEC3_dot(way, zero.axes.y) * zero.axes.y;
    return zero;
}

void MODL_placement::stay_there(MODL_feature* feature, Math::Transform from, const MODL_place_s& numbers_there) {
    from.origin = from.origin - numbers_there.x * from.axes.x - numbers_there.y * from.axes.y;
    feature->m_carrier = from.inverse()(ask_begin(feature));
    feature->m_is_adopted = true;
}

// ---- Files of former versions ----
static bool counts_from_beside(const MODL_feature* feature, const Math::Vector3& axis) {
    constexpr double noise = 1e-6;
    const Math::Point3 corner = MODL_placement::ask_carrying_feature(feature)->GetStart().origin;
    return std::abs(VEC3_dot(MODL_placement::ask_zero(feature).origin - corner, axis)) >= noise;
}
// As "hole3_x + 30": that number was written anew when the boss of that hole moved.
static bool counts_on_place_elsewhere(const MODL_feature* feature, const EXP_generic* formula) {
    for (const EXP_generic* used : formula->GetUsed())
        for (const FEATURE_RECORD* record : EXP_ask_features_of_exp(used)) {
            const auto* owner = dynamic_cast<const MODL_feature*>(record);
            const bool is_place = owner && MODL_ask_rules(owner).stands_on == MODL_on_face &&
                                  (owner->GetExpression("x") == used || owner->GetExpression("y") == used);
            if (is_place &&
                MODL_placement::ask_carrying_feature(owner) != MODL_placement::ask_carrying_feature(feature))
                return true;
        }
    return false;
}
static bool is_misleading(const MODL_feature* feature, const char* role, const Math::Vector3& axis) {
    const EXP_generic* number = feature->GetExpression(role);
    return counts_from_beside(feature, axis) || (number && counts_on_place_elsewhere(feature, number));
}
bool MODL_placement::adopt_older(MODL_feature* feature) {
    if (feature->m_is_adopted || MODL_ask_rules(feature).stands_on != MODL_on_face) return false;
    feature->m_on_several = feature->m_bosses->size() > 1;
    const MODL_feature* carrying = ask_carrying_feature(feature);
    if (!carrying || !carrying->m_start->scale || !feature->m_start->scale) return false;
    const MODL_place_s& noted = feature->m_place;  // as it was built; the oldest files don't have that
    const bool has_noted = feature->m_says_place || feature->m_beside.get();
    const auto ask = [&](const char* role, double built) {
        return has_noted ? built : feature->GetParameter(role).value_or(built);
    };
    stay_there(feature, feature->m_start, {.x = ask("x", noted.x), .y = ask("y", noted.y)});
    const Math::Transform begin = ask_begin(feature);
    std::vector<std::string> otherwise;
    for (const auto& [role, axis] : numbers) {
        const Math::Vector3& own = feature->m_start->axes.*axis;
        if (is_misleading(feature, role, own) || MODL_runs_back(Math::to_zelt(begin.inverse()(own))))
            otherwise.emplace_back(role);
    }
    feature->m_counts_otherwise = otherwise;
    return true;
}
void MODL_placement::tell_older_formulas(const MODL_feature* feature) {
    const std::vector<std::string> otherwise = feature->m_counts_otherwise;
    if (otherwise.empty() || !ask_carrying_feature(feature)) return;
    for (const auto& [role, axis] : numbers)
        if (const EXP_generic* expression = feature->GetExpression(role);
            EXP_is_formula(expression) && std::ranges::count(otherwise, role) &&
            is_misleading(feature, role, feature->m_start->axes.*axis))
            MODL_when_counting_otherwise().tell(expression->tag());
}

void MODL_placement::take_typed(MODL_feature* feature, const EXP_generic* typed) {
    if (feature->m_counts_otherwise->empty() || !EXP_is_formula(typed) || !ask_carrying_feature(feature)) return;
    for (const auto& [role, axis] : numbers) {
        if (feature->GetExpression(role) != typed) continue;
        if (!std::erase(feature->m_counts_otherwise.edit(), role)) continue;
        const Math::Vector3 along = ask_begin(feature).inverse()(feature->m_start->axes.*axis);
        Math::Transform from = feature->m_carrier->inverse();  // as the carrier sees it
        from.origin = from.origin - VEC3_dot(from.origin - Math::Point3(), along) * along;
        if (MODL_runs_back(Math::to_zelt(along)))
            for (Math::Vector3* own : {&from.axes.x, &from.axes.y, &from.axes.z})
                *own = *own - 2 * VEC3_dot(*own, along) * along;
        if (from.inverse() == feature->m_carrier) continue;
        feature->m_carrier = from.inverse();
        feature->m_moves = feature->m_moves + 1;
    }
}
