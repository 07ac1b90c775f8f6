#include "featureops/meaning.h"

#include <algorithm>
#include <cmath>

#include "corebase/om_cast.h"
#include "featureops/missed.h"
#include "featureops/moved_twice.h"
#include "featureops/movers.h"
#include "featureops/pivot.h"
#include "featureops/placing.h"
#include "featureops/sizes.h"
#include "modelstore/exp_text.h"
#include "modelstore/update_outcome.h"
#include "modelstore/update_undone.h"
#include "numerix/to_zelt.h"

using namespace QDS;
using namespace Placing;

bool MODL_feature::StandsByFormula(const std::string& role) const {
    const EXP_generic* expression = GetExpression(role);
    const bool did_so = std::ranges::count(m_by_formula.get(), role);
    const MODL_feature* boss = m_says_place ? MODL_placement::ask_boss(this) : nullptr;
    if (role == "angle")
        return (did_so && (EXP_is_formula(GetExpression("x")) || EXP_is_formula(GetExpression("y")))) ||
               (boss && boss->StandsByFormula(role));
    if (boss) return expression && !MODL_placement::goes_along(this, role);
    return EXP_is_formula(expression) && (did_so || MODL_counts_on_place(this, role));
}

static bool says_place(const MODL_feature* feature, const std::string& role, const Math::Vector3& axis) {
    return EXP_is_formula(feature->GetExpression(role)) && MODL_counts_on_way(feature, role, axis, false);
}
// What only has to do with the body's way, and has no effect on that as the formula is written, doesn't make it a place
// in the part. In a body that turns, it does.
static bool begins_to_stand(const MODL_feature* feature, const std::string& role, const Math::Vector3& axis) {
    return feature->StandsByFormula("angle") || MODL_counts_on_way(feature, role, axis, true);
}
bool MODL_meaning::is_new_place(const MODL_feature* feature, const std::string& role, const Math::Vector3& axis) {
    const EXP_generic* expression = feature->GetExpression(role);
    return expression && UPDATE_ask_new_changed_flags(expression->tag()).ToInt() & UPDATE_formula_change &&
           says_place(feature, role, axis) && begins_to_stand(feature, role, axis);
}
bool MODL_meaning::is_held_in_part(const MODL_feature* feature, const std::string& role, const Math::Vector3& axis,
                                   const MODL_feature* carrying) {
    const auto uses_angle = [&](const PlaceNumber& one) { return counts_on_angle(feature, one.role, carrying, false); };
    return says_place(feature, role, axis) ||
           (EXP_is_formula(feature->GetExpression(role)) && std::ranges::any_of(place_numbers, uses_angle));
}

