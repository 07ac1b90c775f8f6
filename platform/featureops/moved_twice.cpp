#include "featureops/moved_twice.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <memory>
#include <optional>
#include <set>
#include <utility>

#include "corebase/om_cast.h"
#include "featurecore/frec_parameters.h"
#include "featureops/given.h"
#include "featureops/meaning.h"
#include "featureops/measured_place.h"
#include "featureops/movers.h"
#include "featureops/pivot.h"
#include "featureops/sizes.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_queries.h"
#include "modelstore/exp_text.h"
#include "modelstore/update_outcome.h"
#include "modelstore/update_undone.h"
#include "numerix/to_zelt.h"
#include "numerix/vec3.h"
#include "spacework/scalar.h"

using namespace QDS;
using namespace Movers;

Listeners<std::function<void(tag_t)>>& MODL_when_moved_twice() {
    static auto& listeners = *new Listeners<std::function<void(tag_t)>>;
    return listeners;
}

Listeners<std::function<void(tag_t, const EXP_generic*, bool)>>& MODL_when_left_body() {
    static auto& listeners = *new Listeners<std::function<void(tag_t, const EXP_generic*, bool)>>;
    return listeners;
}

Listeners<std::function<void(tag_t, const EXP_generic*, double, bool)>>& MODL_when_taken_along() {
    static auto& listeners = *new Listeners<std::function<void(tag_t, const EXP_generic*, double, bool)>>;
    return listeners;
}

Listeners<std::function<void(tag_t, const EXP_generic*)>>& MODL_when_off_middle() {
    static auto& listeners = *new Listeners<std::function<void(tag_t, const EXP_generic*)>>;
    return listeners;
}

static bool has_changed(const EXP_generic* expression) {
    return UPDATE_ask_entity_event(expression->tag()) != UPDATE_no_event;
}

