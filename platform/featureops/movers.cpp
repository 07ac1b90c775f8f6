/*
 * Finds the numbers and formulas that can shift a feature along an axis, and compares them with
 * those that another formula uses. Most questions rest on one walk, which starts at a feature and
 * steps down to what it is measured from, carried by or based on, gathering places, sizes and
 * angles into a set of expressions. Anchors come from the same walk: they mark how far down a
 * formula already follows its ground. Where a shared name alone proves too little, values are
 * tried out in a map of substitutes, so the model itself isn't changed. Directions count as
 * perpendicular, and values as equal, within noise.
 */
#include "featureops/movers.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "corebase/om_cast.h"
#include "featureops/given.h"
#include "featureops/meaning.h"
#include "featureops/measured_place.h"
#include "featureops/pivot.h"
#include "featureops/position.h"
#include "modelstore/exp_foreign.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_text.h"
#include "numerix/to_zelt.h"
#include "numerix/vec3.h"

using namespace QDS;
using namespace Movers;

// Pairs the role of a number with the axis it pushes along, as a pointer to member, so that it can
// be applied to the axes of whichever feature is asked. Roles may share an axis, as z, distance
// and height do. A role that yields null is erased from the results by those who go through this
// table.
static constexpr struct {
    const char* role;
    Math::Vector3 Math::Matrix3::*along;
    bool is_size;  // which moves what stands at its end
} movers[] = {{"x", &Math::Matrix3::x, false},    {"y", &Math::Matrix3::y, false},
              {"z", &Math::Matrix3::z, false},    {"distance", &Math::Matrix3::z, true},
              {"width", &Math::Matrix3::x, true}, {"depth", &Math::Matrix3::y, true},
              {"height", &Math::Matrix3::z, true}};

// Those in which it is moved, before its own angle turns it.
static const Math::Matrix3& ask_plane_axes(const MODL_feature* feature) {
    // What stands on its parent is moved along the axes of that parent, because its own start
    // already contains its own angle. Without a base, the axes of its origin have to do.
    const MODL_feature* base = MODL_ask_rules(feature).stands_on == MODL_on_parent ? MODL_ask_base(feature) : feature;
    return base ? base->GetStart().axes : feature->GetOrigin().axes;
}

// That holds the feature along the axis. Null where none does.
static const RPO_dimension* ask_holding_dimension(const MODL_feature* feature, const Math::Vector3& axis) {
    // The frame sits at the zero point because only directions are turned with it here.
    const Zelt::Frame plane = Math::to_zelt(Math::Point3(), ask_plane_axes(feature));
    const auto holds = [&](const RPO_dimension* dimension) {
        const RPO_method_e method = dimension->GetMethod();
        const RM_entity* target = dimension->GetTarget();
        // An angular dimension fixes no place along an axis, and one without an expression has no
        // number to offer. Callers use the target and its shape without asking again, so both must
        // be there.
        if (!dimension->GetExpression() || !target || !target->GetShape() || method == RPO_angular) return false;
        // For a method that neither has a fixed direction nor needs a line, this stays the axis
        // itself. The first test below then passes, and only the second one decides.
        Zelt::Vec3 across = Math::to_zelt(axis);
        if (method == RPO_horizontal || method == RPO_vertical) across = plane(RPO_ask_axis(method, 0));
        // What is measured from a line is held square to it. A line at course 0 gives (-sin 0, cos
        // 0) = (0, 1), so it holds along the y of the plane and not along its x.
        if (const auto course = RPO_needs_line(method) ? RPO_ask_course(target->GetShape(), plane) : std::nullopt)
            across = plane({-std::sin(*course), std::cos(*course)});
        // The dimension must have a share along the axis, and the axis must lie in the plane,
        // since nothing drawn in a plane can hold a feature off it.
        return std::abs(dot(across, Math::to_zelt(axis))) > noise &&
               std::abs(dot(plane.z, Math::to_zelt(axis))) < noise;
    };
    const std::vector<RPO_dimension*> dimensions = RPO_ask_dimensions(feature);
    // Where several dimensions hold along the same axis, the first in their order counts.
    const auto found = std::ranges::find_if(dimensions, holds);
    return found == dimensions.end() ? nullptr : *found;
}

