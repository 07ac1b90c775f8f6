// What "x" and "y" count from. A mere number is written anew as its feature goes along with the body, and those that
// count on it follow. A formula stays, so the feature may come to stand beside what it says.
#include <algorithm>
#include <cmath>
#include <iterator>
#include <set>
#include <utility>

#include "corebase/om_cast.h"
#include "featureops/meaning.h"
#include "featureops/moved_twice.h"
#include "featureops/movers.h"
#include "featureops/pivot.h"
#include "featureops/placing.h"
#include "featureops/sizes.h"
#include "featureops/way_back.h"
#include "modelstore/exp_edit.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_queries.h"
#include "modelstore/exp_text.h"
#include "modelstore/exp_units.h"
#include "modelstore/unit.h"
#include "modelstore/update_outcome.h"
#include "numerix/to_zelt.h"
#include "zelt/lineage.h"

using namespace QDS;
using namespace Placing;

static void tell_back_there(const MODL_feature* feature, const EXP_generic* number) {
    UPDATE_tell_outcome(number->tag(), [feature = feature->tag(), number = number->tag()] {
        const auto* place = OM_cast_tag<EXP_generic>(number);
        if (place && OM_cast_tag<MODL_feature>(feature)) MODL_when_left_body().tell(feature, place, false);
    });
}
// To be taken for the place, as while the model is delayed.
static bool is_waiting(const MODL_feature* feature, const MODL_placement::PlaceNumber& place) {
    const double built = feature->GetPlace().*place.number;
    return std::abs(MODL_ask_length(*feature->GetExpression(place.role)) - built) > noise_of_numbers &&
           MODL_placement::goes_along(feature, place.role);
}
double MODL_placement::ask_way_beside(const MODL_feature* feature, const EXP_generic* expression) {
    const MODL_feature* carrying = ask_carrying_feature(feature);
    const auto place = std::ranges::find_if(
        place_numbers, [&](const PlaceNumber& one) { return feature->GetExpression(one.role) == expression; });
    if (!carrying || place == std::end(place_numbers) || is_waiting(feature, *place)) return 0;
    const Math::Transform now = carrying->m_start, then = ask_carrier_then(feature);
    const Math::Vector3 axis =
        feature->GetOrigin()(ask_unturned(feature, feature->m_start->axes.*place->along, now, feature->m_carrier));
    // Where the body lies as it did, its place shows, whatever has turned below.
    auto gone = turns_about(axis, then, now) ? std::nullopt : ask_gone_by_formula(feature, place->role, carrying, axis);
    if (!gone) gone = ask_gone(carrying, axis, now, then);
    if (!gone) return 0;
    // Its neighbours' way has gone into what carries it already.
    return is_beside_neighbours(feature, place->role) ? *gone : *gone - feature->m_left.get().*place->number;
}
// As a new one's number there would say it, also for a copy, which counts from its own corner.
static std::optional<double> ask_place_in_part(const MODL_feature* feature, const MODL_placement::PlaceNumber& place) {
    const auto plane = ask_plane(feature, {});
    if (!plane || std::abs(VEC3_dot(feature->GetStart().axes.*place.along, Math::to_matrix(*plane).*place.along)) <
                      noise_of_places)
        return {};  // a height of a post that lies down now
    Math::Transform start = feature->GetStart();
    for (const auto& [role, along, number] : place_numbers)  // what waits while the model is delayed
        if (const auto length = feature->GetParameter(role))
            start.origin = start.origin + (*length - feature->GetPlace().*number) * start.axes.*along;
    return ask_spot(to_zelt(start).origin, *plane).*place.number;
}
double MODL_placement::ask_place_beside(const MODL_feature* feature, const EXP_generic* expression, double beside) {
    const PlaceNumber& place = place_numbers[feature->GetExpression("y") == expression];
    const bool is_copy = feature->GetOrigin() != Math::Transform(),
               lies_as_then =
                   are_parallel(ask_carrier_then(feature).axes, ask_carrying_feature(feature)->m_start->axes);
    const auto in_part = is_copy && lies_as_then ? ask_place_in_part(feature, place) : std::nullopt;
    return in_part.value_or(MODL_ask_length(*expression) + beside);
}
static bool lies_straight(const MODL_feature* body) {  // turned by no angle
    return std::ranges::none_of(MODL_ask_all_turning(body), [](const MODL_feature* turning) {
        return std::abs(MODL_ask_angle(*MODL_ask_angle(turning))) > noise_of_places;
    });
}
double MODL_placement::ask_way_from_typed(const MODL_feature* feature, const std::string& role) {
    const MODL_feature* carrying = ask_carrying_feature(feature);
    const PlaceNumber& place = place_numbers[role == "y"];
    if (!carrying || !feature->m_says_place || is_waiting(feature, place) || is_beside_others(feature, role)) return 0;
    const bool is_straight = lies_straight(carrying),
               lies_as_then = are_parallel(ask_carrier_then(feature).axes, carrying->m_start->axes);
    if (!is_straight && !lies_as_then) return 0;
    const Math::Vector3& own = feature->m_start->axes.*place.along;
    const double number = feature->m_place.get().*place.number,
                 stands = VEC3_dot(feature->m_start->origin - Math::Point3(), own);
    // Nearly all do. To ask a face takes the longer, the more holes it has.
    const bool counts_along_part = is_straight && lies_as_then && are_parallel(feature->GetOrigin().axes, {});
    if (counts_along_part && std::abs(stands - number) < noise_of_places) return 0;
    const auto in_part = ask_place_in_part(feature, place);
    return in_part ? *in_part - MODL_ask_length(*feature->GetExpression(role)) : 0;
}

