// A formula that uses the numbers of others in the same face says how far from these its feature stands. That holds
// whatever has moved, turned or folded the body, and whatever their numbers say by then: the feature stands where it
// would if they counted as its own numbers do. So it is worked out anew at each update, from where they stand.
#include <algorithm>
#include <cmath>

#include "featureops/meaning.h"
#include "featureops/movers.h"
#include "featureops/sizes.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_text.h"
#include "modelstore/unit.h"

using namespace QDS;

constexpr double noise = 1e-6;

// Along the formulas, up to the next features whose numbers are among them.
template <class AskNext>
static std::vector<MODL_leader_s> find_nearest(const MODL_feature* feature, const EXP_generic* from,
                                               const AskNext& ask_next) {
    std::vector<MODL_leader_s> found;
    std::set<const EXP_generic*> reached{from};
    for (std::vector waiting{from}; !waiting.empty();) {
        const EXP_generic* last = waiting.back();
        waiting.pop_back();
        for (const EXP_generic* next : ask_next(last)) {
            if (!reached.insert(next).second) continue;
            const std::size_t known = found.size();
            for (const FEATURE_RECORD* owner : EXP_ask_features_of_exp(next))
                if (const auto* other = dynamic_cast<const MODL_feature*>(owner); other && other != feature)
                    for (const char* role : {"x", "y"})
                        if (other->GetExpression(role) == next) found.push_back({other, next, role});
            if (found.size() == known) waiting.push_back(next);
        }
    }
    return found;
}
std::vector<MODL_leader_s> MODL_placement::ask_neighbours(const MODL_feature* feature, const std::string& role) {
    const EXP_generic* place = feature->GetExpression(role);
    return place ? find_nearest(feature, place, EXP_ask_all_used) : std::vector<MODL_leader_s>();
}
// One may have been moved behind the other since the formula was written, or that may have got others into it.
static bool is_neighbour(const MODL_feature* one, const MODL_feature* feature) {
    return FREC_earlier()(one, feature) &&
           MODL_placement::ask_carrying_feature(one) == MODL_placement::ask_carrying_feature(feature);
}
std::vector<MODL_feature*> MODL_placement::ask_whom_beside(const MODL_feature* feature) {
    std::vector<MODL_feature*> whom;
    for (const char* role : {"x", "y"})
        if (is_beside_neighbours(feature, role))
            for (const MODL_leader_s& one : ask_neighbours(feature, role))
                if (is_neighbour(one.feature, feature)) whom.push_back(const_cast<MODL_feature*>(one.feature));
    return whom;
}
std::vector<MODL_feature*> MODL_placement::ask_beside(const MODL_feature* feature) {
    std::vector<MODL_feature*> beside;
    if (MODL_ask_rules(feature).stands_on != MODL_on_face) return beside;
    for (const char* role : {"x", "y"})
        if (const EXP_generic* place = feature->GetExpression(role))
            for (const MODL_leader_s& one : find_nearest(feature, place, EXP_ask_all_users))
                if (is_beside_neighbours(one.feature, one.role) && is_neighbour(feature, one.feature))
                    beside.push_back(const_cast<MODL_feature*>(one.feature));
    return beside;
}
std::optional<double> MODL_placement::ask_length_with(const MODL_feature* feature, const std::string& role,
                                                      const AskNumber& ask_number) {
    const EXP_generic* expression = feature->GetExpression(role);
    const std::string unit = PART_ask_units(feature->GetPart()->tag()) == PART_english ? "[in]" : "[mm]";
    EXP_values values;
    for (const MODL_leader_s& leader : ask_neighbours(feature, role))
        if (const std::optional<double> number = ask_number(leader))
            values[leader.number] =
                EXP_ask_value_if_edited(leader.number, write_number(*number) + unit, leader.number->GetUnit());
    if (values.empty()) return {};
    return MODL_ask_length(*expression, EXP_ask_value_with(expression, &values));
}