// Which sizes of the feature move the point at on.end along the axis. Without an end there are
// none, so whoever passes a bare feature asks about its place alone.
Expressions Movers::ask_sizes(const Support& on, const Math::Vector3& axis) {
    const Math::Transform& start = on.feature->GetStart();
    const bool is_datum = MODL_ask_rules(on.feature).is_datum();  // whose distance may be 0 now
    Expressions found;
    for (const auto& [role, along, is_size] : movers) {
        const Math::Vector3& direction = start.axes.*along;
        // A size counts only if the end lies away from the start in its direction. On a block 20
        // high, a point at the top depends on the height, while one level with the start stays
        // where it is whatever the height becomes.
        const bool reaches = on.end && (is_datum || std::abs(VEC3_dot(*on.end - start.origin, direction)) > noise);
        if (is_size && reaches && std::abs(VEC3_dot(axis, direction)) > noise)
            found.insert(on.feature->GetExpression(role));
    }
    found.erase(nullptr);
    return found;
}
// What stands on a feature turns along, but what is measured from its end only moves.
static const MODL_feature* ask_turning_end(const Support& on) {
    const MODL_feature* turning = on.measured ? MODL_ask_nearest_turning(on.feature) : nullptr;
    const std::optional<Math::Point3> pivot = MODL_ask_pivot(on.feature, turning);
    // A point at the pivot stays put when the feature turns, so the angle matters only to an end
    // at some distance from it. A support with a dimension also has an end, as ask_below and
    // ask_support fill in both.
    return pivot && VEC3_mag(on.feature->GetStart()(*pivot) - *on.end) >= noise ? turning : nullptr;
}
static Expressions ask_angle(const Support& on) {
    const MODL_feature* turning = ask_turning_end(on);
    return turning ? Expressions{MODL_ask_angle(turning)} : Expressions();
}

// A copied curve lies in its part as it does in the source's, all else as what made that.
static Math::Transform ask_way_to_source(const MODL_feature* link, const MODL_feature* source) {
    const MODL_given_s& given = *link->GetGiven();
    const auto* piece = dynamic_cast<const RM_entity*>(link->GetReferences().front().object);
    const bool is_curve = !given.start && piece && piece->GetShape() && !Zelt::form(piece->GetShape())->endless;
    const Math::Transform there = is_curve ? Math::Transform() : source->GetStart(),
                          in_its_unit{.scale = PART_ask_scale(link->GetPart()->tag(), source->GetPart()->tag())};
    // Read from the right: the place of the link is undone, the lengths are brought into the unit
    // of the source's part, and the result is put where the source lies. The order matters, since
    // the place is given in the link's own part.
    return there(in_its_unit(MODL_to_transform(given.start.value_or(given.place)).inverse()));
}
Math::Vector3 Movers::as_source_lies(const MODL_feature* link, const MODL_feature* source, const Math::Vector3& axis) {
    return ask_way_to_source(link, source)(axis);
}

// Declared ahead because the walk and the helpers for links call each other: a link asks for the
// movers of its source, which may be a link itself. The default for lowest stands here and can't
// be repeated at the definition.
static Expressions ask_movers(Support on, const Math::Vector3& axis, const MODL_feature* lowest = nullptr);

// Runs the whole walk again on the source's side, with axis and end carried over. A link without
// an end passes none, so the sizes of the source itself aren't counted then.
static Expressions ask_movers_of_source(const Support& link, const Math::Vector3& axis) {
    const MODL_feature* source = MODL_ask_source(link.feature);
    const Math::Transform there = ask_way_to_source(link.feature, source);
    return ask_movers({source, link.end ? std::optional(there(*link.end)) : std::nullopt}, there(axis));
}
// What moves the plane about which a link is mirrored moves the link, too.
static Expressions ask_movers_of_mirror(const MODL_feature* link, const Math::Vector3& axis) {
    // Only the last reference is looked at, so there must be at least one, and a mirror plane has
    // to be the last to be found.
    const MODL_reference_s last = link->GetReferences().back();
    const auto* plane = last.role == "mirror" ? dynamic_cast<const RM_entity*>(last.object) : nullptr;
    if (!plane || !plane->GetShape()) return {};
    const Zelt::Frame at = Zelt::form(plane->GetShape())->at;
    const Math::Vector3 normal = Math::to_matrix(at).z;
    // A mirror plane shifts the image along its normal only. The axis is first turned to lie as in
    // the source; if it is square to the normal, nothing that moves the plane matters.
    if (std::abs(VEC3_dot(as_source_lies(link, MODL_ask_source(link), axis), normal)) < noise) return {};
    // Asked along the normal, not the axis, since that is the way in which the plane has to move.
    // Its origin is passed as the end so that sizes of the feature that bears the plane count,
    // too. A plane without such a feature gives an empty set.
    return ask_movers({dynamic_cast<const MODL_feature*>(plane->GetFeature()), Math::to_point(at.origin)}, normal);
}