static std::set<const EXP_generic*> with_all_users(const EXP_generic* expression) {
    std::set<const EXP_generic*> reached;
    for (std::vector waiting{expression}; !waiting.empty();) {
        const EXP_generic* next = waiting.back();
        waiting.pop_back();
        if (reached.insert(next).second) std::ranges::copy(EXP_ask_all_users(next), std::back_inserter(waiting));
    }
    return reached;
}
// The boss may, say, which would then run away from its hole.
static bool is_used_before(const MODL_feature* feature, const EXP_generic* expression) {
    const auto is_earlier = [feature](const FEATURE_RECORD* owner) {
        return owner->GetPart() == feature->GetPart() && FREC_earlier()(owner, feature);
    };
    return std::ranges::any_of(with_all_users(expression), [&](const EXP_generic* user) {
        return std::ranges::any_of(EXP_ask_features_of_exp(user), is_earlier);
    });
}
// A number, which may be written as "29 + 1/2", and no formula.
bool MODL_placement::goes_along(const MODL_feature* feature, const std::string& role) {
    const bool is_place = std::ranges::any_of(place_numbers, [&](const auto& one) { return one.role == role; });
    const EXP_generic* expression = feature->m_says_place && is_place ? feature->GetExpression(role) : nullptr;
    return expression && expression->GetLock() != EXP_generic::locked_by_user && !EXP_is_formula(expression) &&
           !is_used_before(feature, expression);
}
static double without_noise(double way, const PART_member* member) {  // of the numbers that were written
    constexpr double fine = 1e6, noise_in_inches = 1.2e-9;            // what is no such plain number keeps its digits
    const double noise = noise_in_inches * (PART_ask_units(member->GetPart()->tag()) == PART_english ? 1 : 25.4);
    const double plain = std::round(fine * way) / fine;
    return std::abs(plain - way) < noise ? plain + 0.0 : way;
}
std::string MODL_placement::write_number(double number) {
    constexpr double fine = 1e9;  // below that there is only noise
    return UString::format("%.15g", std::round(number * fine) / fine + 0.0).to_locale();
}
static std::string write_for(const EXP_generic* expression, double length) {  // which is in the part's unit
    const Part::Unit::TypeRef unit = expression->GetUnit();
    const tag_t part = PART_ask_part_of_object(expression->tag());
    const bool has_unit = unit != Part::Unit::TypeRef();
    return EXP_with_comment(
        MODL_placement::write_number(has_unit ? Convert(Part::Unit::GetBaseType(part, GetMeasure(unit)), unit, length)
                                              : length),
        ExpJq::ExtractComment(expression));
}