// For an update that was delayed, so that nobody knows what has changed.
static bool has_waited(const EXP_generic* place, double former_number) {
    return !has_changed(place) && std::abs(MODL_ask_length(*place) - former_number) > noise;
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

static bool runs_along(const Math::Vector3& axis, const MODL_feature* body) {
    if (const MODL_feature* source = MODL_ask_source(body))  // which may have been tilted before it was linked
        return runs_along(as_source_lies(body, source, axis), source);
    const Math::Matrix3& axes = body->GetStart().axes;
    const auto is_across = [&](const Math::Vector3& other) { return std::abs(VEC3_dot(axis, other)) < noise; };
    return is_across(axes.x) + is_across(axes.y) + is_across(axes.z) == 2;
}
// Who counts on the angle of such a body thinks of the part's axes, and not of the body's.
static bool was_put_on_tilted(const MODL_feature* feature) {
    return !runs_along(feature->GetStart().axes.x, MODL_placement::ask_place_carrier(feature));
}

// From a neighbour whose number it uses, and which has gone along with the body.
static bool keeps_its_distance(const MODL_feature* feature, const char* role, const Math::Vector3& axis) {
    return counts_on_any(feature, role, [&](const MODL_feature* other, const EXP_generic* used) {
        const double apart = VEC3_dot(feature->GetStart().origin - other->GetStart().origin, axis);
        return std::abs(apart - (MODL_ask_length(*feature->GetExpression(role)) - MODL_ask_length(*used))) < noise;
    });
}

// What counts in the part doesn't turn by itself, but what stands on it turns about it as the body does.
static Math::Transform ask_carrying_frame(const MODL_feature* carrying) {
    const MODL_feature* body =
        carrying->StandsByFormula("angle") ? MODL_placement::ask_place_carrier(carrying) : carrying;
    return {carrying->GetStart().origin, body->GetStart().axes};
}
namespace {
struct Before {  // the running update
    Math::Transform start, carrier;
    MODL_place_s place;
    Zelt::Shape face, ground;  // that of the body, also for a hole on a boss; null if the feature was left out
    // While it was left out, also sizes that its formula doesn't know have moved the body along that number.
    bool x_by_others = false, y_by_others = false;
};
// How a feature stood when it was left out. What happens to its body meanwhile is told once it is back.
class LeftOut final : public PART_member {
public:
    static LeftOut* Of(const MODL_feature* feature) {
        const auto found = OM_ask_referrers<LeftOut>(feature, "left_out");
        return found.empty() ? nullptr : found.front();
    }
    static LeftOut* Note(MODL_feature* feature, const Before& before) {
        auto* record = OM_create_object<LeftOut>();
        record->SetPart(feature->GetPart());
        record->m_feature = feature;
        record->m_start = before.start;
        record->m_carrier = before.carrier;
        record->m_place = before.place;
        record->m_face = before.face;
        return record;
    }
    void AddMoves(bool x_by_others, bool y_by_others) {
        if (x_by_others) m_x_by_others = true;
        if (y_by_others) m_y_by_others = true;
    }
    Before GetBefore() const { return {m_start, m_carrier, m_place, m_face, nullptr, m_x_by_others, m_y_by_others}; }

private:
    void on_reference_deleted(Object* holder, OM::AttributeId attribute, Object* referenced, int* action) override {
        PART_member::on_reference_deleted(holder, attribute, referenced, action);
        if (attribute == m_feature.id()) OM_delete_object(this);
    }

    OM::Ref<MODL_feature> m_feature{1, "left_out"};
    OM::Value<Math::Transform> m_start{2, "start"}, m_carrier{3, "carrier"};
    OM::Value<MODL_place_s> m_place{4, "place"};
    OM::Value<Zelt::Shape> m_face{5, "face"};
    OM::Value<bool> m_x_by_others{6, "x_by_others"}, m_y_by_others{7, "y_by_others"};
};
}  // namespace
static const OM::Class<LeftOut, PART_member> left_out_class{"QDS::MODL_left_out", "QDS::MODL", 2};

static Zelt::Shape ask_face(const MODL_feature* feature) {
    const std::vector<MODL_reference_s> on = feature->GetReferences();
    return on.empty() ? nullptr : static_cast<const RM_entity*>(on.front().object)->GetShape();
}
static const MODL_feature* ask_lowest_boss(const MODL_feature* feature) {  // or the feature itself
    while (const MODL_feature* boss = MODL_placement::ask_boss(feature)) feature = boss;
    return feature;
}

namespace {
struct Span {  // along an axis
    double near, far;
};
}  // namespace
// None while the face is out of the model. Kept for the neighbours, as it was and as it is: it takes the longer, the
// more holes a face has.
static std::optional<Span> ask_span(const Zelt::Shape& face, const Math::Vector3& axis) {
    struct Known {
        std::weak_ptr<Zelt::Shape::element_type> face;  // which may go
        std::vector<std::pair<Math::Vector3, std::optional<Span>>> by_axis;
    };
    static auto& known = *new std::array<Known, 2>;
    if (!face) return {};
    auto found = std::ranges::find_if(known, [&](const Known& one) { return one.face.lock() == face; });
    if (found == known.end()) {
        known[1] = std::exchange(known[0], {face, {}});
        found = known.begin();
    }
    for (const auto& [other, span] : found->by_axis)
        if (VEC3_mag(other - axis) < noise) return span;
    const Zelt::Vec3 out = Math::to_zelt(axis);
    const auto near = Zelt::extremes(face, {-1. * out}), far = Zelt::extremes(face, {out});
    std::optional<Span> span;
    if (near && far) span = {dot(near->front(), out), dot(far->front(), out)};
    return found->by_axis.emplace_back(axis, span).second;
}
// How far both ends have gone outwards. turned_from: the axis as it lay before.
static std::vector<double> ask_growth(const Zelt::Shape& before, const Zelt::Shape& now, const Math::Vector3& axis,
                                      const std::optional<Math::Vector3>& turned_from = {}) {
    const auto then = ask_span(before, turned_from.value_or(axis)), is = ask_span(now, axis);
    if (!then || !is) return {};
    return {is->far - then->far, then->near - is->near};
}
// What moves the body but doesn't take the feature along, and which the formula doesn't know. What turns the body
// doesn't count. waited: nobody knows what has changed.
static bool is_moved_by_others(const MODL_feature* feature, const char* role, const Math::Vector3& axis, bool waited) {
    const MODL_feature* carrying = MODL_placement::ask_carrying_feature(feature);
    const MODL_anchor_s anchor = MODL_ask_anchor(feature, role, axis);
    Expressions movers = ask_all_movers(carrying, axis, anchor.feature);
    if (anchor.counts_on_sizes) movers.merge(with_all_used(ask_sizes(ask_support(anchor), axis)));
    Expressions known{feature->GetExpression(role)};
    for (const MODL_feature* turning : MODL_ask_all_turning(carrying)) known.insert(MODL_ask_angle(turning));
    const Expressions counted = with_all_used(known);
    return std::ranges::any_of(movers, [&](const EXP_generic* one) {
        return (waited || has_changed(one)) && EXP_ask_all_used(one).empty() && !counted.contains(one);
    });
}
// As the formula was written, so that a place in the part was one in the body, too. as_put: the axis as it lay then.
static bool did_body_begin_at_0(const MODL_feature* feature, const Math::Vector3& as_put) {
    return std::abs(VEC3_dot(MODL_placement::ask_carrier_then(feature).origin - Math::Point3(), as_put)) < noise;
}
// Another part's numbers know nothing of the body. Where it didn't begin at 0, they can only be for a place in the
// part, as that of an anchor in the floor.
static bool is_place_of_another_part(const MODL_feature* feature, const Expressions& counted,
                                     const Expressions& lengths, const Math::Vector3& as_put) {
    return !did_body_begin_at_0(feature, as_put) && !have_common(counted, lengths) &&
           use_another_part(counted, feature->GetPart());
}
static Math::Vector3 ask_axis_before(const MODL_feature* feature, const Math::Vector3& axis, const Before& before) {
    return before.carrier(ask_carrying_frame(MODL_placement::ask_carrying_feature(feature)).inverse()(axis));
}
// Nor does that of a hole elsewhere know of it. Where that one's own body may move, nothing holds the feature there.
static bool is_place_of_another_body(const MODL_feature* feature, const std::string& role) {
    const MODL_feature* carrier = MODL_placement::ask_place_carrier(feature);
    return std::ranges::any_of(MODL_ask_leaders(feature, role), [&](const MODL_leader_s& leader) {
        return MODL_ask_rules(leader.feature).stands_on == MODL_on_face &&
               MODL_placement::ask_place_carrier(leader.feature) != carrier &&
               std::abs(VEC3_dot(ask_axis_as_put(leader.feature, leader.role), ask_axis_as_put(feature, role))) > noise;
    });
}
// What has changed, both moves the body and makes it as long as it is, as a wall does. The own sizes of a formula for a
// place in the body don't count: a drawer may go out by its depth.
static Expressions ask_fitting_anew(Expressions movers, const Expressions& lengths, const Expressions& own) {
    const bool was_delayed = std::ranges::none_of(lengths, has_changed);  // so that nobody knows by what
    const Expressions changed_before = ask_changed_before(lengths);
    const auto may_be_cause = [&](const EXP_generic* one) {
        const std::vector used = EXP_ask_all_used(one);
        if (was_delayed) return used.empty();
        return changed_before.contains(one) || (has_changed(one) && std::ranges::none_of(used, has_changed));
    };
    std::erase_if(movers, [&](const EXP_generic* one) {
        return !lengths.contains(one) || own.contains(one) || !may_be_cause(one);
    });
    return movers;
}
static void tell_along(const MODL_feature* feature, const EXP_generic* place, double beside, bool with_body) {
    const double stands = MODL_placement::ask_place_beside(feature, place, beside);
    MODL_when_taken_along().tell(feature->tag(), place, stands, with_body);
}
// A body that only slides takes its holes along, as everybody expects. But one size may move a shelf between two posts
// and make it shorter, and a formula is for a place between the posts. has_stayed: its body goes nowhere now, but may
// have taken the feature along before.
static bool tell_if_taken_along(const MODL_feature* feature, const char* role, const Math::Vector3& axis,
                                const Math::Vector3& as_put, const Before& before, bool has_stayed) {
    const EXP_generic* place = feature->GetExpression(role);
    const double beside = MODL_placement::ask_way_beside(feature, place);
    if (std::abs(beside) < noise) return false;
    const MODL_feature *standing = ask_lowest_boss(feature), *body = MODL_placement::ask_carrying_feature(standing);
    Expressions movers = ask_all_movers(body, as_put);
    const Expressions lengths = ask_lengths(body, axis), counted = with_all_used({place});
    // What counts on these was settled. But one that its body had carried before has stayed a place in that.
    const bool is_in_part = MODL_meaning::is_place_in_part(feature, role);
    if (is_in_part && have_common(counted, movers)) return false;
    // Or it stood where that said, until something else took the place of what moved the body by the same.
    if (!is_in_part && !is_place_of_another_body(feature, role) &&
        !is_place_of_another_part(feature, counted, lengths, as_put)) {
        // What is held by its far side is moved by its own length, which lies along the axis of now.
        movers.merge(with_all_used(ask_sizes_to_held_sides(body, axis)));
        Expressions fitting =
            ask_fitting_anew(movers, lengths, MODL_meaning::is_place_in_body(feature, role) ? counted : Expressions());
        // After a delay, or in another part, nobody knows what has changed. It isn't what would have moved the body.
        if (has_stayed)
            std::erase_if(fitting, [&](const EXP_generic* one) {
                return !moves_while_shut(one, body, as_put) || (!has_changed(one) && moves_now(one, body, as_put));
            });
        if (fitting.empty()) return false;
        const std::vector<double> growth =
            ask_growth(before.ground, ask_face(standing), axis, ask_axis_before(feature, axis, before));
        if (growth.size() == 2 && std::abs(growth[0] + growth[1]) < noise) return false;
    } else if (has_stayed) {
        return false;
    }
    tell_along(feature, place, beside, true);
    return true;
}
// It may count from either end of that, or from the middle, whatever holds the body.
static bool keeps_its_place_in_face(double way, const std::vector<double>& growth) {
    if (growth.size() < 2) return false;
    const double far = growth[0], near = -growth[1];
    return std::ranges::any_of(std::array{near, (near + far) / 2, far},
                               [way](double other) { return std::abs(way - other) < noise; });
}
// From 0 at one end of the face to 1 at the other. None while that is out of the model.
static std::optional<double> ask_share(const Zelt::Shape& face, const Math::Point3& place, const Math::Vector3& axis) {
    const std::optional<Span> span = ask_span(face, axis);
    if (!span) return {};
    return (VEC3_dot(place - Math::Point3(), axis) - span->near) / (span->far - span->near);
}
// Half the width, or a quarter, is a place in a rail, also where that was led to its own by the width only later.
static bool keeps_its_place_in_body(const MODL_feature* feature, const Math::Vector3& axis, const Math::Vector3& as_put,
                                    const Before& before) {
    if (!MODL_placement::has_places(feature)) return false;  // older ones do move twice
    if (!did_body_begin_at_0(feature, as_put)) return false;
    const Math::Point3 &then = before.start.origin, &now = feature->GetStart().origin;
    const Zelt::Shape face = ask_face(feature);
    const auto share = ask_share(face, now, axis), share_then = ask_share(before.face, then, axis);
    return keeps_its_place_in_face(VEC3_dot(now - then, axis), ask_growth(before.face, face, axis)) ||
           (share && share_then && std::abs(*share - *share_then) < noise);
}
// What a table or an assembly sets holds the feature there. A number that the user has locked, or on which what is
// below counts, isn't written anew as the feature goes along.
static void tell_if_not_written(const MODL_feature* feature, const char* role, bool moves) {
    const EXP_generic* place = feature->GetExpression(role);
    if (MODL_placement::goes_along(feature, role)) {
        if (!moves && EXP_is_rhs_locked(place)) MODL_when_left_body().tell(feature->tag(), place, true);
    } else if (MODL_placement::has_places(feature)) {
        const double beside = MODL_placement::ask_way_beside(feature, place);
        if (std::abs(beside) > noise) tell_along(feature, place, beside, true);
    }
}
// What was clicked in the middle of a face seems to belong there, however the body moves and grows. It grows along its
// own axes, also where it leans and the number doesn't count along one of them.
static bool has_left_middle(const MODL_feature* feature, const Math::Vector3& axis, const Before& before) {
    const Math::Matrix3 body = ask_carrying_frame(MODL_placement::ask_carrying_feature(feature)).axes;
    return std::ranges::any_of(std::array{body.x, body.y, body.z}, [&](const Math::Vector3& own) {
        if (std::abs(VEC3_dot(own, axis)) < noise) return false;
        const auto then = ask_share(before.face, before.start.origin, ask_axis_before(feature, own, before));
        if (!then || std::abs(*then - 0.5) > noise) return false;
        const auto now = ask_share(ask_face(feature), feature->GetStart().origin, own);
        return now && std::abs(*now - *then) > noise;
    });
}
// What counts from the pivot of a leaning body stays in its place there. It doesn't where the formula was noted
// otherwise, as in an older part, or the body has since got another place than the formula knows.
static bool tell_if_left_by_angle(const MODL_feature* feature, const char* role, const Math::Vector3& axis,
                                  const Before& before) {
    const EXP_generic* place = feature->GetExpression(role);
    const bool has_turned = VEC3_mag(ask_axis_before(feature, axis, before) - axis) > noise,
               is_new = UPDATE_ask_new_changed_flags(place->tag()).ToInt() & UPDATE_formula_change;
    if (!has_turned && !is_new) return false;
    if (MODL_meaning::is_place_from_pivot(feature, role) == MODL_counts_from_pivot(feature, role)) return false;
    const double stands = VEC3_dot(feature->GetStart().origin - feature->GetOrigin().origin, axis),
                 beside = stands - MODL_ask_length(*place);
    if (std::abs(beside) > noise) tell_along(feature, place, beside, false);
    return true;
}
// The axis is that of the number, as_put the same as it lay when the feature was put there. by_body: what the carrier
// alone would have done to it.
static void tell_if_left_body(const MODL_feature* feature, const char* role, const Math::Vector3& axis,
                              const Math::Vector3& as_put, const Before& before, double former_number, double by_body) {
    const EXP_generic* place = feature->GetExpression(role);
    const bool is_beside = place && MODL_placement::is_beside_neighbours(feature, role);
    if (!place || (is_beside && keeps_its_distance(feature, role, axis))) return;
    const auto are_alike = [](double a, double b) { return std::abs(a - b) < noise; };
    const double way = VEC3_dot(feature->GetStart().origin - before.start.origin, axis), by_itself = way - by_body,
                 change = MODL_ask_length(*place) - former_number;
    if (!EXP_is_formula(place)) {
        if (are_alike(by_body, 0)) return;
        tell_if_not_written(feature, role, !are_alike(way, 0));
        if (MODL_placement::goes_along(feature, role) && are_alike(way, by_body) &&
            has_left_middle(feature, axis, before))
            MODL_when_off_middle().tell(feature->tag(), place);
        return;
    }
    if (!are_alike(by_itself, 0) && tell_if_left_by_angle(feature, role, axis, before)) return;
    const bool goes_by_formula = are_alike(way, change), is_turned = VEC3_mag(as_put - axis) > noise;
    const bool has_stayed = goes_by_formula && !is_turned && before.ground;
    if ((!has_stayed || are_alike(by_body, 0)) && tell_if_taken_along(feature, role, axis, as_put, before, has_stayed))
        return;
    // In an older part its body had taken it along.
    if (!goes_by_formula && are_alike(by_body, 0) && is_measured_place(feature, role))
        return MODL_when_left_body().tell(feature->tag(), place, false);
    if (is_beside || are_alike(by_itself, 0) || are_alike(by_itself, change)) return;
    if (!goes_by_formula && UPDATE_ask_new_changed_flags(place->tag()).ToInt() & UPDATE_formula_change) {
        if (!MODL_placement::is_beside_others(feature, role) &&
            are_alike(MODL_placement::ask_way_from_typed(feature, role), 0))  // else that is told
            MODL_when_left_body().tell(feature->tag(), place, false);
        return;
    }
    // It belongs to the other one, as it was told. But what is measured may stay, or be out of date.
    if (MODL_counts_on_place(feature, role) && !(are_alike(way, 0) && is_measured_place(feature, role))) return;
    const bool knows = !are_alike(change, 0) || std::ranges::any_of(with_all_used({place}), has_changed),
               waited = before.ground && has_waited(place, former_number),
               by_others = *role == 'x' ? before.x_by_others : before.y_by_others;
    if (knows && !by_others && !is_moved_by_others(feature, role, as_put, waited)) return;
    // The ends of a face that turns tell nothing of a place that only stays since the other number uses the angle, or
    // whose other number goes along with it.
    const bool stays_by_other = feature->StandsByFormula("angle") && !MODL_counts_on_way(feature, role, axis, false);
    const bool turns_away = VEC3_mag(ask_axis_before(feature, axis, before) - axis) > noise &&
                            (stays_by_other || MODL_placement::goes_along(feature, *role == 'x' ? "y" : "x"));
    if (!turns_away && keeps_its_place_in_face(way, ask_growth(before.face, ask_face(feature), axis))) return;
    const double beside = MODL_placement::ask_way_beside(feature, place);
    if (are_alike(beside, 0))
        MODL_when_left_body().tell(feature->tag(), place, true);
    else
        tell_along(feature, place, beside, false);
}
// A post may push the body by its width. A part that is only measured, as a bought one, doesn't.
static bool is_measured_on_mover(const EXP_generic* number, const Expressions& movers) {
    const SCALAR_so* measure = SCALAR_ask_of_expression(number);
    if (!measure || movers.empty()) return false;
    Expressions sizes;
    for (const OM::Object* used : measure->GetUsed()) {
        const auto* piece = dynamic_cast<const RM_entity*>(used);
        const auto* maker = piece ? dynamic_cast<const MODL_feature*>(piece->GetFeature()) : nullptr;
        while (maker) {
            std::ranges::copy(FREC_ask_all_exps_of_frec(maker), std::inserter(sizes, sizes.end()));
            const MODL_feature* source = MODL_ask_source(maker);
            maker = source ? source : MODL_ask_base(maker);
        }
    }
    return have_common(with_all_used(sizes), movers);
}
static void tell_if_moved_twice(tag_t tag, const Before& before) {
    const Math::Transform &start = before.start, &carrier = before.carrier;
    const auto* feature = OM_cast_tag<MODL_feature>(tag);
    const MODL_feature* carrying = feature ? MODL_placement::ask_carrying_feature(feature) : nullptr;
    if (!carrying) return;
    const Math::Transform &now = feature->GetStart(), carrier_now = ask_carrying_frame(carrying);
    const Math::Point3 taken_to = carrier_now(carrier.inverse())(start).origin;
    const Math::Vector3 by_body = taken_to - start.origin, by_itself = now.origin - taken_to;
    const bool has_turned =
        VEC3_mag(carrier_now.axes.x - carrier.axes.x) + VEC3_mag(carrier_now.axes.z - carrier.axes.z) > noise;
    const MODL_feature* turning = has_turned ? MODL_ask_turning(carrying) : nullptr;
    const bool counts_in_part = feature->StandsByFormula("angle");
    const Math::Transform then = MODL_placement::ask_carrier_then(feature);
    const auto as_put = [&](const Math::Vector3& axis) { return then(carrier_now.inverse()(axis)); };
    const auto is_unclear = [&](const char* role,
                                const Math::Vector3& axis) {  // how far it has gone along that beside turning
        const auto turns_since = [&](const Math::Transform& before) {
            return VEC3_mag(before(carrier_now.inverse()(axis)) - axis) > noise;
        };
        if (counts_in_part || !(turns_since(carrier) || turns_since(then))) return false;
        const Math::Vector3 put = as_put(axis);
        if (const MODL_feature* one = MODL_ask_turning(carrying))
            return !MODL_ask_pivot(carrying, one) || !MODL_is_steady(carrying, one, put);
        if (MODL_placement::knows_way_when_folded(feature, role, carrying, put)) return false;
        return !MODL_ask_origin_then(carrying, then.axes) || !MODL_is_fixed(MODL_ask_anchor(feature, role, put), put);
    };
    // The other number has gone along with the body.
    const bool goes_along =
        counts_in_part && (MODL_placement::goes_along(feature, "x") || MODL_placement::goes_along(feature, "y"));
    Expressions angles;
    if (goes_along || (turning && !counts_in_part && was_put_on_tilted(feature)))
        for (const MODL_feature* one : MODL_ask_all_turning(carrying)) angles.insert(MODL_ask_angle(one));
    angles = with_all_used(angles);
    const bool has_moved = has_turned || VEC3_mag(by_body) > noise,
               is_folded = MODL_ask_all_turning(carrying).size() > 1;  // so its ways may add up to nothing
    const auto has_moved_twice = [&](const char* role, const Math::Vector3& axis) {
        const EXP_generic* place = feature->GetExpression(role);
        if (!place || std::abs(VEC3_dot(by_itself, axis)) < noise) return false;
        if (!has_moved || (!is_folded && std::abs(VEC3_dot(by_body, axis)) < noise)) return false;
        // Beside one that stands by the angle it has left its line in the body, and doesn't come back to its place.
        const bool leaves_line = goes_along && turning && MODL_is_place_by_angle(feature, role, turning, false);
        if (MODL_meaning::is_place_in_body(feature, role) || MODL_placement::is_beside_neighbours(feature, role) ||
            (!leaves_line && keeps_its_distance(feature, role, axis)))
            return false;
        const Expressions counted = with_all_used({place});
        Expressions moving = angles;
        if (!feature->StandsByFormula(role) || goes_along)
            moving.merge(ask_all_movers(carrying, axis));
        else  // a link that moves by some of what the formula counts on, and by other sizes
            moving.merge(with_all_used(ask_movers_of(MODL_ask_anchor(feature, role, axis), axis)));
        if (is_unclear(role, axis)) moving.merge(ask_all_movers(carrying, as_put(axis)));
        const bool goes_as_far = std::abs(VEC3_dot(by_itself - by_body, axis)) < noise;
        const Expressions pushing = goes_as_far ? ask_all_movers(carrying, axis) : Expressions();
        std::ranges::copy_if(counted, std::inserter(moving, moving.end()), [&](const auto* one) {
            return MODL_follows_body(one, feature, has_turned, is_measured_on_mover(one, pushing));
        });
        const bool waited = has_waited(place, *role == 'x' ? before.place.x : before.place.y);
        const Expressions changed_before = ask_changed_before(counted);
        const bool counts_on_same = std::ranges::any_of(counted, [&](const auto* one) {
            return moving.contains(one) && (waited || has_changed(one) || changed_before.contains(one));
        });
        return counts_on_same && (has_turned || !keeps_its_place_in_body(feature, axis, as_put(axis), before));
    };
    if (has_moved_twice("x", now.axes.x) || has_moved_twice("y", now.axes.y)) return MODL_when_moved_twice().tell(tag);
    for (const auto& [role, axis, number] :
         {std::tuple("x", now.axes.x, before.place.x), std::tuple("y", now.axes.y, before.place.y)})
        tell_if_left_body(feature, role, axis, as_put(axis), before, number, VEC3_dot(by_body, axis));
}

static std::optional<Before> ask_before(const MODL_feature* feature) {
    const MODL_feature* carrying = MODL_placement::ask_carrying_feature(feature);
    if (!carrying || !carrying->GetStart().scale || !feature->GetStart().scale) return {};
    return Before{feature->GetStart(), ask_carrying_frame(carrying), feature->GetPlace(), ask_face(feature),
                  ask_face(ask_lowest_boss(feature))};
}
void MODL_watch_moves(const MODL_feature* feature, bool was_built) {
    std::optional<Before> before = ask_before(feature);
    if (!before) return;
    if (!was_built) before->ground = nullptr;
    if (LeftOut* record = LeftOut::Of(feature)) {
        before = record->GetBefore();
        OM_delete_object(record);
    }
    UPDATE_tell_outcome(feature->tag(), [tag = feature->tag(), before = *before] { tell_if_moved_twice(tag, before); });
}
void MODL_note_left_out(MODL_feature* feature, bool was_built) {
    const auto begins_to_count = [&](const char* role) {  // nothing is told of numbers that are written anew
        const EXP_generic* place = feature->GetExpression(role);
        return place && !MODL_placement::goes_along(feature, role) &&
               (was_built || UPDATE_ask_new_changed_flags(place->tag()).ToInt() & UPDATE_formula_change);
    };
    const std::optional<Before> before = ask_before(feature);
    if (!before) return;
    LeftOut* record = LeftOut::Of(feature);
    if (!record && (begins_to_count("x") || begins_to_count("y"))) record = LeftOut::Note(feature, *before);
    if (!record) return;
    const auto is_by_others = [&](const char* role, const Math::Vector3& axis) {
        const EXP_generic* place = feature->GetExpression(role);
        const Math::Vector3 as_put = MODL_placement::ask_carrier_then(feature)(before->carrier.inverse()(axis));
        return place && is_moved_by_others(feature, role, as_put, false);
    };
    record->AddMoves(is_by_others("x", before->start.axes.x), is_by_others("y", before->start.axes.y));
}
