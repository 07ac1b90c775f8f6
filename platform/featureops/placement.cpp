#include "featureops/placement.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <set>
#include <utility>

#include "corebase/om_cast.h"
#include "featureops/missed.h"
#include "featureops/moved_twice.h"
#include "featureops/pivot.h"
#include "featureops/sizes.h"
#include "featureops/way_back.h"
#include "modelstore/exp_edit.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_queries.h"
#include "modelstore/exp_text.h"
#include "modelstore/exp_units.h"
#include "modelstore/solid_pieces.h"
#include "modelstore/unit.h"
#include "modelstore/update_outcome.h"
#include "modelstore/update_undone.h"
#include "numerix/to_zelt.h"
#include "zelt/lineage.h"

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

Zelt::Shape MODL_placement::shape_before(const RM_entity* entity, const MODL_feature* feature) {
    if (const RM_entity* whole = entity->GetWhole()) {
        const auto body =
            m_model.body_before(dynamic_cast<MODL_feature*>(whole->GetFeature()), feature, entity->GetId());
        return body ? Zelt::shape_of(*body, entity->GetId()) : nullptr;
    }
    auto* maker = dynamic_cast<MODL_feature*>(entity->GetFeature());
    if (!maker) return entity->GetShape();
    if (maker->IsSuppressed()) return nullptr;
    for (const Zelt::Curve& curve : m_model.step_of(maker).shown)
        if (RM_make_id(*maker, curve.name) == entity->GetId()) return curve.shape;
    return nullptr;
}

// ---- What carries it ----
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

constexpr double noise_of_places = 1e-8;
constexpr double noise_of_numbers = 1e-6;  // write_number rounds them in inches, too; a formula may multiply that

std::string MODL_placement::write_number(double number) {
    constexpr double fine = 1e9;  // below that there is only noise
    return UString::format("%.15g", std::round(number * fine) / fine + 0.0).to_locale();
}

// ---- Where a formula says that it stands ----
constexpr auto& place_numbers = MODL_placement::place_numbers;
static bool are_parallel(const Math::Matrix3& a, const Math::Matrix3& b) {
    constexpr double noise = 1e-9;
    return VEC3_mag(a.x - b.x) + VEC3_mag(a.z - b.z) < noise;
}
static bool is_formula(const EXP_generic* expression) {
    return expression && !Formula(expression->GetFormula()).names().empty();
}
bool MODL_feature::StandsByFormula(const std::string& role) const {
    const EXP_generic* expression = GetExpression(role);
    const bool did_so = std::ranges::count(m_by_formula.get(), role);
    const MODL_feature* boss = m_says_place ? MODL_placement::ask_boss(this) : nullptr;
    if (role == "angle")
        return (did_so && (is_formula(GetExpression("x")) || is_formula(GetExpression("y")))) ||
               (boss && boss->StandsByFormula(role));
    if (boss) return expression && !MODL_placement::goes_along(this, role);
    return is_formula(expression) && (did_so || MODL_counts_on_place(this, role));
}

static bool says_place(const MODL_feature* feature, const std::string& role, const Math::Vector3& axis) {
    return is_formula(feature->GetExpression(role)) && MODL_counts_on_way(feature, role, axis, false);
}
// What only has to do with the body's way, and has no effect on that as the formula is written, doesn't make it a place
// in the part. In a body that turns, it does.
static bool begins_to_stand(const MODL_feature* feature, const std::string& role, const Math::Vector3& axis) {
    return feature->StandsByFormula("angle") || MODL_counts_on_way(feature, role, axis, true);
}
// Whether the running update has it from a formula of now. One that uses nothing of what moves the body is no such
// place, but one in the body, as the middle of that is.
static bool is_new_place(const MODL_feature* feature, const std::string& role, const Math::Vector3& axis) {
    const EXP_generic* expression = feature->GetExpression(role);
    return expression && UPDATE_ask_new_changed_flags(expression->tag()).ToInt() & UPDATE_formula_change &&
           says_place(feature, role, axis) && begins_to_stand(feature, role, axis);
}