// A formula stays one: what is missing is added to it. Others may use it, so they get their values at once.
static void move_to(EXP_generic* expression, double length) {
    const double way = without_noise(length - MODL_ask_length(*expression), expression);
    if (std::abs(way) < noise_of_numbers) return;
    const tag_t part = PART_ask_part_of_object(expression->tag());
    const auto edit = [&](const std::string& formula) {
        if (EXP_edit_exp(part, expression, formula)) EXP_edit(expression, formula);  // a lock is for users
    };
    const std::string formula = EXP_remove_comment(expression->GetFormula());
    if (Formula(formula).names().empty()) return edit(write_for(expression, length));
    const EXP_written_in own_units(expression->GetPlainUnits());
    edit(EXP_with_comment("(" + formula + ")" + (way < 0 ? " - " : " + ") +
                              MODL_placement::write_number(std::abs(way)) +
                              (PART_ask_units(part) == PART_english ? "[in]" : "[mm]"),
                          ExpJq::ExtractComment(expression)));
}

// As if what carries it had already stood so much further when it was put there.
void MODL_placement::catch_up(MODL_feature* feature, const Math::Vector3& unturned, double way) {
    if (MODL_way_back* way_back = MODL_way_back::ask_present()) way_back->note(*feature, feature->m_digest);
    Math::Transform noted = feature->m_carrier;
    noted.origin = noted.origin + way * unturned;
    feature->m_carrier = noted;
}
// Those whose place counts on the number. The values are those that count instead of the present ones.
std::vector<MODL_placement::Follower> MODL_placement::ask_followers(const MODL_feature* feature,
                                                                    const EXP_generic* expression, EXP_values values) {
    std::vector<Follower> followers;
    for (const EXP_generic* user : with_all_users(expression))
        for (FEATURE_RECORD* owner : EXP_ask_features_of_exp(user)) {
            auto* other = dynamic_cast<MODL_feature*>(owner);
            const bool is_placed = other && other != feature && other->GetPart() == feature->GetPart() &&
                                   other->m_start->scale && other->m_carrier->scale &&
                                   MODL_ask_rules(other).stands_on == MODL_on_face;
            if (!is_placed) continue;
            for (const PlaceNumber& place : place_numbers)
                if (other->GetExpression(place.role) == user)
                    followers.push_back({other, &place, MODL_ask_length(*user, EXP_ask_value_with(user, &values))});
        }
    return followers;
}
// The nearest that carries what stands on either. Null where none does.
static const MODL_feature* ask_common_carrier(const MODL_feature* one, const MODL_feature* other) {
    while (one && other && one != other) {
        const MODL_feature*& later = FREC_earlier()(one, other) ? other : one;
        const bool is_on_face = MODL_ask_rules(later).stands_on == MODL_on_face;
        const MODL_feature* below = is_on_face ? MODL_placement::ask_carrying_feature(later) : nullptr;
        later = below && FREC_earlier()(below, later) ? below : nullptr;
    }
    return one && other ? one : nullptr;
}
// It goes as far as the leader, whose number was written anew: so bores stay symmetric by "width - hole4_x". Only for
// what its formula counts on itself does it go where that says.
void MODL_placement::follow(const Follower& follower, const MODL_feature* leader, const Math::Vector3& way) {
    const auto& [feature, place, length] = follower;
    if (feature->StandsByFormula("angle") || is_beside_neighbours(feature, place->role))
        return;  // which looks at where the leader stands
    const bool is_on_same_body = ask_place_carrier(feature) == ask_place_carrier(leader);
    if (!is_on_same_body && !MODL_counts_on_place(feature, place->role)) return;
    const MODL_feature *carrying = ask_carrying_feature(feature), *leading = ask_carrying_feature(leader);
    const Math::Vector3 unturned = ask_unturned(feature, feature->m_start->axes.*place->along, carrying->m_start,
                                                feature->m_carrier),
                        axis = feature->GetOrigin()(unturned);
    const auto ask_way_by = [&](const MODL_anchor_s& anchor, const MODL_feature* one) {
        return VEC3_dot(ask_way(anchor, one, MODL_ask_turning(ask_carrying_feature(one))), axis);
    };
    const double gone = VEC3_dot(way, axis), change = MODL_ask_length(*feature->GetExpression(place->role)) - length;
    // Of the way: by its own body, and by what the formula leaves out. A boss may have gone on by itself.
    const MODL_feature* common = is_on_same_body ? ask_common_carrier(carrying, leading) : nullptr;
    double carried = !common ? 0 : common == leading ? gone : ask_way_by({common}, feature), left_out = 1;
    const bool stands_by_it = feature->StandsByFormula(place->role);
    const double in_all = stands_by_it ? ask_way_by({leading}, leader) : 0;
    if (std::abs(in_all) > noise_of_places) {
        carried = gone * ask_way_by(MODL_ask_anchor(feature, place->role, axis), feature) / in_all;
        left_out = ask_way_by(MODL_ask_anchor(feature, place->role, axis, leading), leader) / in_all;
    }
    const double beside = left_out * (change - gone);
    catch_up(feature, unturned, carried + beside);
    if (stands_by_it) set_number(&feature->m_left, place->number, feature->m_left.get().*place->number - beside);
}