// In a turned body its numbers count as if that weren't.
bool MODL_meaning::has_been_carried(const MODL_feature* feature, const MODL_feature* carrying,
                                    const Math::Vector3& axis) {
    if (!feature->m_carrier->scale || !carrying->m_start->scale) return false;
    const Math::Transform then = feature->GetOrigin()(feature->m_carrier), now = carrying->m_start;
    return are_parallel(then.axes, now.axes) && std::abs(VEC3_dot(now.origin - then.origin, axis)) > noise_of_numbers;
}
static void tell_moved_twice(const MODL_feature* feature) {
    UPDATE_tell_outcome(feature->tag(), [tag = feature->tag()] { MODL_when_moved_twice().tell(tag); });
}
// A number may be written anew for what the body has done, but isn't while the model is delayed.
void MODL_meaning::tell_if_not_there(const MODL_feature* feature, const std::string& role) {
    const auto tell = [tag = feature->tag(), role, typed = MODL_ask_length(*feature->GetExpression(role))] {
        const auto* feature = OM_cast_tag<MODL_feature>(tag);
        const EXP_generic* place = feature ? feature->GetExpression(role) : nullptr;
        if (!place) return;
        const double says = MODL_ask_length(*place), stands = says + MODL_placement::ask_way_from_typed(feature, role);
        if (std::abs(stands - (EXP_is_formula(place) ? says : typed)) > noise_of_numbers)
            MODL_when_taken_along().tell(tag, place, stands, true);
    };
    if (feature->m_start->scale) UPDATE_tell_outcome(feature->tag(), tell, role == "x" ? "x" : "y");
}
bool MODL_meaning::is_noted(const MODL_feature* feature, const std::string& meaning) {
    return std::ranges::count(feature->m_by_formula.get(), meaning);
}
void MODL_meaning::note(MODL_feature* feature, const std::string& meaning, bool holds) {
    if (is_noted(feature, meaning) == holds) return;
    if (holds)
        feature->m_by_formula.edit().push_back(meaning);
    else
        std::erase(feature->m_by_formula.edit(), meaning);
}
static std::string as_place_in_body(const std::string& role) { return role + " in body"; }
static std::string as_place_in_part(const std::string& role) { return role + " in part"; }
static std::string as_place_on_ground(const std::string& role) { return role + " on ground"; }
static std::string as_place_from_pivot(const std::string& role) { return role + " from pivot"; }
static std::string as_place_of_another_part(const std::string& role) { return role + " of another part"; }
bool MODL_meaning::is_place_in_part(const MODL_feature* feature, const std::string& role) {
    return is_noted(feature, as_place_in_part(role));
}
bool MODL_meaning::is_place_on_ground(const MODL_feature* feature, const std::string& role) {
    return is_noted(feature, as_place_on_ground(role));
}
bool MODL_meaning::is_place_in_body(const MODL_feature* feature, const std::string& role) {
    return is_noted(feature, as_place_in_body(role));
}
bool MODL_meaning::is_place_from_pivot(const MODL_feature* feature, const std::string& role) {
    return is_noted(feature, as_place_from_pivot(role));
}
bool MODL_meaning::is_place_of_closed_part(const MODL_feature* feature, const std::string& role) {
    return is_noted(feature, as_place_of_another_part(role)) &&
           Movers::use_closed_part(Movers::with_all_used({feature->GetExpression(role)}));
}
void MODL_meaning::note_place_of_another_part(MODL_feature* feature, const std::string& role) {
    const Movers::Expressions counted = Movers::with_all_used({feature->GetExpression(role)});
    note(feature, as_place_of_another_part(role),
         Movers::use_another_part(counted, feature->GetPart()) && MODL_counts_on_place(feature, role));
}
// Its number counts in the face as that lies now. One that is closer to the former number, which shows how the body lay
// when the feature was put there, goes on from that.
bool MODL_meaning::says_place_in_face(const MODL_feature* feature, const std::string& role) {
    if (!feature->m_says_place || !feature->m_start->scale || !MODL_counts_from_pivot(feature, role)) return false;
    const PlaceNumber& place = place_numbers[role == "y"];
    const Math::Transform& start = feature->m_start;
    const double stands = VEC3_dot(start.origin - feature->GetOrigin().origin, start.axes.*place.along),
                 former = feature->m_place.get().*place.number, says = MODL_ask_length(*feature->GetExpression(role));
    return std::abs(says - stands) < std::abs(says - former) + noise_of_numbers;
}
// Whether its formula is a place in the part or in the body, as things stand.
void MODL_meaning::note_meaning(MODL_feature* feature, const std::string& role, const Math::Vector3& axis,
                                bool may_begin_to_stand) {
    note(feature, as_place_in_body(role), false);  // by which the anchor would go
    const bool has_formula = EXP_is_formula(feature->GetExpression(role)),
               shares = has_formula && MODL_ask_anchor(feature, role, axis) !=
                                           MODL_anchor_s{MODL_placement::ask_carrying_feature(feature)},
               stands_by_it = shares && begins_to_stand(feature, role, axis),
               is_in_part = stands_by_it && may_begin_to_stand && !MODL_counts_on_place(feature, role);
    // Where nothing is shared, the body may count on the new formula's size only a step later.
    if (!has_formula || (shares && !stands_by_it))
        note(feature, role, false);
    else if (is_in_part)
        note(feature, role, true);
    note(feature, as_place_in_body(role), shares && !stands_by_it);
    note(feature, as_place_on_ground(role), is_in_part && MODL_is_fixed(MODL_ask_anchor(feature, role, axis), axis));
    note(feature, as_place_in_part(role), is_in_part);
    note(feature, as_place_from_pivot(role), has_formula && says_place_in_face(feature, role));
}
// A new one lies in its face as that was picked.
static Math::Matrix3 ask_axes(const MODL_feature* feature) {
    const std::vector<MODL_reference_s> on = feature->GetReferences();
    if (feature->GetStart().scale || on.empty()) return feature->GetStart().axes;
    const Zelt::Shape face = static_cast<const RM_entity*>(on.front().object)->GetShape();
    const Zelt::Result<Zelt::Frame> plane = MODL_ask_frame_on(feature->GetType(), face);
    return plane ? Math::to_matrix(*plane) : Math::Matrix3();
}
void MODL_meaning::note_formula(MODL_feature* feature, const EXP_generic* written) {
    for (const RPO_dimension* dimension : MODL_placement::ask_driving(feature))
        if (dimension->GetExpression() == written && dimension->LacksTarget() && feature->m_built)
            MODL_note_lost_target(feature->tag(), true);  // who writes it hears again that it holds nothing
    const MODL_feature* carrying = MODL_placement::ask_carrying_feature(feature);
    if (MODL_ask_rules(feature).stands_on != MODL_on_face || !carrying) return;
    for (const PlaceNumber& place : place_numbers)
        if (feature->GetExpression(place.role) == written) note_formula_for(feature, place, carrying);
}
void MODL_meaning::note_formula_for(MODL_feature* feature, const PlaceNumber& place, const MODL_feature* carrying) {
    const auto& [role, along, number] = place;
    const EXP_generic* written = feature->GetExpression(role);
    const Math::Vector3 turned = ask_axes(feature).*along;
    const Math::Vector3 axis =
        feature->GetOrigin()(ask_unturned(feature, turned, carrying->m_start, feature->m_carrier));
    // Who counts on another feature's place always does, and needs no note, which would build the body anew.
    const bool was_noted =
        is_place_in_body(feature, role) || MODL_counts_on_place(feature, role) || is_noted(feature, role);
    note_place_of_another_part(feature, role);
    if (was_noted && !feature->m_start->scale) return;  // a new copy, which stands as the original does
    tell_if_not_there(feature, role);
    MODL_placement::note_folded_for_formula(feature, role, carrying);
    const bool is_beside = MODL_placement::note_beside_neighbours(feature, role, carrying, axis);
    if (is_beside) {
        // What counts from the other end does so by its numbers of now.
        auto gone = MODL_placement::ask_gone_by_formula(feature, role, carrying, axis);
        if (!gone) gone = ask_gone(carrying, axis, carrying->m_start, MODL_placement::ask_carrier_then(feature));
        set_number(&feature->m_left, number, gone.value_or(0));
        feature->m_moves = feature->m_moves + 1;  // its number may be the same as before
    } else {
        note_place(feature, place, carrying, turned, axis);
    }
    if (is_beside || EXP_is_formula(written))
        for (const auto& follower : MODL_placement::ask_followers(feature, written))
            note_follower(follower.feature, *follower.place);
    note_angle(feature, carrying);
}
void MODL_meaning::note_place(MODL_feature* feature, const PlaceNumber& place, const MODL_feature* carrying,
                              const Math::Vector3& turned, const Math::Vector3& axis) {
    const auto& [role, along, number] = place;
    if (is_new_place(feature, role, axis)) {
        // What it leaves out carries the feature only from now on.
        const Math::Point3 before = feature->m_carrier->origin;
        if (!leave_carrier(feature, role, carrying, turned)) tell_moved_twice(feature);
        set_number(&feature->m_left, number, 0);
        // Its number may be the same as before.
        if (VEC3_mag(feature->m_carrier->origin - before) > noise_of_places) feature->m_moves = feature->m_moves + 1;
    } else if (!feature->m_says_place && EXP_is_formula(feature->GetExpression(role)) &&
               has_been_carried(feature, carrying, axis)) {
        tell_moved_twice(feature);
    }
    const bool stood_by_it = is_noted(feature, role);
    note_meaning(feature, role, axis, true);
    if (stood_by_it && !feature->StandsByFormula(role)) leave_what_is_held(feature, carrying, number, axis);
}
// What it counts on has got a formula itself. It stands by that, too, where it stands as it says.
void MODL_meaning::note_follower(MODL_feature* feature, const PlaceNumber& place) {
    const MODL_feature* carrying = MODL_placement::ask_carrying_feature(feature);
    const Math::Vector3 axis = feature->GetOrigin()(
        ask_unturned(feature, feature->m_start->axes.*place.along, carrying->m_start, feature->m_carrier));
    if (feature->m_says_place && !MODL_placement::is_beside_neighbours(feature, place.role))
        note_meaning(feature, place.role, axis, !has_been_carried(feature, carrying, axis));
}
bool MODL_meaning::counts_on_angle(const MODL_feature* feature, const std::string& role, const MODL_feature* carrying,
                                   bool by_sizes) {
    const EXP_generic* expression = feature->GetExpression(role);
    return EXP_is_formula(expression) &&
           std::ranges::any_of(MODL_ask_all_turning(carrying), [&](const MODL_feature* turning) {
               // What is in a side of the body can't stay as that turns.
               return MODL_turns_in_face(feature, turning) && MODL_is_place_by_angle(feature, role, turning, by_sizes);
           });
}
// Where a number counts on an angle that turns the body, both are places in the part, and the feature doesn't turn
// along by itself.
void MODL_meaning::note_angle(MODL_feature* feature, const MODL_feature* carrying) {
    if (!feature->m_start->scale || !feature->m_carrier->scale) return;
    const auto says_place = [&](const PlaceNumber& place) {
        return !MODL_placement::is_beside_neighbours(feature, place.role) &&
               counts_on_angle(feature, place.role, carrying);
    };
    const bool did_stay = is_noted(feature, "angle"), stays = std::ranges::any_of(place_numbers, says_place);
    note(feature, "angle", stays);
    if (did_stay || !stays) return;
    for (const PlaceNumber& place : place_numbers) MODL_placement::forget_neighbours(feature, place.role);
    begin_to_count_in_part(feature, carrying);
}
void MODL_meaning::begin_to_count_in_part(MODL_feature* feature, const MODL_feature* carrying) {
    const std::optional<Zelt::Frame> plane = ask_plane_in_part(feature);
    if (!plane || are_parallel(feature->m_start->axes, Math::to_matrix(*plane))) return;
    // The body has turned since. What no formula says stays where it is.
    const MODL_place_s stands = ask_spot(to_zelt(feature->m_start).origin, *plane);
    Math::Point3 origin = carrying->m_start->origin;
    for (const auto& [role, along, number] : place_numbers) {
        const Math::Vector3 axis = Math::to_matrix(*plane).*along;
        if (!is_held_in_part(feature, role, axis, carrying))
            origin = origin - (stands.*number - feature->m_place.get().*number) * axis;
    }
    feature->m_start = {feature->m_start->origin, Math::to_matrix(*plane)};  // by which the update goes on to count
    feature->m_carrier = MODL_placement::seen_from_origin(feature, {origin, carrying->m_start->axes});
    feature->m_left = MODL_place_s();
    feature->m_moves = feature->m_moves + 1;
    for (FEATURE_RECORD* child : feature->GetChildren()) {
        auto* standing = dynamic_cast<MODL_feature*>(child);
        const bool counts_by_it = standing && standing->m_says_place && standing->m_carrier->scale &&
                                  MODL_placement::ask_boss(standing) == feature;
        if (counts_by_it) begin_to_count_in_part(standing, feature);
    }
}
// A formula counts from what is held along its axis, a number from the feature's own place.
void MODL_meaning::leave_what_is_held(MODL_feature* feature, const MODL_feature* carrying, double MODL_place_s::*number,
                                      const Math::Vector3& axis) {
    const MODL_feature* turning = MODL_ask_turning(carrying);
    const Math::Transform then = feature->GetOrigin()(feature->m_carrier), now = carrying->m_start;
    if (!turning || !feature->m_start->scale || !MODL_is_steady(carrying, turning, axis)) return;
    const auto held = ask_gone(carrying, axis, now, then),
               own = ask_gone(carrying, axis, now, then, nullptr, feature->m_start->origin);
    if (held && own) set_number(&feature->m_left, number, feature->m_left.get().*number + *own - *held);
}
// As if it had been put there only now, where the number says.
bool MODL_meaning::leave_carrier(MODL_feature* feature, const std::string& role, const MODL_feature* carrying,
                                 const Math::Vector3& axis) {
    const Math::Transform &noted = feature->m_carrier, &carrier = carrying->m_start;
    if (!noted.scale || !carrier.scale) return true;
    const Math::Vector3 unturned = noted(carrier.inverse()(axis)), put = feature->GetOrigin()(unturned);
    const MODL_feature* turning = MODL_ask_turning(carrying);
    const bool is_steady = turning && MODL_is_steady(carrying, turning, put);
    auto gone = MODL_placement::ask_gone_by_formula(feature, role, carrying, put);
    if (!gone)
        gone = ask_gone(carrying, put, carrier, feature->GetOrigin()(noted), nullptr,
                        is_steady ? std::nullopt : std::optional(feature->m_start->origin));
    if (gone) MODL_placement::catch_up(feature, unturned, *gone);
    return gone.has_value();
}