static Expressions ask_own_place(const Support& on, const Math::Vector3& axis) {
    const MODL_feature* feature = on.feature;
    // A link takes its place from its source and its mirror, so its own x, y and z aren't asked
    // for.
    if (MODL_ask_source(feature)) {
        Expressions found = ask_movers_of_source(on, axis);
        found.merge(ask_movers_of_mirror(feature, axis));
        return found;
    }
    Expressions found;
    for (const auto& [role, along, is_size] : movers)
        if (!is_size && std::abs(VEC3_dot(axis, ask_plane_axes(feature).*along)) > noise)
            found.insert(feature->GetExpression(role));
    const RPO_dimension* dimension = ask_holding_dimension(feature, axis);
    // A dimension whose method is onto adds no number here, yet ask_below still follows it to its
    // target.
    if (dimension && !RPO_is_onto(dimension->GetMethod())) found.insert(dimension->GetExpression());
    found.erase(nullptr);
    return found;
}
// Of what is held by its far side, its own sizes move the near one.
static Expressions ask_sizes_to_held_side(const MODL_feature* feature, const Math::Vector3& axis) {
    // The tool is the feature's own side that the dimension holds. If the far side of a block 40
    // wide is held at 100, its start is at 60, and a width of 50 puts it at 50. If the near side
    // is held, the end is level with the start and no size is found.
    const RPO_dimension* dimension = ask_holding_dimension(feature, axis);
    const RM_entity* held = dimension ? dimension->GetTool() : nullptr;
    return held && held->GetShape() ? ask_sizes({feature, dimension->LocateTool()}, axis) : Expressions();
}
// One step down the walk. A dimension that holds along the axis goes before whatever carries the
// feature, as it alone settles the place in that direction. A null feature ends the walk.
static Support ask_below(const Support& on, const Math::Vector3& axis) {
    if (const RPO_dimension* dimension = ask_holding_dimension(on.feature, axis)) {
        const auto* measured = dynamic_cast<const MODL_feature*>(dimension->GetTarget()->GetFeature());
        // Only an earlier feature is followed, here and below. That keeps the walk going one way,
        // so it can't run in a circle.
        if (!measured || !FREC_earlier()(measured, on.feature)) return {nullptr};
        return {measured, dimension->LocateTarget(dimension->GetTarget()->GetShape()), dimension};
    }
    const MODL_feature* carrying = MODL_placement::ask_carrying_feature(on.feature);
    const MODL_feature* below = carrying ? carrying : MODL_ask_base(on.feature);
    if (!below || !FREC_earlier()(below, on.feature)) return {nullptr};
    // A body drawn from a sketch keeps its end, so that the sizes of the sketch are measured
    // against the same point.
    if (MODL_ask_rules(on.feature).stands_on == MODL_on_sketch) return {below, on.end};
    const Math::Transform& start = on.feature->GetStart();
    // Along its own z, a feature rests on the surface where it starts, so the sizes below that
    // reach there move it. Across that, no end is passed: a boss on top of a block rises with the
    // block's height but isn't shifted by its width.
    return {below, std::abs(VEC3_dot(axis, start.axes.z)) > noise ? std::optional(start.origin) : std::nullopt};
}

// What moves the feature along an axis: its own place, and that of what it stands on or is measured from. Down to the
// lowest one, if that is given.
static Expressions ask_movers(Support on, const Math::Vector3& axis, const MODL_feature* lowest) {
    Expressions found;
    // The lowest one is tested before anything is gathered, so it adds nothing itself. If the walk
    // doesn't meet it, everything down to the ground is gathered.
    for (; on.feature && on.feature != lowest; on = ask_below(on, axis)) {
        found.merge(ask_own_place(on, axis));
        found.merge(ask_sizes(on, axis));
        found.merge(ask_angle(on));
    }
    return found;
}

Expressions Movers::ask_sizes_to_held_sides(const MODL_feature* feature, const Math::Vector3& axis,
                                            const MODL_feature* lowest) {
    Expressions found;
    for (Support on{feature}; on.feature && on.feature != lowest; on = ask_below(on, axis)) {
        found.merge(ask_sizes_to_held_side(on.feature, axis));
        // The source of a link is walked as well, with the axis turned to lie as there. The lowest
        // one isn't handed on, so that walk goes down to the source's own ground.
        if (const MODL_feature* source = MODL_ask_source(on.feature))
            found.merge(ask_sizes_to_held_sides(source, as_source_lies(on.feature, source, axis)));
    }
    return found;
}

// The given expressions and all that their formulas use, step by step: from x = a + b with b = 2 *
// c come x, a, b and c. One that is listed in without is neither kept nor followed. Since only a
// first insertion is followed, shared or circular uses end.
Expressions Movers::with_all_used(const Expressions& expressions, const Expressions& without) {
    Expressions all;
    for (std::vector waiting(expressions.begin(), expressions.end()); !waiting.empty();) {
        const EXP_generic* next = waiting.back();
        waiting.pop_back();
        if (!without.contains(next) && all.insert(next).second)
            std::ranges::copy(EXP_ask_all_used(next), back_inserter(waiting));
    }
    return all;
}