// As a slat that leans on a wall does.
static bool turns_without_steady_point(const MODL_feature* carrying) {
    const MODL_feature* turning = MODL_ask_turning(carrying);
    return turning && !MODL_has_steady_point(turning);
}
std::set<const EXP_generic*> MODL_placement::write_numbers(MODL_feature* feature) {
    std::set<const EXP_generic*> changed;
    const MODL_feature* carrying = feature->m_says_place ? ask_carrying_feature(feature) : nullptr;
    const Math::Transform start = feature->m_start, noted = feature->m_carrier, then = feature->GetOrigin()(noted);
    if (!carrying || !carrying->m_start->scale || !noted.scale || !start.scale) return changed;
    const Math::Transform now = start_now(carrying);
    const bool counts_in_part = feature->StandsByFormula("angle");
    const Math::Vector3 way_in_part =
        counts_in_part ? ask_left_in_part(feature, carrying) + ask_way_with_body(feature, carrying) : Math::Vector3();
    const auto ask_way = [&](const Math::Vector3& axis) -> std::optional<double> {
        if (!counts_in_part) return ask_gone(carrying, axis, now, then, &m_model, start.origin);
        return VEC3_dot(way_in_part, axis);
    };
    const Math::Vector3 behind = ask_left(feature);  // which looks at both numbers
    for (const auto& [role, along, number] : place_numbers) {
        const Math::Vector3 unturned = ask_unturned(feature, start.axes.*along, carrying->m_start, noted);
        const std::optional<double> gone = ask_way(feature->GetOrigin()(unturned));
        // What was typed while no point of the body stayed doesn't count on once that lies as it did.
        if (feature->m_left.get().*number != 0 && are_parallel(then.axes, now.axes) && goes_along(feature, role) &&
            turns_without_steady_point(carrying))
            set_number(&feature->m_left, number, 0);
        const double way = gone ? *gone - feature->m_left.get().*number : 0;
        if (std::abs(way) < noise_of_numbers || !goes_along(feature, role)) continue;
        EXP_generic* expression = feature->GetExpression(role);
        const double length = MODL_ask_length(*expression);
        const bool is_typed = std::abs(length - feature->m_place.get().*number) >= noise_of_numbers,  // since then
            is_set = EXP_is_rhs_locked(expression), stays = is_typed || is_set;  // by a table or an assembly
        if (!is_typed && is_set) {                                               // older parts may have it beside
            if (now == carrying->m_start.get()) continue;
            if (std::abs(ask_way_beside(feature, expression)) > noise_of_numbers) tell_back_there(feature, expression);
        }
        EXP_values before;  // as it was to say before the way
        if (stays)
            before[expression] =
                EXP_ask_value_if_edited(expression, write_for(expression, length - way), expression->GetUnit());
        const std::vector<Follower> followers = ask_followers(feature, expression, before);
        const double left = stays ? 0 : VEC3_dot(behind, now(carrying->m_start->inverse()(start.axes.*along)));
        const std::string written = stays ? "" : write_for(expression, length + way - left);
        if (!stays && EXP_edit_exp(feature->GetPart()->tag(), expression, written)) continue;
        catch_up(feature, unturned, stays ? way : MODL_ask_length(*expression) - length + left);
        for (const Follower& one : followers) follow(one, feature, (way - left) * feature->GetOrigin()(unturned));
        const double gone_along = feature->m_place.get().*number + way;  // from where the typed one moves it
        set_number(&feature->m_place, number, stays ? gone_along : MODL_ask_length(*expression));
        changed.merge(with_all_users(expression));
    }
    return changed;
}
// Where no point of its body stays, its own place is the pivot. A new number or formula moves that, but not the body:
// so the feature stands further from its numbers than before, and they aren't written anew for it.
void MODL_placement::note_own_pivot(MODL_feature* feature) {
    const MODL_feature* carrying = feature->m_says_place ? ask_carrying_feature(feature) : nullptr;
    const Math::Transform noted = m_model.noted_of(feature), then = feature->GetOrigin()(noted);
    if (!carrying || !carrying->m_start->scale || !noted.scale || !feature->m_start->scale) return;
    const MODL_feature* turning = MODL_ask_turning(carrying);
    if (!turning || MODL_has_steady_point(turning) || feature->StandsByFormula("angle")) return;
    const Math::Transform now = start_now(carrying), start = start_now(feature);
    const Math::Point3 former = feature->m_start->origin, place = carrying->GetStart()(now.inverse()(start.origin));
    for (const auto& [role, along, number] : place_numbers) {
        const Math::Vector3 axis = feature->GetOrigin()(ask_unturned(feature, start.axes.*along, now, noted));
        if (feature->StandsByFormula(role) && MODL_is_steady(carrying, turning, axis)) continue;  // by what is held
        if (is_beside_neighbours(feature, role)) continue;
        const auto ask_way = [&](const Math::Point3& pivot) {
            return ask_gone(carrying, axis, now, then, &m_model, pivot).value_or(0);
        };
        set_number(&feature->m_left, number, feature->m_left.get().*number + ask_way(place) - ask_way(former));
    }
}
// It stands where its formula says, however that has changed.
void MODL_placement::note_way_by_pivot(MODL_feature* feature) {
    for (const auto& [role, along, number] : place_numbers)
        if (MODL_meaning::is_place_from_pivot(feature, role) && MODL_counts_from_pivot(feature, role))
            set_number(&feature->m_left, number,
                       feature->m_left.get().*number + ask_way_beside(feature, feature->GetExpression(role)));
}
void MODL_placement::note_numbers(MODL_feature* feature) {
    for (const auto& [role, along, number] : place_numbers)
        if (const auto length = feature->m_says_place ? feature->GetParameter(role) : std::nullopt)
            set_number(&feature->m_place, number, *length);
}