static std::string as_beside_neighbours(const std::string& role) { return role + " beside neighbours"; }
bool MODL_placement::is_beside_neighbours(const MODL_feature* feature, const std::string& role) {
    return std::ranges::count(feature->m_by_formula.get(), as_beside_neighbours(role));
}
// "m_left" is how much further than its number it stands by them. So what carries it may go on by its number when they
// are deleted, or that is typed.
double MODL_placement::ask_way_by_neighbours(const MODL_feature* feature, const std::string& role) {
    const MODL_feature* carrying = ask_carrying_feature(feature);
    const Math::Transform taken_along = start_now(carrying)(carrying->m_start->inverse())(feature->m_start);
    const auto ask_number = [&](const MODL_leader_s& leader) -> std::optional<double> {
        if (!is_neighbour(leader.feature, feature)) return {};
        const PlaceNumber& place = place_numbers[leader.role == "y"];
        const double left = is_beside_neighbours(feature, place.role) ? feature->m_left.get().*place.number : 0;
        const Math::Vector3 way = start_now(leader.feature).origin - taken_along.origin;
        return feature->m_place.get().*place.number + left + VEC3_dot(way, taken_along.axes.*place.along);
    };
    const auto ask_own_number = [&](const MODL_leader_s& leader) {
        return is_neighbour(leader.feature, feature) ? std::optional(MODL_ask_length(*leader.number)) : std::nullopt;
    };
    const auto length = ask_length_with(feature, role, ask_number);
    // Worked out likewise: in a part that is opened partly, the formula's value waits, though others' sizes are new.
    const auto by_numbers = ask_length_with(feature, role, ask_own_number);
    const PlaceNumber& own = place_numbers[role == "y"];
    return length && by_numbers ? feature->m_left.get().*own.number - *length + *by_numbers : 0;
}
void MODL_placement::note_way_by_neighbours(MODL_feature* feature) {
    const Math::Transform& before = feature->m_carrier;
    const Math::Vector3 way = before.origin - m_model.noted_of(feature).origin;
    MODL_place_s left = feature->m_left;
    for (const auto& [role, along, number] : place_numbers)
        if (is_beside_neighbours(feature, role))
            left.*number +=
                VEC3_dot(way, before(ask_carrying_feature(feature)->m_start->inverse()(feature->m_start->axes.*along)));
    if (left.x != feature->m_left->x || left.y != feature->m_left->y) feature->m_left = left;
}

bool MODL_placement::counts_from_neighbours(const MODL_feature* feature, const std::string& role,
                                            const Math::Vector3& axis) try {
    const std::vector<MODL_leader_s> neighbours = ask_neighbours(feature, role);
    const auto is_in_same_face = [&](const MODL_leader_s& one) {
        return is_neighbour(one.feature, feature) && one.feature->m_start->scale &&
               !one.feature->StandsByFormula("angle") &&
               VEC3_mag(one.feature->m_start->axes.z - feature->m_start->axes.z) < noise;
    };
    if (neighbours.empty() || !std::ranges::all_of(neighbours, is_in_same_face)) return false;
    const auto ask_further = [](const MODL_leader_s& one) { return std::optional(MODL_ask_length(*one.number) + 1); };
    const double further =
        *ask_length_with(feature, role, ask_further) - MODL_ask_length(*feature->GetExpression(role));
    if (std::abs(further - 1) < noise) return true;
    // It counts from the other end, say, and so by what their numbers are.
    const MODL_feature* body = ask_place_carrier(feature);
    const auto is_number = [](const MODL_leader_s& one) { return !EXP_is_formula(one.number); };
    return MODL_ask_anchor(feature, role, axis, body) == MODL_anchor_s{body} &&
           std::ranges::all_of(neighbours, is_number);
} catch (const Zelt::Failure&) { return false; }  // it comes to no length with other numbers
bool MODL_placement::note_beside_neighbours(MODL_feature* feature, const std::string& role,
                                            const MODL_feature* carrying, const Math::Vector3& axis) {
    const bool is_beside = feature->m_says_place && feature->m_start->scale && feature->m_carrier->scale &&
                           !MODL_meaning::counts_on_angle(feature, role, carrying, false) &&
                           !MODL_meaning::counts_on_angle(feature, role == "x" ? "y" : "x", carrying) &&
                           counts_from_neighbours(feature, role, axis);
    if (!is_beside) {
        forget_neighbours(feature, role);
        return false;
    }
    std::vector<std::string> meanings = feature->m_by_formula.get();
    std::erase_if(meanings, [&](const std::string& one) { return one.starts_with(role); });
    meanings.push_back(as_beside_neighbours(role));
    if (meanings != feature->m_by_formula.get()) feature->m_by_formula = meanings;
    return true;
}
void MODL_placement::forget_neighbours(MODL_feature* feature, const std::string& role) {
    if (!is_beside_neighbours(feature, role)) return;
    std::erase(feature->m_by_formula.edit(), as_beside_neighbours(role));
    MODL_place_s left = feature->m_left;
    left.*place_numbers[role == "y"].number = 0;
    feature->m_left = left;
}