// What the formulas use of parts that aren't loaded, so that no expression stands for it: the part and the name.
static std::set<std::pair<std::string, std::string>> ask_all_away(const Expressions& expressions) {
    std::set<std::pair<std::string, std::string>> away;
    for (const EXP_generic* one : expressions)
        for (const auto& [source, name, part] : EXP_ask_foreign_sources(one))
            if (!OM_cast_tag<EXP_generic>(source)) away.emplace(part, name);
    return away;
}
bool Movers::use_closed_part(const Expressions& expressions) { return !ask_all_away(expressions).empty(); }
bool Movers::use_another_part(const Expressions& expressions, const PART_part* own) {
    return std::ranges::any_of(expressions, [own](const EXP_generic* one) { return one->GetPart() != own; }) ||
           use_closed_part(expressions);
}
// Without a loaded part there are no expressions to compare by pointer, so the pairs of part and
// name are compared instead.
static bool have_common_away(const Expressions& some, const Expressions& others) {
    const auto away = ask_all_away(some);
    if (away.empty()) return false;
    const auto of_others = ask_all_away(others);
    return std::ranges::any_of(away, [&](const auto& one) { return of_others.contains(one); });
}
// Of sizes with two names, one may be worked out from the other in a closed part.
static bool may_have_common_away(const Expressions& some, const Expressions& others) {
    const auto use_any = [](const Expressions& expressions) {
        return std::ranges::any_of(expressions, [](const auto* one) { return !EXP_ask_foreign_sources(one).empty(); });
    };
    // A looser test than have_common_away: one side must reach into a closed part and both must
    // use other parts, but no name need match. If one uses "length" and the other "half" of a
    // closed part, half may well be length / 2.
    return (use_closed_part(some) || use_closed_part(others)) && use_any(some) && use_any(others);
}
// Doesn't follow formulas itself, apart from names in closed parts. Whoever wants x = 2 * w to
// share something with w must pass sets made by with_all_used.
bool Movers::have_common(const Expressions& some, const Expressions& others) {
    return std::ranges::any_of(some, [&](const EXP_generic* one) { return others.contains(one); }) ||
           have_common_away(some, others);
}

MODL_anchor_s MODL_ask_anchor(const MODL_feature* feature, const std::string& role, const Math::Vector3& axis) {
    // An empty anchor has no movers, so MODL_is_fixed takes it as fixed. A place meant in the body
    // is anchored at its carrier without any walk.
    if (MODL_counts_on_place(feature, role)) return {};
    const MODL_feature* carrier = MODL_placement::ask_place_carrier(feature);
    return MODL_meaning::is_place_in_body(feature, role) ? MODL_anchor_s{carrier}
                                                         : MODL_ask_anchor(feature, role, axis, carrier);
}
using AreCommon = bool (*)(const Expressions& some, const Expressions& others);
// Goes down from the carrier and lets the lowest match win, so levels passed on the way needn't
// share anything. If a hole is at "wall + 5" on a boss, and the block under that boss stands at
// "wall", the anchor ends up below the block although the boss shares nothing.
static MODL_anchor_s ask_anchor(const MODL_feature* feature, const std::string& role, const Math::Vector3& axis,
                                const MODL_feature* carrier, AreCommon are_common) {
    MODL_anchor_s anchor{carrier};
    const Expressions counted = with_all_used({feature->GetExpression(role)});
    const auto shares = [&](const Expressions& movers) { return are_common(with_all_used(movers), counted); };
    // How far the source's own ground has gone isn't known here. So it carries the feature unless all of it is shared.
    const auto shares_place = [&](const Support& on) {
        const auto shares_all = [&](const Expressions& movers) {
            return std::ranges::all_of(movers, [&](const EXP_generic* mover) { return shares({mover}); });
        };
        // For an ordinary feature, one shared mover is enough. For a link, all movers of the
        // source must be shared, and those of the mirror too once one of them is. An empty set
        // passes as all shared.
        if (!shares(ask_own_place(on, axis))) return false;
        if (!MODL_ask_source(on.feature)) return true;
        const Expressions of_mirror = ask_movers_of_mirror(on.feature, axis);  // matter only to who counts on them
        return shares_all(ask_movers_of_source({on.feature}, axis)) && (!shares(of_mirror) || shares_all(of_mirror));
    };
    for (Support on{anchor.feature}; on.feature;) {
        const Support below = ask_below(on, axis);
        const MODL_feature* turning = ask_turning_end(on);
        const bool shares_sizes = shares(ask_sizes(on, axis)),
                   shares_angle = turning && MODL_is_place_by_angle(feature, role, turning);
        // If the place is shared, the formula already follows this feature, and the anchor goes
        // below it. If only sizes or the angle are shared, it stays here, and the flags tell
        // ask_movers_of what to leave out.
        if (shares_place(on) || shares(ask_sizes_to_held_side(on.feature, axis)))
            anchor = {below.feature, below.measured};
        else if (shares_sizes || shares_angle)
            anchor = {on.feature, on.measured, shares_sizes, shares_angle};
        on = below;
    }
    return anchor;
}
MODL_anchor_s MODL_ask_anchor(const MODL_feature* feature, const std::string& role, const Math::Vector3& axis,
                              const MODL_feature* carrier) {
    const MODL_anchor_s anchor = ask_anchor(feature, role, axis, carrier, have_common);
    // Of a closed part's sizes, nobody can ask what else they have to do with each other.
    if (MODL_meaning::is_place_on_ground(feature, role) && use_closed_part(with_all_used(ask_movers_of(anchor, axis))))
        return {};
    // Nothing is shared by name, but something was as the formula was written.
    const bool is_away = anchor == MODL_anchor_s{carrier} && MODL_meaning::is_place_in_part(feature, role);
    // An anchor still equal to the bare carrier means that the strict comparison found nothing.
    // Only then is the looser one tried, and it may come back with the carrier as well.
    return is_away ? ask_anchor(feature, role, axis, carrier, may_have_common_away) : anchor;
}