// Where the boss would begin if what carries it lay as the boss counts.
std::optional<Math::Transform> MODL_placement::ask_start_by_body(const MODL_feature* boss) {
    const MODL_feature* below = ask_carrying_feature(boss);
    if (!below || !below->m_start->scale || !boss->m_start->scale || !boss->m_carrier->scale) return {};
    return ask_carried(boss, MODL_carrier_s{below->m_start, below->m_start}, boss->m_carrier).inverse()(boss->m_start);
}
// Where the body lay for the first that was put on it, if it has turned since: a row of holes goes on by one formula.
// In one that lies straight, what is typed is a place in the part.
const MODL_feature* MODL_placement::ask_first(const MODL_feature* feature, const MODL_feature* carrying) {
    if (!carrying || !carrying->m_start->scale) return nullptr;
    const MODL_feature* first = nullptr;
    for (const FEATURE_RECORD* child : carrying->GetChildren()) {
        const auto* other = dynamic_cast<const MODL_feature*>(child);
        const bool counts = other && FREC_earlier()(other, feature) && other->m_says_place && other->m_carrier->scale &&
                            ask_carrying_feature(other) == carrying && !other->StandsByFormula("angle");
        if (counts && (!first || FREC_earlier()(other, first))) first = other;
    }
    if (!first || are_parallel(ask_carrier_then(first).axes, carrying->m_start->axes)) return nullptr;
    return lies_straight(carrying) ? nullptr : first;
}
Zelt::Result<Zelt::Frame> MODL_placement::begin(MODL_feature* feature, const Zelt::Shape& face,
                                                const Math::Point3& place) {
    feature->m_says_place = true;
    const MODL_feature *carrying = ask_carrying_feature(feature), *boss = ask_boss(feature);
    const MODL_feature* first = boss ? nullptr : ask_first(feature, carrying);
    note_folded(feature, boss ? boss : first, carrying);
    const auto then = boss ? ask_start_by_body(boss) : first ? std::optional(ask_carrier_then(first)) : std::nullopt;
    if (!then) return MODL_ask_frame_on(feature->GetType(), face);
    const Math::Transform start = carrying->m_start;
    Math::Transform noted = *then;
    for (const Math::Vector3& axis : {then->axes.x, then->axes.y, then->axes.z})
        noted.origin = noted.origin + ask_gone(carrying, axis, start, *then, nullptr, place).value_or(0) * axis;
    feature->m_carrier = noted;
    return MODL_ask_frame_on(feature->GetType(), face, start(noted.inverse()));
}
// It goes on standing as far from its numbers as it does now.
void MODL_placement::begin_to_write_numbers(MODL_feature* feature, const MODL_feature* carrying) {
    const Math::Transform &noted = feature->m_carrier, &carrier = carrying->m_start;
    const Math::Transform then = feature->GetOrigin()(noted);
    for (const auto& [role, along, number] : place_numbers) {
        const Math::Vector3 unturned = ask_unturned(feature, feature->m_start->axes.*along, carrier, noted);
        const auto gone = ask_gone(carrying, feature->GetOrigin()(unturned), carrier, then);
        set_number(&feature->m_left, number, gone.value_or(0));
    }
    feature->m_says_place = true;
}
bool MODL_placement::adopt_older(MODL_feature* feature) {
    if (!feature->m_beside.get()) return false;
    feature->m_left = MODL_place_s();
    MODL_feature *boss = ask_carrying_feature(feature), *counting = feature;
    while (MODL_feature* next = counting->m_beside.get() ? ask_boss(counting) : nullptr) counting = next;
    const MODL_feature* below = ask_carrying_feature(counting);
    if (boss && below && feature->m_start->scale && below->m_start->scale && counting->m_carrier->scale) {
        const Math::Transform start = feature->m_start;
        Math::Transform carried = below->GetStart()(counting->m_carrier->inverse());
        carried.origin = start.origin - feature->m_place->x * start.axes.x - feature->m_place->y * start.axes.y;
        feature->m_carrier = carried.inverse()(boss->m_start);
        begin_to_write_numbers(feature, boss);
        if (!counting->m_says_place) {  // the two go on counting alike
            begin_to_write_numbers(counting, below);
            note_numbers(counting);
        }
    }
    feature->m_says_place = true;
    feature->m_beside = std::nullopt;
    return true;
}

