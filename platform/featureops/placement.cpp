#include "featureops/placement.h"

#include <algorithm>
#include <cmath>

#include "featureops/meaning.h"
#include "featureops/movers.h"
#include "featureops/pivot.h"
#include "featureops/placing.h"
#include "featureops/sizes.h"
#include "modelstore/exp_text.h"
#include "modelstore/solid_pieces.h"
#include "numerix/to_zelt.h"

using namespace QDS;
using namespace Placing;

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

std::string MODL_placement::ask_face_below(const MODL_feature* feature) {
    const MODL_ground_e ground = MODL_ask_rules(feature).stands_on;
    if (ground == MODL_on_face) return feature->m_edges->empty() ? "" : feature->m_edges->front();
    if (ground != MODL_on_first_reference) return "";
    const std::vector<MODL_reference_s> references = feature->GetReferences();
    return references.empty() ? "" : static_cast<const RM_entity*>(references.front().object)->GetId();
}
MODL_feature* MODL_placement::ask_carrying_feature(const MODL_feature* feature) {
    if (MODL_ask_rules(feature).stands_on == MODL_on_sketch) return MODL_ask_base(feature);
    const std::string face = ask_face_below(feature);
    if (face.empty()) return nullptr;
    const std::vector<PART_member*> makers = RM_ask_makers(OM_ask_object_tag(feature->GetPart()), face);
    return makers.empty() ? nullptr : dynamic_cast<MODL_feature*>(makers.front());
}
MODL_feature* MODL_placement::ask_place_carrier(const MODL_feature* feature) {
    while (const MODL_feature* boss = feature->m_says_place ? ask_boss(feature) : nullptr) feature = boss;
    return ask_carrying_feature(feature);
}
// Or the hole, or the groove. Null for what stands on another feature.
MODL_feature* MODL_placement::ask_boss(const MODL_feature* feature) {
    MODL_feature* maker = ask_carrying_feature(feature);
    const bool is_boss = maker && MODL_ask_rules(maker).stands_on == MODL_on_face && !maker->m_edges->empty();
    return is_boss && FREC_earlier()(maker, feature) ? maker : nullptr;
}
std::optional<MODL_carrier_s> MODL_placement::ask_carrier(const MODL_feature* feature) {
    MODL_feature* carrying = ask_carrying_feature(feature);
    if (!carrying || !FREC_earlier()(carrying, feature)) return {};
    const MODL_step& step = m_model.step_of(carrying);
    const Math::Transform at = MODL_to_transform(step.start);
    if (MODL_ask_rules(feature).stands_on == MODL_on_sketch) return MODL_carrier_s{at, MODL_to_transform(step.unmoved)};
    // The user has picked the face where it was last built.
    const bool was_picked = MODL_ask_rules(feature).stands_on == MODL_on_face && carrying->m_start->scale;
    return MODL_carrier_s{at, was_picked ? carrying->m_start.get() : at};
}
// A copy stands as the original does on its own.
Math::Transform MODL_placement::seen_from_origin(const MODL_feature* feature, const Math::Transform& place) {
    return feature->m_origin->inverse()(place);
}
Math::Transform MODL_placement::ask_carried(const MODL_feature* feature, const std::optional<MODL_carrier_s>& carrier,
                                            const Math::Transform& noted) {
    if (!carrier) return feature->m_origin;
    const Math::Transform before = noted.scale ? noted : seen_from_origin(feature, carrier->before);
    return carrier->at == before ? Math::Transform() : carrier->at(before.inverse());
}