// A hole that has a formula, on a body that goes nowhere without it. One that it counts on is looked at by itself.
static bool stands_where_it_says(const MODL_feature* feature, const std::string& role, const Math::Vector3& axis) {
    // The overload that is given the carrier is called on purpose: the shorter one asks
    // MODL_counts_on_place, which leads back here through counts_on_any.
    return MODL_ask_rules(feature).stands_on == MODL_on_face && !MODL_meaning::is_place_in_body(feature, role) &&
           MODL_is_fixed(MODL_ask_anchor(feature, role, axis, MODL_placement::ask_place_carrier(feature)), axis);
}
// The other features whose x or y is used by this formula, directly or through further ones. If y
// is "a + 20" and a is the x of another hole, that hole is returned with a and "x". A mere number
// has no leaders, and one expression that serves as both x and y gives two entries.
std::vector<MODL_leader_s> MODL_ask_leaders(const MODL_feature* feature, const std::string& role) {
    const EXP_generic* place = feature->GetExpression(role);
    std::vector<MODL_leader_s> leaders;
    if (!EXP_is_formula(place)) return leaders;
    for (const EXP_generic* used : with_all_used({place}))
        for (const FEATURE_RECORD* owner : EXP_ask_features_of_exp(used))
            if (const auto* other = dynamic_cast<const MODL_feature*>(owner); other && other != feature)
                for (const char* number : {"x", "y"})
                    if (other->GetExpression(number) == used) leaders.push_back({other, used, number});
    return leaders;
}
// The axis as it lay when the feature was put on its carrier: taken back into the carrier as it is
// now, then out again as it was then. If the carrier has since turned from 0 to 90 degrees about
// z, an axis that now points along y comes out along x. Where either scale is 0, the present axis
// is returned.
Math::Vector3 Movers::ask_axis_as_put(const MODL_feature* feature, const std::string& role) {
    const Math::Transform start = feature->GetStart(), then = MODL_placement::ask_carrier_then(feature);
    const Math::Vector3& axis = role == "x" ? start.axes.x : start.axes.y;
    const MODL_feature* carrying = MODL_placement::ask_carrying_feature(feature);
    return then.scale && carrying && carrying->GetStart().scale ? then(carrying->GetStart().inverse()(axis)) : axis;
}
bool Movers::counts_on_any(const MODL_feature* feature, const std::string& role, const Accepts& accepts) {
    const auto& along = ask_axis_as_put;
    return std::ranges::any_of(MODL_ask_leaders(feature, role), [&](const MODL_leader_s& leader) {
        const auto& [other, used, number] = leader;
        // A leader whose number runs square to this one doesn't count, and the opposite direction
        // counts as the same. Both axes are taken as put, so a later turn of a carrier doesn't
        // spoil the comparison.
        return accepts(other, used) && std::abs(VEC3_dot(along(other, number), along(feature, role))) > noise &&
               (MODL_placement::goes_along(other, number) || stands_where_it_says(other, number, along(other, number)));
    });
}
bool Movers::is_measured_place(const MODL_feature* feature, const std::string& role) {
    const EXP_generic* place = feature->GetExpression(role);
    return place && MODL_is_measured_place(*place, with_all_used({place}), ask_axis_as_put(feature, role));
}
bool MODL_counts_on_place(const MODL_feature* feature, const std::string& role) {
    return is_measured_place(feature, role) || MODL_meaning::is_place_of_closed_part(feature, role) ||
           counts_on_any(
               feature, role,
               [carrier = MODL_placement::ask_place_carrier(feature)](const MODL_feature* other, const auto*) {
                   // Leaders on the same carrier are passed over, because they share whatever
                   // happens to that and say nothing about a place outside it.
                   return MODL_placement::ask_place_carrier(other) != carrier;
               });
}