void MODL_placement::settle(const std::vector<MODL_feature*>& copies) {
    std::vector<std::pair<MODL_feature*, Zelt::Vec3>> standing;  // before a number changes on which others count
    for (MODL_feature* copy : copies)
        if (MODL_ask_rules(copy).stands_on == MODL_on_face && !copy->m_edges->empty())
            if (const auto start = MODL_ask_own_start(copy)) standing.emplace_back(copy, start->origin);
    for (const auto& [copy, place] : standing) settle(copy, place);
}
void MODL_placement::settle(MODL_feature* copy, Zelt::Vec3 place) {
    const std::string face(Zelt::whole(copy->m_edges->front()));
    const RM_entity* whole = copy->m_target ? copy->m_target->GetBody() : nullptr;
    const auto body = whole ? MODL_ask_body_before(whole, copy) : std::nullopt;
    const Zelt::Element* piece = body ? Zelt::find(*body, face) : nullptr;
    if (!piece) return;
    copy->m_origin = Math::Transform();
    if (const MODL_feature* carrying = ask_carrying_feature(copy)) copy->m_carrier = carrying->m_start.get();
    const Zelt::Result<Zelt::Frame> plane = begin(copy, piece->shape, Math::to_point(place));
    if (!plane) return;
    const MODL_place_s stands = ask_spot(place, *plane);
    for (const auto& [role, along, number] : place_numbers) {
        if (EXP_generic* expression = copy->GetExpression(role)) {
            // Where no point of the body stays, its neighbours' numbers count from other places than its own.
            const auto ask_number = [&](const MODL_leader_s& leader) -> std::optional<double> {
                if (!is_beside_neighbours(copy, role) || !leader.feature->m_start->scale) return {};
                const MODL_place_s spot = ask_spot(to_zelt(leader.feature->m_start).origin, *plane);
                return leader.role == "x" ? spot.x : spot.y;
            };
            const double length = MODL_ask_length(*expression);
            move_to(expression, stands.*number + length - ask_length_with(copy, role, ask_number).value_or(length));
            MODL_meaning::note_formula(copy, expression);
        }
        set_number(&copy->m_place, number, stands.*number);
        set_number(&copy->m_left, number, 0);
    }
}