// A new one lies in its face as that was picked.
static Math::Matrix3 ask_axes(const MODL_feature* feature) {
    const std::vector<MODL_reference_s> on = feature->GetReferences();
    if (feature->GetStart().scale || on.empty()) return feature->GetStart().axes;
    const Zelt::Shape face = static_cast<const RM_entity*>(on.front().object)->GetShape();
    const Zelt::Result<Zelt::Frame> plane = MODL_ask_frame_on(feature->GetType(), face);
    return plane ? Math::to_matrix(*plane) : Math::Matrix3();
}
// In which its numbers count by the part's axes, or as the original's do by those of its own part. None where it stands
// on no face.
static std::optional<Zelt::Frame> ask_plane(const MODL_feature* feature, const Math::Transform& origin) {
    const bool is_on_face = MODL_ask_rules(feature).stands_on == MODL_on_face && feature->GetStart().scale;
    const auto on = is_on_face ? feature->GetReferences() : std::vector<MODL_reference_s>();
    const Zelt::Shape face = on.empty() ? nullptr : static_cast<const RM_entity*>(on.front().object)->GetShape();
    if (!face) return {};
    const Zelt::Result<Zelt::Frame> plane = MODL_ask_frame_on(feature->GetType(), face, origin);
    return plane ? std::optional(*plane) : std::nullopt;
}
static std::optional<Zelt::Frame> ask_plane_in_part(const MODL_feature* feature) {
    return ask_plane(feature, feature->GetOrigin());
}
static MODL_place_s ask_spot(Zelt::Vec3 point, const Zelt::Frame& plane) {
    return {dot(point - plane.origin, plane.x), dot(point - plane.origin, plane.y)};
}
static void set_number(OM::Value<MODL_place_s>* place, double MODL_place_s::*number, double length) {
    MODL_place_s now = *place;
    if (std::exchange(now.*number, length) != length) *place = now;
}
// As the axis lay when the feature was put there, as seen from its origin. Its formulas count so, however the body has
// turned since.
static Math::Vector3 ask_unturned(const MODL_feature* feature, const Math::Vector3& axis,
                                  const Math::Transform& carrier, const Math::Transform& noted) {
    return noted.scale && carrier.scale ? noted(carrier.inverse()(axis)) : feature->GetOrigin().inverse()(axis);
}
Math::Transform MODL_placement::ask_carried(const MODL_feature* feature) {
    return ask_carried(feature, ask_carrier(feature), m_model.noted_of(feature));
}
// Where it would begin if what carries the feature still lay as it did when that was put there.
static Math::Point3 ask_unturned_origin(const Math::Transform& start, const std::optional<Math::Point3>& pivot,
                                        const Math::Transform& carrier, const Math::Transform& noted) {
    if (!pivot) return start.origin;
    return start(*pivot) - noted(carrier.inverse()(start(*pivot - Math::Point3())));
}
// What turns about an axis doesn't move along it by that, whatever its pivot is.
static bool turns_about(const Math::Vector3& axis, const Math::Transform& then, const Math::Transform& now) {
    return VEC3_mag(now(then.inverse()(axis)) - axis) < noise_of_places;
}
// As a slat that leans on a wall does.
static bool turns_without_steady_point(const MODL_feature* carrying) {
    const MODL_feature* turning = MODL_ask_turning(carrying);
    return turning && !MODL_has_steady_point(turning);
}
// How far it has gone since then, beside turning. None where that isn't clear. In what has no steady point, the place
// of what stands there tells.
static std::optional<double> ask_gone(const MODL_feature* carrying, const Math::Vector3& axis,
                                      const Math::Transform& now, const Math::Transform& then,
                                      MODL_placement::Model* model = nullptr,
                                      const std::optional<Math::Point3>& standing = {}) {
    if (turns_about(axis, then, now)) return VEC3_dot(now.origin - then.origin, axis);
    const MODL_feature* turning = MODL_ask_turning(carrying);
    if (!turning) {
        const std::optional<Math::Point3> origin = MODL_ask_origin_then(carrying, then.axes, {}, model);
        return origin ? std::optional(VEC3_dot(*origin - then.origin, axis)) : std::nullopt;
    }
    auto pivot = MODL_ask_pivot(carrying, turning, model);
    if (pivot && standing && !MODL_has_steady_point(turning)) pivot = carrying->GetStart().inverse()(*standing);
    if (!pivot) return {};
    return VEC3_dot(ask_unturned_origin(now, pivot, now, then) - then.origin, axis);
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
    if (is_new_place(feature, place.role, axis)) return 0;
    const MODL_anchor_s anchor = MODL_ask_anchor(feature, place.role, axis);
    return VEC3_dot(ask_left_in_part(feature, carrying) + ask_way(anchor, feature, MODL_ask_turning(carrying)), axis);
}
double MODL_placement::ask_change(const MODL_feature* feature, const PlaceNumber& place) {
    const EXP_generic* expression = feature->GetExpression(place.role);  // a dimension may have its place
    return is_formula(expression) ? MODL_ask_length(*expression) - feature->m_place.get().*place.number : 0;
}
// By its formula. Where one uses the angle by which the body leans, both do so.
bool MODL_placement::is_held_in_part(const MODL_feature* feature, const std::string& role, const Math::Vector3& axis,
                                     const MODL_feature* carrying) {
    const auto uses_angle = [&](const PlaceNumber& one) { return counts_on_angle(feature, one.role, carrying, false); };
    return says_place(feature, role, axis) ||
           (is_formula(feature->GetExpression(role)) && std::ranges::any_of(place_numbers, uses_angle));
}
// Where a formula has only sizes by which the body leans, such as half the length of a rail, the feature stays as far
// from the edge that runs along: it would come back to another place if it just turned with the body each time.
Math::Vector3 MODL_placement::ask_way_with_body(const MODL_feature* feature, const MODL_feature* carrying) {
    const Math::Transform &start = feature->m_start, body = start_now(ask_place_carrier(feature));
    Math::Vector3 way = ask_motion(carrying)(start.origin) - start.origin;
    const PlaceNumber* held = nullptr;  // by a formula
    for (const PlaceNumber& place : place_numbers)
        if (is_held_in_part(feature, place.role, start.axes.*place.along, carrying))
            held = &place;
        else
            way = way + ask_change(feature, place) * ask_turned(start.axes.*place.along, carrying, body);
    if (!held || counts_on_angle(feature, held->role, carrying, false)) return way;
    const Math::Vector3 &axis = start.axes.*held->along, edge = ask_turned(axis, carrying, body);
    const double slant = VEC3_dot(edge, axis);
    if (std::abs(slant) < noise_of_places || is_new_place(feature, held->role, axis)) return way;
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
        const double beside = is_held_in_part(feature, place.role, axis, carrying)
                                  ? ask_beside_in_part(feature, place, carrying)
                                  : VEC3_dot(way, axis) - ask_change(feature, place);
        origin = origin - beside * axis;
    }
    return seen_from_origin(feature, {origin, now.axes});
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
    const std::optional<Math::Point3> pivot = MODL_ask_pivot(carrying, turning, &m_model);
    const Math::Transform then = feature->GetOrigin()(noted);
    for (const auto& [role, along, number] : place_numbers) {
        const Math::Vector3 unturned = ask_unturned(feature, feature->m_start->axes.*along, before, put),
                            axis = feature->GetOrigin()(unturned);
        if (is_beside_neighbours(feature, role)) {
            const double way = ask_way_by_neighbours(feature, role);
            if (std::abs(way) > noise_of_places) noted.origin = noted.origin + way * unturned;
            continue;
        }
        if (is_place_from_pivot(feature, role) && MODL_counts_from_pivot(feature, role, &m_model)) {
            const Math::Vector3 axis_now = now(before.inverse()(feature->m_start->axes.*along));
            const double way = VEC3_dot(now(noted.inverse()).origin - feature->GetOrigin().origin, axis_now);
            if (std::abs(way) > noise_of_places) noted.origin = noted.origin + way * unturned;
            continue;
        }
        const bool is_new = is_new_place(feature, role, axis);
        if (!is_new && !feature->StandsByFormula(role)) continue;
        const bool is_clear = pivot && MODL_is_steady(carrying, turning, axis);
        const MODL_anchor_s anchor = MODL_ask_anchor(feature, role, axis);
        if (!is_new && anchor == MODL_anchor_s{carrying}) continue;
        // What nothing can take along stands where it says, whatever has carried it before.
        const bool is_fixed = feature->m_says_place && (is_new || MODL_is_fixed(anchor, axis)),
                   is_known = is_clear || !turning || !has_turned || turns_about(axis, then, now);
        std::optional<double> gone;
        if (is_fixed) gone = ask_gone_by_formula(feature, role, carrying, axis, &m_model);
        if (is_fixed && !gone && is_known) gone = ask_gone(carrying, axis, now, then, &m_model);
        const auto beside = gone ? std::nullopt : ask_way_unfolded(feature, role, carrying, anchor);
        if (!gone && !beside && turns && !is_clear && !turns_about(axis, before, now))
            continue;  // how far it goes beside that
        const MODL_feature* about = is_clear ? turning : nullptr;
        const double way =
            gone ? *gone - feature->m_left.get().*number
                 : VEC3_dot(beside ? *beside : ask_way({carrying}, feature, about) - ask_way(anchor, feature, about),
                            axis);
        if (std::abs(way) > noise_of_places) noted.origin = noted.origin + way * unturned;
    }
    return noted;
}

