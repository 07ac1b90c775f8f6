// A body may be folded by several angles, as a ladder in three sections. Where these add up to 0, it lies as it did at
// first, but elsewhere, and its axes don't tell. So a place by formula knows how the body was folded when it began to
// count, and goes on counting as if the body still were.
#include <algorithm>
#include <utility>

#include "featureops/movers.h"
#include "featureops/pivot.h"
#include "modelstore/exp_text.h"

using namespace QDS;

// What only says how far it stands from another place counts as that does, and a mere number is a place in the part
// where the body lies as it did. An angle that is in the formula takes the place along by that.
std::optional<MODL_folded> MODL_placement::ask_folded(const MODL_feature* feature, const std::string& role,
                                                      Model* model) {
    const EXP_generic* expression = feature->GetExpression(role);
    if (!EXP_is_formula(expression)) return {};
    for (const MODL_leader_s& leader : MODL_ask_leaders(feature, role))
        if (ask_place_carrier(leader.feature) == ask_place_carrier(feature))
            return ask_folded(leader.feature, leader.role, model);
    const auto noted = feature->m_folded->find(role);
    if (noted == feature->m_folded->end()) return {};
    MODL_folded folded = noted->second;
    for (auto& [turning, axes] : folded) axes = feature->GetOrigin()(axes);
    const MODL_feature* carrying = ask_carrying_feature(feature);
    std::vector<const MODL_feature*> below = MODL_ask_all_turning(carrying);
    std::ranges::sort(below, FREC_earlier());
    if (!below.empty() && MODL_ask_pivot(carrying, below.back()))
        below.pop_back();  // by which the body lies as it does
    for (const MODL_feature* turning : below)
        if (turning->GetPart() == feature->GetPart() && MODL_is_place_by_angle(feature, role, turning))
            folded[turning->GetNumber()] =
                model ? MODL_to_transform(model->step_of(const_cast<MODL_feature*>(turning)).start).axes
                      : turning->m_start->axes;
    return folded;
}
static MODL_folded see_from_origin(const MODL_feature* feature, MODL_folded folded) {
    for (auto& [turning, axes] : folded) axes = feature->GetOrigin().inverse()(axes);
    return folded;
}

// Of a new one, which may count as another one does.
void MODL_placement::note_folded(MODL_feature* feature, const MODL_feature* other, const MODL_feature* carrying) {
    if (other) {
        std::map<std::string, MODL_folded> all = other->m_folded;
        for (auto& [role, folded] : all) {
            for (auto& [turning, axes] : folded) axes = other->GetOrigin()(axes);
            folded = see_from_origin(feature, std::move(folded));
        }
        feature->m_folded = std::move(all);
        return;
    }
    const std::optional<MODL_folded> folded = carrying ? MODL_ask_folded(carrying) : std::nullopt;
    if (!folded || folded->empty()) return;
    const MODL_folded seen = see_from_origin(feature, *folded);
    feature->m_folded = std::map<std::string, MODL_folded>{{"x", seen}, {"y", seen}};
}
// A new formula goes on counting as the former one did, whatever has turned since. One that takes the place of a number
// counts as that does.
void MODL_placement::note_folded_for_formula(MODL_feature* feature, const std::string& role,
                                             const MODL_feature* carrying) {
    const bool goes_on = std::ranges::count(feature->m_by_formula.get(), role) && feature->m_folded->contains(role);
    if (goes_on || !EXP_is_formula(feature->GetExpression(role)) || !feature->m_carrier->scale) return;
    std::optional<MODL_folded> folded = MODL_ask_folded(carrying);
    if (!folded || folded->empty()) return;
    const Math::Matrix3 &then = ask_carrier_then(feature).axes, &now = carrying->m_start->axes;
    if (VEC3_mag(then.x - now.x) + VEC3_mag(then.z - now.z) > 1e-9) {
        if (!MODL_ask_origin_then(carrying, then)) return;
        folded = MODL_ask_unfolded(carrying);
    }
    std::map<std::string, MODL_folded> all = feature->m_folded;
    all[role] = see_from_origin(feature, *folded);
    if (all != feature->m_folded.get()) feature->m_folded = std::move(all);
}

std::optional<double> MODL_placement::ask_gone_by_formula(const MODL_feature* feature, const std::string& role,
                                                          const MODL_feature* carrying, const Math::Vector3& axis,
                                                          Model* model) {
    const std::optional<MODL_folded> folded = ask_folded(feature, role, model);
    const Math::Transform then = ask_carrier_then(feature);
    const auto origin = folded ? MODL_ask_origin_then(carrying, then.axes, *folded, model) : std::nullopt;
    return origin ? std::optional(VEC3_dot(*origin - then.origin, axis)) : std::nullopt;
}

bool MODL_placement::knows_way_when_folded(const MODL_feature* feature, const std::string& role,
                                           const MODL_feature* carrying, const Math::Vector3& axis) {
    if (!ask_gone_by_formula(feature, role, carrying, axis)) return false;
    const MODL_anchor_s anchor = MODL_ask_anchor(feature, role, axis);
    if (!anchor.feature || MODL_is_fixed(anchor, axis)) return true;
    return MODL_unfold(anchor.feature, *ask_folded(feature, role, nullptr)).has_value();
}
// How far the body has gone since the last update beside what takes its feature along. None where that isn't clear.
std::optional<Math::Vector3> MODL_placement::ask_way_unfolded(const MODL_feature* feature, const std::string& role,
                                                              const MODL_feature* carrying,
                                                              const MODL_anchor_s& anchor) {
    const std::optional<MODL_folded> folded = ask_folded(feature, role, nullptr),
                                     folded_now = ask_folded(feature, role, &m_model);
    if (!folded || !folded_now) return {};
    const auto ask_pivot = [](const MODL_feature* one, Model* model) {
        return MODL_ask_pivot(one, MODL_ask_nearest_turning(one), model).value_or(Math::Point3());
    };
    const auto ask_end = [&](const MODL_anchor_s& one, const Math::Transform& start,
                             Model* model) -> std::optional<Math::Point3> {
        if (!one.measured) return start.origin;
        // Which these don't move. Both times by the place in the body that it has now, since the formulas that say it
        // have their new values already.
        if (one.counts_on_sizes) return start(ask_pivot(one.feature, &m_model));
        const RM_entity* piece = one.measured->GetTarget();
        const Zelt::Shape shape = model ? shape_before(piece, feature) : piece->GetShape();
        return shape ? std::optional(one.measured->LocateTarget(shape)) : std::nullopt;
    };
    const auto ask_way = [&](const MODL_anchor_s& one) -> std::optional<Math::Vector3> {
        if (!one.feature || !one.feature->m_start->scale) return Math::Vector3();
        const Math::Transform start = one.feature->m_start, turned = start_now(one.feature);
        const auto end = ask_end(one, start, nullptr), end_now = ask_end(one, turned, &m_model);
        const auto before = MODL_unfold(one.feature, *folded), now = MODL_unfold(one.feature, *folded_now, &m_model);
        if (!end || !end_now || !before || !now) return {};
        const Math::Vector3 way = (*now)(turned.inverse()(*end_now)) - (*before)(start.inverse()(*end));
        if (!one.counts_on_angle) return way;
        const Math::Vector3 reach = start.inverse()(*end - start(ask_pivot(one.feature, nullptr)));
        return way - (turned(reach) - start(reach));  // the formula says that itself
    };
    const auto by_body = ask_way({carrying}), by_anchor = by_body ? ask_way(anchor) : std::nullopt;
    return by_anchor ? std::optional(*by_body - *by_anchor) : std::nullopt;
}