// The feature is passed without an end, so its own sizes come in only where one of its sides is
// held by a dimension.
Expressions Movers::ask_all_movers(const MODL_feature* feature, const Math::Vector3& axis, const MODL_feature* lowest) {
    Expressions movers = with_all_used(ask_movers({feature}, axis, lowest));
    movers.merge(with_all_used(ask_sizes_to_held_sides(feature, axis, lowest)));
    return movers;
}

Expressions Movers::ask_lengths(const MODL_feature* body, const Math::Vector3& axis) {
    if (const MODL_feature* source = MODL_ask_source(body))
        return ask_lengths(source, as_source_lies(body, source, axis));
    // The end is made up, one step along the axis from the start, so a size is chosen by its
    // direction alone, and a length counts even if it is 0 now.
    Expressions found = ask_sizes({body, body->GetStart().origin + axis}, axis);
    const bool is_drawn = MODL_ask_rules(body).stands_on == MODL_on_sketch;
    if (const MODL_feature* sketch = is_drawn ? MODL_ask_base(body) : nullptr) found.merge(ask_lengths(sketch, axis));
    return with_all_used(found);
}

// Neither value may be missed by chance: a whole turn more changes nothing, nor does twice nothing.
static std::vector<Formula::Value> ask_others(const Formula::Value& value) {
    // From 360 the trials are 361 and 720.3, from 0 they are 1 and 0.3. Doubling alone would fail
    // at -0.3, which it gives back unchanged. Values that are neither truth values nor numbers
    // have no trials.
    if (const bool* is_so = std::get_if<bool>(&value)) return {!*is_so};
    const auto* number = std::get_if<Formula::Number>(&value);
    if (!number) return {};
    Formula::Number next = *number, far = *number;
    next.value += 1;
    far.value = 2 * far.value + 0.3;
    return {next, far};
}
// Anything that isn't a number is unlike everything, even itself, so a mover with such a value
// counts as affected.
static bool are_alike(const Formula::Value& a, const Formula::Value& b) {
    const auto *one = std::get_if<Formula::Number>(&a), *other = std::get_if<Formula::Number>(&b);
    return one && other && std::abs(one->value - other->value) < noise;
}
// Of a drawer that stands at "open * depth", the depth moves nothing while it is shut.
static bool has_effect(const EXP_generic* size, const EXP_generic* mover, const EXP_values& given) {
    // Tries out whether the mover's value changes with the size. With open at 0 and a depth of
    // 500, "open * depth" stays 0 for 501 and for 1000.3, so there is no effect; with open at 0.5,
    // 250 becomes 250.5. A size that can't be varied counts as having one.
    if (size == mover) return true;
    if (!with_all_used({mover}).contains(size)) return false;
    EXP_values values = given;
    const Formula::Value now = EXP_ask_value_with(mover, &values);
    const std::vector<Formula::Value> others = ask_others(EXP_ask_value_with(size, &values));
    return others.empty() || !std::ranges::all_of(others, [&](const Formula::Value& other) {
               EXP_values changed = given;
               changed[size] = other;
               return are_alike(EXP_ask_value_with(mover, &changed), now);
           });
}
// At 0, as far as they have no formulas.
static EXP_values ask_values_without(const Expressions& sizes) {
    EXP_values values;
    for (const EXP_generic* size : sizes)
        if (const auto* number = std::get_if<Formula::Number>(&size->GetValue());
            number && EXP_ask_all_used(size).empty()) {
            // The number is copied and only its value cleared, so that its unit stays. Those with
            // formulas are left out and follow from what they use.
            Formula::Number none = *number;
            none.value = 0;
            values[size] = none;
        }
    return values;
}
// With all angles at 0, since the numbers count as if nothing were turned: the gap of a hinge, at "gap * cos(lift)",
// moves nothing while the gate stands upright, but it would if that were shut. Empty where that isn't clear.
static EXP_values ask_values_unturned(const std::vector<const MODL_feature*>& turning) {
    Expressions angles;
    for (const MODL_feature* one : turning) angles.insert(MODL_ask_angle(one));
    const EXP_values unturned = ask_values_without(with_all_used(angles));
    // Clearing the plain numbers needn't bring an angle to 0: "2 * lift" becomes 0, but "90 -
    // lift" becomes 90. One such angle is enough to give up and return no substitutes.
    const auto is_shut = [&](const EXP_generic* angle) {
        EXP_values values = unturned;
        const Formula::Value value = EXP_ask_value_with(angle, &values);
        const auto* number = std::get_if<Formula::Number>(&value);
        return number && std::abs(number->value) < noise;
    };
    return std::ranges::all_of(angles, is_shut) ? unturned : EXP_values();
}
// Else its numbers count as things stand: the first bore in a gate may have been drilled while that stood upright.
static bool has_turned_since_put(const MODL_feature* feature, const std::vector<const MODL_feature*>& turning) {
    if (turning.size() > 1) return true;  // which may add up to nothing
    const MODL_feature* carrying = MODL_placement::ask_carrying_feature(feature);
    if (!carrying) return false;
    const Math::Transform then = MODL_placement::ask_carrier_then(feature), now = carrying->GetStart();
    // Two axes are compared because one alone would miss a turn about itself. A scale of 0 means
    // there is no earlier position to compare with.
    return then.scale && VEC3_mag(then.axes.x - now.axes.x) + VEC3_mag(then.axes.z - now.axes.z) > noise;
}
// That something was shared is noted with the formula.
static bool share_away(const MODL_feature* feature, const std::string& role, const Expressions& counted,
                       const Expressions& movers) {
    return have_common_away(counted, movers) ||
           (MODL_meaning::is_place_in_part(feature, role) && may_have_common_away(counted, movers));
}
// Whether the formula uses anything that moves its carrier along the axis or turns it. Without
// with_effect, a shared expression is enough; with it, one must really change a mover, or the
// carrier must be fitted in.
bool MODL_counts_on_way(const MODL_feature* feature, const std::string& role, const Math::Vector3& axis,
                        bool with_effect) {
    const MODL_feature* carrier = MODL_placement::ask_place_carrier(feature);
    Expressions movers = ask_movers({carrier}, axis);
    movers.merge(ask_sizes_to_held_sides(carrier, axis));
    const std::vector<const MODL_feature*> turning = MODL_ask_all_turning(carrier);
    for (const MODL_feature* one : turning) movers.insert(MODL_ask_angle(one));
    const EXP_values unturned =
        with_effect && has_turned_since_put(feature, turning) ? ask_values_unturned(turning) : EXP_values();
    // An effect in either state is enough: as things stand, or with the angles at 0. If unturned
    // is empty, both tests are the same.
    const auto moves_it = [&](const EXP_generic* used) {
        return std::ranges::any_of(movers, [&](const EXP_generic* mover) {
            return has_effect(used, mover, {}) || has_effect(used, mover, unturned);
        });
    };
    const Expressions counted = with_all_used({feature->GetExpression(role)});
    const auto is_fitted = [&] {  // what its length follows from moves it on what lies below, and nothing else does
        // Only movers above the formula's anchor are looked at. A shelf whose length is "width - 2
        // * wall" and that stands at "wall" is fitted, as wall also belongs to its lengths. At
        // "wall + shift" it isn't, since shift is a free number that moves it and has no part in
        // its length.
        const Expressions on_way = ask_all_movers(carrier, axis, MODL_ask_anchor(feature, role, axis, carrier).feature);
        const Expressions lengths = ask_lengths(carrier, axis);
        const auto lets_it_slide = [&](const EXP_generic* one) {
            return EXP_ask_all_used(one).empty() && !lengths.contains(one) && moves_it(one);
        };
        const auto fits_it_in = [&](const EXP_generic* one) { return lengths.contains(one) && moves_it(one); };
        return std::ranges::none_of(on_way, lets_it_slide) && std::ranges::any_of(on_way, fits_it_in);
    };
    return is_measured_place(feature, role) || MODL_meaning::is_place_of_closed_part(feature, role) ||
           counts_on_any(feature, role, [](const auto*, const auto*) { return true; }) ||
           share_away(feature, role, counted, with_all_used(movers)) ||  // whose effect can't be tried
           (have_common(counted, with_all_used(movers)) &&
            (!with_effect || std::ranges::any_of(counted, moves_it) || is_fitted()));
}