Math::Transform MODL_placement::ask_carried(const MODL_feature* feature) {
    return ask_carried(feature, ask_carrier(feature), m_model.noted_of(feature));
}
Math::Transform MODL_placement::start_now(const MODL_feature* feature) {
    if (feature->IsSuppressed() && MODL_ask_rules(feature).stands_on == MODL_on_face)  // its face may be gone
        if (const auto start = ask_start_while_left_out(feature)) return *start;
    return MODL_to_transform(m_model.step_of(const_cast<MODL_feature*>(feature)).start);
}
// How far what is measured has gone, but for what the formula says itself.
Math::Vector3 MODL_placement::ask_way_of_target(const MODL_anchor_s& anchor, const MODL_feature* feature,
                                                const MODL_feature* turning) {
    const RM_entity* piece = anchor.measured->GetTarget();
    const Zelt::Shape shape = piece->GetShape(), shape_now = shape_before(piece, feature);
    if (!shape || !shape_now) return {};
    const Math::Point3 before = anchor.measured->LocateTarget(shape), now = anchor.measured->LocateTarget(shape_now);
    Math::Vector3 way = now - before;
    const bool turns_along = !feature->StandsByFormula("angle") && MODL_ask_pivot(anchor.feature, turning);
    if (!anchor.counts_on_sizes && !anchor.counts_on_angle && !turns_along) return way;
    const MODL_feature* about = turns_along ? turning : MODL_ask_nearest_turning(anchor.feature);
    const auto ask_reach = [&](const Math::Point3& end, const Math::Transform& start, Model* model) {
        return start.inverse()(end - start(MODL_ask_pivot(anchor.feature, about, model).value_or(Math::Point3())));
    };
    const Math::Transform start = anchor.feature->m_start, turned = start_now(anchor.feature);
    const Math::Vector3 reach = ask_reach(before, start, nullptr), reach_now = ask_reach(now, turned, &m_model);
    if (turns_along) {  // as what is measured from it does
        const Math::Vector3 longer = turned(anchor.counts_on_sizes ? Math::Vector3() : reach_now - reach);
        const Math::Transform carrier = start_now(ask_carrying_feature(feature));
        return way - (turned(reach_now) - start(reach)) + ask_carrier_then(feature)(carrier.inverse()(longer));
    }
    if (anchor.counts_on_angle) way = way - (turned(reach) - start(reach));
    if (anchor.counts_on_sizes) way = way - turned(reach_now - reach);
    return way;
}
Math::Vector3 MODL_placement::ask_way(const MODL_anchor_s& anchor, const MODL_feature* feature,
                                      const MODL_feature* turning) {
    if (anchor.measured) return ask_way_of_target(anchor, feature, turning);
    if (!anchor.feature || !anchor.feature->m_start->scale) return {};
    const MODL_feature* carrying = ask_carrying_feature(feature);
    const Math::Transform noted = feature->GetOrigin()(feature->m_carrier);
    return ask_unturned_origin(start_now(anchor.feature), MODL_ask_pivot(anchor.feature, turning, &m_model),
                               start_now(carrying), noted) -
           ask_unturned_origin(anchor.feature->m_start, MODL_ask_pivot(anchor.feature, turning), carrying->m_start,
                               noted);
}
// Nobody builds it, but its body goes on, and its numbers do. So does a body that is left out itself: what stands on it
// would count its way again.
std::optional<Math::Transform> MODL_placement::ask_start_while_left_out(const MODL_feature* feature) {
    if (MODL_ask_rules(feature).stands_on != MODL_on_face)
        return feature->m_start->scale ? std::optional(start_now(feature)) : std::nullopt;
    const MODL_feature* carrying = feature->m_says_place ? ask_carrying_feature(feature) : nullptr;
    Math::Transform start = feature->m_start;
    if (!carrying || !carrying->m_start->scale || !start.scale || !feature->m_carrier->scale) return {};
    if (!FREC_earlier()(carrying, feature)) return {};
    const Math::Transform at = carrying->m_start, at_now = start_now(carrying),
                          before = ask_carried(feature, MODL_carrier_s{at, at}, feature->m_carrier),
                          now = ask_carried(feature, MODL_carrier_s{at_now, at_now}, m_model.noted_of(feature));
    for (const auto& [role, along, number] : place_numbers)
        if (const auto length = feature->GetParameter(role))
            start.origin = start.origin + (*length - feature->m_place.get().*number) * start.axes.*along;
    return now(before.inverse()(start));
}
// By the part's axes, though its body has turned.
Math::Vector3 MODL_placement::ask_left_in_part(const MODL_feature* feature, const MODL_feature* carrying) {
    return carrying->m_start->origin - feature->GetOrigin()(feature->m_carrier).origin;
}
// What counts in the part doesn't turn by itself, but what stands on it turns about it as the body does.
Math::Transform MODL_placement::ask_motion(const MODL_feature* carrying) {
    const Math::Transform before = carrying->m_start, now = start_now(carrying);
    const MODL_feature* below = carrying->StandsByFormula("angle") ? ask_carrying_feature(carrying) : nullptr;
    if (!below) return now(before.inverse());
    const Math::Transform turn{{}, ask_motion(below).axes};
    return {Math::Point3() + (now.origin - turn(before.origin)), turn.axes};
}
static bool is_known_to(const MODL_feature* feature, const MODL_feature* other) {
    return other->GetPart() == feature->GetPart() && FREC_earlier()(other, feature);
}
bool MODL_placement::is_beside_others(const MODL_feature* feature, const std::string& role) {
    return is_beside_neighbours(feature, role) ||
           (feature->StandsByFormula("angle") &&
            std::ranges::any_of(ask_neighbours(feature, role),
                                [=](const MODL_leader_s& leader) { return is_known_to(feature, leader.feature); }));
}
// What its formula would come to if the features whose numbers it uses stood where these say. In a turned body they
// don't. None where it uses none.
std::optional<double> MODL_placement::ask_length_beside_others(const MODL_feature* feature, const std::string& role) {
    return ask_length_with(feature, role, [&](const MODL_leader_s& leader) -> std::optional<double> {
        const auto plane = is_known_to(feature, leader.feature) ? ask_plane_in_part(leader.feature) : std::nullopt;
        if (!plane) return {};
        const MODL_place_s spot = ask_spot(to_zelt(start_now(leader.feature)).origin, *plane);
        return leader.role == "x" ? spot.x : spot.y;
    });
}
// A place in the body goes on counting along that.
static Math::Vector3 ask_turned(const Math::Vector3& axis, const MODL_feature* carrying, const Math::Transform& now) {
    const auto turning = MODL_ask_all_turning(carrying);
    if (turning.empty()) return axis;
    const MODL_feature *lowest = *std::ranges::min_element(turning, FREC_earlier()), *base = MODL_ask_base(lowest);
    return now(Math::Transform{{}, base ? base->GetStart().axes : lowest->GetOrigin().axes}.inverse()(axis));
}
// How far it will stand along that from where its formula says.
double MODL_placement::ask_beside_in_part(const MODL_feature* feature, const PlaceNumber& place,
                                          const MODL_feature* carrying) {
    const Math::Vector3& axis = feature->m_start->axes.*place.along;
    if (const auto beside_others = ask_length_beside_others(feature, place.role))
        return *beside_others - MODL_ask_length(*feature->GetExpression(place.role));
    if (MODL_meaning::is_new_place(feature, place.role, axis)) return 0;
    const MODL_anchor_s anchor = MODL_ask_anchor(feature, place.role, axis);
    return VEC3_dot(ask_left_in_part(feature, carrying) + ask_way(anchor, feature, MODL_ask_turning(carrying)), axis);
}
double MODL_placement::ask_change(const MODL_feature* feature, const PlaceNumber& place) {
    const EXP_generic* expression = feature->GetExpression(place.role);  // a dimension may have its place
    return EXP_is_formula(expression) ? MODL_ask_length(*expression) - feature->m_place.get().*place.number : 0;
}
// Where a formula has only sizes by which the body leans, such as half the length of a rail, the feature stays as far
// from the edge that runs along: it would come back to another place if it just turned with the body each time.
Math::Vector3 MODL_placement::ask_way_with_body(const MODL_feature* feature, const MODL_feature* carrying) {
    const Math::Transform &start = feature->m_start, body = start_now(ask_place_carrier(feature));
    Math::Vector3 way = ask_motion(carrying)(start.origin) - start.origin;
    const PlaceNumber* held = nullptr;  // by a formula
    for (const PlaceNumber& place : place_numbers)
        if (MODL_meaning::is_held_in_part(feature, place.role, start.axes.*place.along, carrying))
            held = &place;
        else
            way = way + ask_change(feature, place) * ask_turned(start.axes.*place.along, carrying, body);
    if (!held || MODL_meaning::counts_on_angle(feature, held->role, carrying, false)) return way;
    const Math::Vector3 &axis = start.axes.*held->along, edge = ask_turned(axis, carrying, body);
    const double slant = VEC3_dot(edge, axis);
    if (std::abs(slant) < noise_of_places || MODL_meaning::is_new_place(feature, held->role, axis)) return way;
    const double gone = ask_beside_in_part(feature, *held, carrying) + ask_change(feature, *held) -
                        VEC3_dot(ask_left_in_part(feature, carrying), axis);
    return way + (gone - VEC3_dot(way, axis)) / slant * edge;
}
// The body takes along what no formula says. Where one does, only what lies below all that it counts on does so.
Math::Transform MODL_placement::ask_noted_in_part(const MODL_feature* feature, const MODL_feature* carrying) {
    const Math::Transform now = start_now(carrying);
    const Math::Vector3 way = ask_left_in_part(feature, carrying) + ask_way_with_body(feature, carrying);
    Math::Point3 origin = now.origin;
    for (const PlaceNumber& place : place_numbers) {
        const Math::Vector3& axis = feature->m_start->axes.*place.along;
        const double beside = MODL_meaning::is_held_in_part(feature, place.role, axis, carrying)
                                  ? ask_beside_in_part(feature, place, carrying)
                                  : VEC3_dot(way, axis) - ask_change(feature, place);
        origin = origin - beside * axis;
    }
    return seen_from_origin(feature, {origin, now.axes});
}
// How far the feature stays behind its body along the axis, since its formula says where it stands.
double MODL_placement::ask_way_by_formula(const MODL_feature* feature, const PlaceNumber& place,
                                          const MODL_feature* carrying, const Math::Vector3& axis,
                                          const MODL_feature* turning, bool has_pivot) {
    const bool is_new = MODL_meaning::is_new_place(feature, place.role, axis);
    if (!is_new && !feature->StandsByFormula(place.role)) return 0;
    const bool is_clear = has_pivot && MODL_is_steady(carrying, turning, axis);
    const MODL_anchor_s anchor = MODL_ask_anchor(feature, place.role, axis);
    if (!is_new && anchor == MODL_anchor_s{carrying}) return 0;
    const Math::Transform before = carrying->m_start, now = start_now(carrying), then = ask_carrier_then(feature);
    // What nothing can take along stands where it says, whatever has carried it before.
    if (feature->m_says_place && (is_new || MODL_is_fixed(anchor, axis))) {
        const bool is_known = is_clear || !turning || are_parallel(then.axes, now.axes) || turns_about(axis, then, now);
        auto gone = ask_gone_by_formula(feature, place.role, carrying, axis, &m_model);
        if (!gone && is_known) gone = ask_gone(carrying, axis, now, then, &m_model);
        if (gone) return *gone - feature->m_left.get().*place.number;
    }
    if (const auto beside = ask_way_unfolded(feature, place.role, carrying, anchor)) return VEC3_dot(*beside, axis);
    const bool turns = !are_parallel(before.axes, now.axes);
    if (turns && !is_clear && !turns_about(axis, before, now)) return 0;  // how far it goes beside that
    const MODL_feature* about = is_clear ? turning : nullptr;
    return VEC3_dot(ask_way({carrying}, feature, about) - ask_way(anchor, feature, about), axis);
}
Math::Transform MODL_placement::ask_noted(const MODL_feature* feature) {
    Math::Transform noted = feature->m_carrier;
    const bool is_on_face = noted.scale && MODL_ask_rules(feature).stands_on == MODL_on_face;
    const MODL_feature* carrying = is_on_face ? ask_carrying_feature(feature) : nullptr;
    if (!carrying || !carrying->m_start->scale || !feature->m_start->scale) return noted;
    if (feature->StandsByFormula("angle")) return ask_noted_in_part(feature, carrying);
    const Math::Transform before = carrying->m_start, now = start_now(carrying), put = noted;
    const auto is_there = [&now](const Math::Transform& at) {
        return are_parallel(at.axes, now.axes) && VEC3_mag(at.origin - now.origin) < noise_of_places;
    };
    const bool turns = !are_parallel(before.axes, now.axes),
               has_turned = !are_parallel(feature->GetOrigin()(noted.axes), now.axes);
    // What lies below may have moved before the body does: a datum plane follows its face only a round later.
    if (feature->m_by_formula->empty() && is_there(before) && is_there(feature->GetOrigin()(noted)))
        return noted;  // without a look at all that its formulas use
    const MODL_feature* turning = turns || has_turned ? MODL_ask_turning(carrying) : nullptr;
    const bool has_pivot = MODL_ask_pivot(carrying, turning, &m_model).has_value();
    for (const PlaceNumber& place : place_numbers) {
        const Math::Vector3 &along = feature->m_start->axes.*place.along,
                            unturned = ask_unturned(feature, along, before, put);
        double way = 0;
        if (is_beside_neighbours(feature, place.role))
            way = ask_way_by_neighbours(feature, place.role);
        else if (MODL_meaning::is_place_from_pivot(feature, place.role) &&
                 MODL_counts_from_pivot(feature, place.role, &m_model))
            way = VEC3_dot(now(noted.inverse()).origin - feature->GetOrigin().origin, now(before.inverse()(along)));
        else
            way = ask_way_by_formula(feature, place, carrying, feature->GetOrigin()(unturned), turning, has_pivot);
        if (std::abs(way) > noise_of_places) noted.origin = noted.origin + way * unturned;
    }
    return noted;
}