// In a turned body its numbers count as if that weren't.
bool MODL_placement::has_been_carried(const MODL_feature* feature, const MODL_feature* carrying,
                                      const Math::Vector3& axis) {
    if (!feature->m_carrier->scale || !carrying->m_start->scale) return false;
    const Math::Transform then = feature->GetOrigin()(feature->m_carrier), now = carrying->m_start;
    return are_parallel(then.axes, now.axes) && std::abs(VEC3_dot(now.origin - then.origin, axis)) > noise_of_numbers;
}
static void tell_moved_twice(const MODL_feature* feature) {
    UPDATE_tell_outcome(feature->tag(), [tag = feature->tag()] { MODL_when_moved_twice().tell(tag); });
}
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
static bool lies_straight(const MODL_feature* body) {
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
// A number may be written anew for what the body has done, but isn't while the model is delayed.
void MODL_placement::tell_if_not_there(const MODL_feature* feature, const std::string& role) {
    const auto tell = [tag = feature->tag(), role, typed = MODL_ask_length(*feature->GetExpression(role))] {
        const auto* feature = OM_cast_tag<MODL_feature>(tag);
        const EXP_generic* place = feature ? feature->GetExpression(role) : nullptr;
        if (!place) return;
        const double says = MODL_ask_length(*place), stands = says + ask_way_from_typed(feature, role);
        if (std::abs(stands - (is_formula(place) ? says : typed)) > noise_of_numbers)
            MODL_when_taken_along().tell(tag, place, stands, true);
    };
    if (feature->m_start->scale) UPDATE_tell_outcome(feature->tag(), tell, role == "x" ? "x" : "y");
}
static std::string as_place_in_body(const std::string& role) { return role + " in body"; }
static std::string as_place_in_part(const std::string& role) { return role + " in part"; }
static std::string as_place_from_pivot(const std::string& role) { return role + " from pivot"; }
bool MODL_placement::is_place_in_part(const MODL_feature* feature, const std::string& role) {
    return std::ranges::count(feature->m_by_formula.get(), as_place_in_part(role));
}
bool MODL_placement::is_place_in_body(const MODL_feature* feature, const std::string& role) {
    return std::ranges::count(feature->m_by_formula.get(), as_place_in_body(role));
}
bool MODL_placement::is_place_from_pivot(const MODL_feature* feature, const std::string& role) {
    return std::ranges::count(feature->m_by_formula.get(), as_place_from_pivot(role));
}
// Its number counts in the face as that lies now. One that is closer to the former number, which shows how the body lay
// when the feature was put there, goes on from that.
bool MODL_placement::says_place_in_face(const MODL_feature* feature, const std::string& role) {
    if (!feature->m_says_place || !feature->m_start->scale || !MODL_counts_from_pivot(feature, role)) return false;
    const PlaceNumber& place = place_numbers[role == "y"];
    const Math::Transform& start = feature->m_start;
    const double stands = VEC3_dot(start.origin - feature->GetOrigin().origin, start.axes.*place.along),
                 former = feature->m_place.get().*place.number, says = MODL_ask_length(*feature->GetExpression(role));
    return std::abs(says - stands) < std::abs(says - former) + noise_of_numbers;
}
// Whether its formula is a place in the part or in the body, as things stand.
void MODL_placement::note_meaning(MODL_feature* feature, const std::string& role, const Math::Vector3& axis,
                                  bool may_begin_to_stand) {
    const auto note = [feature](const std::string& meaning, bool holds) {
        if (std::ranges::count(feature->m_by_formula.get(), meaning) == holds) return;
        if (holds)
            feature->m_by_formula.edit().push_back(meaning);
        else
            std::erase(feature->m_by_formula.edit(), meaning);
    };
    note(as_place_in_body(role), false);  // by which the anchor would go
    const bool has_formula = is_formula(feature->GetExpression(role)),
               shares =
                   has_formula && MODL_ask_anchor(feature, role, axis) != MODL_anchor_s{ask_carrying_feature(feature)},
               stands_by_it = shares && begins_to_stand(feature, role, axis),
               is_in_part = stands_by_it && may_begin_to_stand && !MODL_counts_on_place(feature, role);
    // Where nothing is shared, the body may count on the new formula's size only a step later.
    if (!has_formula || (shares && !stands_by_it))
        note(role, false);
    else if (is_in_part)
        note(role, true);
    note(as_place_in_body(role), shares && !stands_by_it);
    note(as_place_in_part(role), is_in_part);
    note(as_place_from_pivot(role), has_formula && says_place_in_face(feature, role));
}
void MODL_placement::note_formula(MODL_feature* feature, const EXP_generic* written) {
    for (const RPO_dimension* dimension : ask_driving(feature))  // who writes it hears again that it holds nothing
        if (dimension->GetExpression() == written && dimension->m_lacks_target && feature->m_built)
            MODL_note_lost_target(feature->tag(), true);
    const MODL_feature* carrying = ask_carrying_feature(feature);
    if (MODL_ask_rules(feature).stands_on != MODL_on_face || !carrying) return;
    for (const auto& [role, along, number] : place_numbers) {
        if (feature->GetExpression(role) != written) continue;
        const Math::Vector3 turned = ask_axes(feature).*along,
                            axis = feature->GetOrigin()(
                                ask_unturned(feature, turned, carrying->m_start, feature->m_carrier));
        // Who counts on another feature's place always does, and needs no note, which would build the body anew.
        const bool was_noted = is_place_in_body(feature, role) || MODL_counts_on_place(feature, role) ||
                               std::ranges::count(feature->m_by_formula.get(), role);
        if (was_noted && !feature->m_start->scale) continue;  // a new copy, which stands as the original does
        tell_if_not_there(feature, role);
        note_folded_for_formula(feature, role, carrying);
        if (note_beside_neighbours(feature, role, carrying, axis)) {
            // What counts from the other end does so by its numbers of now.
            auto gone = ask_gone_by_formula(feature, role, carrying, axis);
            if (!gone) gone = ask_gone(carrying, axis, carrying->m_start, ask_carrier_then(feature));
            set_number(&feature->m_left, number, gone.value_or(0));
            feature->m_moves = feature->m_moves + 1;  // its number may be the same as before
            for (const Follower& one : ask_followers(feature, written)) note_follower(one);
            note_angle(feature, carrying);
            continue;
        }
        if (is_new_place(feature, role, axis)) {
            // What it leaves out carries the feature only from now on.
            const Math::Point3 before = feature->m_carrier->origin;
            if (!leave_carrier(feature, role, carrying, turned)) tell_moved_twice(feature);
            set_number(&feature->m_left, number, 0);
            // Its number may be the same as before.
            if (VEC3_mag(feature->m_carrier->origin - before) > noise_of_places)
                feature->m_moves = feature->m_moves + 1;
        } else if (!feature->m_says_place && is_formula(written) && has_been_carried(feature, carrying, axis)) {
            tell_moved_twice(feature);
        }
        const bool stood_by_it = std::ranges::count(feature->m_by_formula.get(), role);
        note_meaning(feature, role, axis, true);
        if (stood_by_it && !feature->StandsByFormula(role)) leave_what_is_held(feature, carrying, number, axis);
        if (is_formula(written))
            for (const Follower& one : ask_followers(feature, written)) note_follower(one);
        note_angle(feature, carrying);
    }
}
// What it counts on has got a formula itself. It stands by that, too, where it stands as it says.
void MODL_placement::note_follower(const Follower& follower) {
    const auto& [feature, place, length] = follower;
    const MODL_feature* carrying = ask_carrying_feature(feature);
    const Math::Vector3 axis = feature->GetOrigin()(
        ask_unturned(feature, feature->m_start->axes.*place->along, carrying->m_start, feature->m_carrier));
    if (feature->m_says_place && !is_beside_neighbours(feature, place->role))
        note_meaning(feature, place->role, axis, !has_been_carried(feature, carrying, axis));
}
// by_sizes: also by one from which the angle is worked out.
bool MODL_placement::counts_on_angle(const MODL_feature* feature, const std::string& role, const MODL_feature* carrying,
                                     bool by_sizes) {
    const EXP_generic* expression = feature->GetExpression(role);
    return is_formula(expression) &&
           std::ranges::any_of(MODL_ask_all_turning(carrying), [&](const MODL_feature* turning) {
               // What is in a side of the body can't stay as that turns.
               return MODL_turns_in_face(feature, turning) && MODL_is_place_by_angle(feature, role, turning, by_sizes);
           });
}
// Where a number counts on an angle that turns the body, both are places in the part, and the feature doesn't turn
// along by itself.
void MODL_placement::note_angle(MODL_feature* feature, const MODL_feature* carrying) {
    if (!feature->m_start->scale || !feature->m_carrier->scale) return;
    const auto says_place = [&](const PlaceNumber& place) {
        return !is_beside_neighbours(feature, place.role) && counts_on_angle(feature, place.role, carrying);
    };
    const bool did_stay = std::ranges::count(feature->m_by_formula.get(), "angle"),
               stays = std::ranges::any_of(place_numbers, says_place);
    if (did_stay && !stays) std::erase(feature->m_by_formula.edit(), "angle");
    if (did_stay || !stays) return;
    for (const PlaceNumber& place : place_numbers) forget_neighbours(feature, place.role);
    feature->m_by_formula.edit().push_back("angle");
    begin_to_count_in_part(feature, carrying);
}
void MODL_placement::begin_to_count_in_part(MODL_feature* feature, const MODL_feature* carrying) {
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
    feature->m_carrier = seen_from_origin(feature, {origin, carrying->m_start->axes});
    feature->m_left = MODL_place_s();
    feature->m_moves = feature->m_moves + 1;
    for (FEATURE_RECORD* child : feature->GetChildren())
        if (auto* standing = dynamic_cast<MODL_feature*>(child);
            standing && standing->m_says_place && ask_boss(standing) == feature && standing->m_carrier->scale)
            begin_to_count_in_part(standing, feature);
}
// A formula counts from what is held along its axis, a number from the feature's own place.
void MODL_placement::leave_what_is_held(MODL_feature* feature, const MODL_feature* carrying,
                                        double MODL_place_s::*number, const Math::Vector3& axis) {
    const MODL_feature* turning = MODL_ask_turning(carrying);
    const Math::Transform then = feature->GetOrigin()(feature->m_carrier), now = carrying->m_start;
    if (!turning || !feature->m_start->scale || !MODL_is_steady(carrying, turning, axis)) return;
    const auto held = ask_gone(carrying, axis, now, then),
               own = ask_gone(carrying, axis, now, then, nullptr, feature->m_start->origin);
    if (held && own) set_number(&feature->m_left, number, feature->m_left.get().*number + *own - *held);
}
// As if it had been put there only now, where the number says.
bool MODL_placement::leave_carrier(MODL_feature* feature, const std::string& role, const MODL_feature* carrying,
                                   const Math::Vector3& axis) {
    const Math::Transform &noted = feature->m_carrier, &carrier = carrying->m_start;
    if (!noted.scale || !carrier.scale) return true;
    const Math::Vector3 unturned = noted(carrier.inverse()(axis)), put = feature->GetOrigin()(unturned);
    const MODL_feature* turning = MODL_ask_turning(carrying);
    const bool is_steady = turning && MODL_is_steady(carrying, turning, put);
    auto gone = ask_gone_by_formula(feature, role, carrying, put);
    if (!gone)
        gone = ask_gone(carrying, put, carrier, feature->GetOrigin()(noted), nullptr,
                        is_steady ? std::nullopt : std::optional(feature->m_start->origin));
    if (gone) catch_up(feature, unturned, *gone);
    return gone.has_value();
}

// ---- What its "x" and "y" count from ----
static Zelt::Vec3 middle_of(const Zelt::Shape& face) {
    const Zelt::Ruler box = *Zelt::box(face);
    return 0.5 * (box.a + box.b);
}

// Or the hole, or the groove. Null for what stands on another feature.
MODL_feature* MODL_placement::ask_boss(const MODL_feature* feature) {
    MODL_feature* maker = ask_carrying_feature(feature);
    const bool is_boss = maker && MODL_ask_rules(maker).stands_on == MODL_on_face && !maker->m_edges->empty();
    return is_boss && FREC_earlier()(maker, feature) ? maker : nullptr;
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
    return expression && expression->GetLock() != EXP_generic::locked_by_user && !is_formula(expression) &&
           !is_used_before(feature, expression);
}
static double without_noise(double way, const PART_member* member) {  // of the numbers that were written
    constexpr double fine = 1e6, noise_in_inches = 1.2e-9;            // what is no such plain number keeps its digits
    const double noise = noise_in_inches * (PART_ask_units(member->GetPart()->tag()) == PART_english ? 1 : 25.4);
    const double plain = std::round(fine * way) / fine;
    return std::abs(plain - way) < noise ? plain + 0.0 : way;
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
        if (is_place_from_pivot(feature, role) && MODL_counts_from_pivot(feature, role))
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
            note_formula(copy, expression);
        }
        set_number(&copy->m_place, number, stands.*number);
        set_number(&copy->m_left, number, 0);
    }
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