static bool moves(const EXP_generic* size, const Expressions& movers, const EXP_values& given) {
    return std::ranges::any_of(movers, [&](const EXP_generic* mover) { return has_effect(size, mover, given); });
}
bool Movers::moves_now(const EXP_generic* size, const MODL_feature* body, const Math::Vector3& axis) {
    return moves(size, ask_movers({body}, axis), {});
}
// Whether the size still moves the body once the plain numbers that merely slide it are 0. A
// drawer as long as depth that stands at "open * depth" isn't moved by depth then, though it may
// be now; one at "depth + open" still is.
bool Movers::moves_while_shut(const EXP_generic* size, const MODL_feature* body, const Math::Vector3& axis) {
    const Expressions movers = ask_movers({body}, axis), lengths = ask_lengths(body, axis);
    Expressions sliding = with_all_used(movers);
    // The lengths keep their values, as a body with no length would tell nothing about where it
    // stands.
    std::erase_if(sliding, [&](const EXP_generic* one) { return lengths.contains(one); });
    if (use_closed_part(sliding)) return true;  // which can't be shut, not even to try
    return moves(size, movers, ask_values_without(sliding));
}

// Finds the end anew from the dimension, just as ask_below does, so an anchor needn't keep a
// point. Without a dimension there is no end, and no sizes or angle of that feature are found.
Support Movers::ask_support(const MODL_anchor_s& anchor) {
    const RPO_dimension* measured = anchor.measured;
    if (!measured) return {anchor.feature};
    return {anchor.feature, measured->LocateTarget(measured->GetTarget()->GetShape()), measured};
}
// What can still move the ground that the formula doesn't follow. The place at the anchor is
// included without asking, since ask_anchor goes further down when that is shared.
Expressions Movers::ask_movers_of(const MODL_anchor_s& anchor, const Math::Vector3& axis) {
    if (!anchor.feature) return {};
    const Support on = ask_support(anchor);
    Expressions found = ask_own_place(on, axis);
    if (!anchor.counts_on_sizes) found.merge(ask_sizes(on, axis));
    if (!anchor.counts_on_angle) found.merge(ask_angle(on));
    found.merge(ask_movers(ask_below(on, axis), axis));
    return found;
}
// Fixed means that no expression is left over, not that the values are 0: a plain number that
// could be edited is enough to make it movable.
bool MODL_is_fixed(const MODL_anchor_s& anchor, const Math::Vector3& axis) {
    return ask_movers_of(anchor, axis).empty();
}