static Zelt::Vec3 middle_of(const Zelt::Shape& face) {
    const Zelt::Ruler box = *Zelt::box(face);
    return 0.5 * (box.a + box.b);
}
void MODL_placement::stay(const MODL_feature* carrying, const Faces& before, const Faces& now) {
    const MODL_carrier_s carrier{carrying->m_start, carrying->m_start};
    for (FEATURE_RECORD* child : carrying->GetChildren()) {
        auto* feature = dynamic_cast<MODL_feature*>(child);
        if (!feature || ask_carrying_feature(feature) != carrying || !feature->m_carrier->scale) continue;
        const std::string face(Zelt::whole(ask_face_below(feature)));
        const auto former = before.find(face), next = now.find(face);
        if (former == before.end() || next == now.end()) continue;
        const Math::Transform carried = ask_carried(feature, carrier, feature->m_carrier);
        const auto plane = MODL_ask_frame_on(feature->GetType(), former->second, carried),
                   new_plane = MODL_ask_frame_on(feature->GetType(), next->second, carried);
        if (!plane || !new_plane) continue;
        const Zelt::Vec3 middle = 0.5 * (middle_of(former->second) + middle_of(next->second));  // also on the way back
        const MODL_place_s was = ask_spot(middle, *plane), is = ask_spot(middle, *new_plane);
        const Math::Matrix3 axes = Math::to_matrix(*plane);
        for (const auto& [role, along, number] : place_numbers) {
            const double way = is.*number - was.*number;
            if (std::abs(way) > noise_of_places) forget_neighbours(feature, role);  // which slide along a tilted axis
            catch_up(feature, ask_unturned(feature, axes.*along, carrying->m_start, feature->m_carrier), -way);
            if (feature->StandsByFormula(role))
                set_number(&feature->m_left, number, feature->m_left.get().*number + way);
        }
    }
}