bool MODL_counts_on_angle(const EXP_generic* size, const MODL_feature* turning) {
    const Expressions angle = with_all_used({MODL_ask_angle(turning)});
    return size && have_common(with_all_used({size}), angle);
}
static bool is_measured_in(const EXP_generic* expression, Part::Unit::MeasureRef measure) {
    return expression->GetUnit().IsValid() && GetMeasure(expression->GetUnit()) == measure;
}
// A number without a unit may be an angle, but beside one it is a ratio.
Expressions MODL_ask_angles(const MODL_feature* turning) {
    const EXP_generic* angle = MODL_ask_angle(turning);
    Expressions used = with_all_used({angle});
    const bool has_angle = std::ranges::any_of(
        used, [angle](const EXP_generic* one) { return one != angle && is_measured_in(one, MEASURE_ANGLE); });
    // With "lift * share", where lift is in degrees and share has no unit, lift is kept and share
    // dropped. With no other angle in use, only lengths are dropped, so a bare number that makes
    // up the angle stays.
    std::erase_if(used, [has_angle](const EXP_generic* one) {
        return has_angle ? !is_measured_in(one, MEASURE_ANGLE) : is_measured_in(one, MEASURE_LENGTH);
    });
    return used;
}
bool MODL_turns_in_face(const MODL_feature* feature, const MODL_feature* turning) {
    // Directions can be compared only within one part, so across parts the answer is yes. The
    // cross product also vanishes for opposite axes, which turn in the same face.
    return turning->GetPart() != feature->GetPart() ||
           VEC3_mag(VEC3_cross(feature->GetStart().axes.z, turning->GetStart().axes.z)) < noise;
}
bool MODL_is_place_by_angle(const MODL_feature* feature, const std::string& role, const MODL_feature* turning,
                            bool by_sizes) {
    const EXP_generic* place = feature->GetExpression(role);
    Expressions angle = by_sizes ? with_all_used({MODL_ask_angle(turning)}) : MODL_ask_angles(turning);
    Expressions sizes{turning->GetExpression("width"), turning->GetExpression("depth")};
    sizes.erase(nullptr);
    sizes = with_all_used(sizes);
    Expressions only_sizes = sizes;
    // What serves the sizes alone is taken out of the formula's uses, so a place at half the width
    // isn't mistaken for one by angle. What the angle uses as well stays in.
    std::erase_if(only_sizes, [&](const EXP_generic* one) { return angle.contains(one); });
    const Expressions counted = place ? with_all_used({place}, only_sizes) : Expressions();
    if (!have_common(counted, angle)) return false;
    if (MODL_turns_in_face(feature, turning)) return true;
    // Half the length of a ramp whose slope is asin(rise / length) is a place along that. But where a brace is as long
    // as its angle wants it, "run" says how far it reaches in the part.
    std::erase_if(angle, [](const EXP_generic* one) { return !EXP_ask_all_used(one).empty(); });
    // Only numbers without formulas are left in angle here. For the brace, with its angle from
    // rise and run and its width from both, sizes include the two and the answer is yes. For the
    // ramp, width uses length but not rise, so "length / 2" gives no.
    return std::ranges::includes(counted, angle) || std::ranges::includes(sizes, angle);
}
