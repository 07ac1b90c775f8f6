/*
 * Finds the point about which a turning feature takes others round, and uses it to work out where
 * these would be at other angles. Walks go from a feature down to what carries it, with its
 * dimensions as side ways, and collect what has an angle. Formulas are tried with 180 and 77
 * degrees more, without editing anything, to see whether a place goes round a point. Search hands
 * that point up from the turning feature, each time in the coordinates of the feature asked about.
 * MODL_unfold then turns the chain back one by one, from the lowest.
 */
#include "featureops/pivot.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

#include "featureops/given.h"
#include "featureops/movers.h"
#include "featureops/sizes.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_text.h"
#include "modelstore/unit.h"
#include "numerix/rotation.h"
#include "numerix/to_zelt.h"

using namespace QDS;
using Features = std::set<const MODL_feature*>;

// An angle dimension comes before the feature's own "angle". Null where there is neither, which is
// how the walks below tell what doesn't turn.
const EXP_generic* MODL_ask_angle(const MODL_feature* feature) {
    for (const RPO_dimension* dimension : MODL_placement::ask_driving(feature))
        if (dimension->IsAngle()) return dimension->GetExpression();
    return feature->GetExpression("angle");
}
// Only for a feature that has an angle. A formula that comes to 0 isn't at rest, as it may come to
// something else, nor is a typed 0 that has an event in this update.
static bool is_at_rest(const MODL_feature* feature) {  // as what is only held parallel
    const EXP_generic* angle = MODL_ask_angle(feature);
    const auto* number = std::get_if<Formula::Number>(&angle->GetValue());
    return !EXP_is_formula(angle) && number && number->value == 0 &&
           UPDATE_ask_entity_event(angle->tag()) == UPDATE_no_event;
}
// A link goes on with its source, in whatever part that is. Otherwise what is below must be
// earlier than the feature, or a walk down could come round to where it began.
static const MODL_feature* ask_below(const MODL_feature* feature) {
    if (const MODL_feature* source = MODL_ask_source(feature)) return source;
    const MODL_feature* carrying = MODL_placement::ask_carrying_feature(feature);
    const MODL_feature* below = carrying ? carrying : MODL_ask_base(feature);
    return below && FREC_earlier()(below, feature) ? below : nullptr;
}
// The feature itself counts, and so does one at rest. Null when the walk ends without an angle.
const MODL_feature* MODL_ask_nearest_turning(const MODL_feature* feature) {
    while (feature && !MODL_ask_angle(feature)) feature = ask_below(feature);
    return feature;
}

// What a feature is measured from may turn it, too. With those that are at rest.
static Features ask_all_with_angle(const MODL_feature* feature) {
    // Pieces without a feature and the end of the way down both give null, which is skipped when
    // its turn comes. "reached" lets each feature in once, though several dimensions may lead to
    // it.
    Features reached, turning;
    for (std::vector waiting{feature}; !waiting.empty();) {
        const MODL_feature* next = waiting.back();
        waiting.pop_back();
        if (!next || !reached.insert(next).second) continue;
        if (MODL_ask_angle(next)) turning.insert(next);
        waiting.push_back(ask_below(next));
        for (const RPO_dimension* dimension : MODL_placement::ask_driving(next))
            for (const RM_entity* piece : {dimension->GetTarget(), dimension->GetReference()})
                if (piece) waiting.push_back(dynamic_cast<const MODL_feature*>(piece->GetFeature()));
    }
    return turning;
}
std::vector<const MODL_feature*> MODL_ask_all_turning(const MODL_feature* feature) {
    Features turning = ask_all_with_angle(feature);
    // One that is alone stays even at rest, so a door at 0 is still what turns its handle. With a
    // frame at 0 and a door at 30 only the door is left, and with both at 0 none is.
    if (turning.size() > 1) std::erase_if(turning, is_at_rest);
    return {turning.begin(), turning.end()};
}
// Null for none as well as for several, since the callers need one angle that answers for the
// whole turn.
const MODL_feature* MODL_ask_turning(const MODL_feature* feature) {
    const std::vector<const MODL_feature*> turning = MODL_ask_all_turning(feature);
    return turning.size() == 1 ? turning.front() : nullptr;
}

constexpr double noise_of_places = 1e-6;

// ---- A place that counts on the angle ----
namespace {
struct Way {
    double angle = 0;
    Zelt::Vec3 held{};  // of the point that its dimensions hold, in the plane
};
struct Steady {
    Zelt::Vec3 way{};                 // to it from there
    std::vector<Zelt::Vec3> moved{};  // by the angle, where no point stays: what is held
};
}  // namespace
// With "a * 2" and "77" this gives "(a * 2) + 77[degrees]". The brackets make the addition count
// for the whole formula, and a comment has to go first, as it would stand in the middle. A number
// without a unit gets a bare 77. Only the returned values have the change; the expression keeps
// its own.
static EXP_values ask_values_with_more(const EXP_generic* expression, const std::string& degrees) {
    const std::string more = degrees + (expression->GetUnit().IsValid() ? "[degrees]" : ""),
                      formula = "(" + EXP_remove_comment(expression->GetFormula()) + ") + " + more;
    return {{expression, EXP_ask_value_if_edited(expression, formula, expression->GetUnit())}};
}
// How the feature would go if that expression, on which its angle counts, had so many degrees more.
static Way ask_way(const MODL_feature* turning, const EXP_generic* expression, const std::string& degrees) {
    EXP_values values = ask_values_with_more(expression, degrees);
    const EXP_generic& angle = *MODL_ask_angle(turning);
    Way way{MODL_ask_angle(angle, EXP_ask_value_with(&angle, &values)) - MODL_ask_angle(angle)};
    // Each length pushes the held point along its own course, so the changes add up to one way in
    // the plane. Angles don't move that point and are left out.
    for (const RPO_dimension* dimension : MODL_placement::ask_driving(turning)) {
        if (dimension->IsAngle()) continue;
        const EXP_generic& size = *dimension->GetExpression();
        const double length = MODL_ask_length(size, EXP_ask_value_with(&size, &values)) - MODL_ask_length(size);
        way.held = way.held + length * dimension->GetCourse();
    }
    return way;
}
// Half a turn takes what goes round to the other side of the point that stays. None where the place doesn't count on
// the expression.
static std::optional<Steady> ask_steady(const MODL_feature* turning, const EXP_generic* expression) try {
    // Not a quarter: the place may have the angle's tangent.
    const Way half = ask_way(turning, expression, "180"), less = ask_way(turning, expression, "77");
    // Half a turn moves the held point by twice its way to the centre, so half of that leads
    // there. The other angle proves it: with the point at (10, 0) and the centre at (0, 0), half a
    // turn gives (-20, 0) and so (-10, 0) as the way. 77 degrees must then give about (-7.75,
    // 9.74). If they give anything else, no point stays, and both movements are returned instead.
    if (Zelt::length(half.held) + Zelt::length(less.held) < noise_of_places) return {};
    const Zelt::Vec3 steady = 0.5 * half.held, across{-steady.y, steady.x};
    const Zelt::Vec3 round = (1 - std::cos(less.angle)) * steady - std::sin(less.angle) * across;
    const bool stays = Zelt::length(less.held - round) < noise_of_places;
    return stays ? Steady{steady} : Steady{{}, {half.held, less.held}};
} catch (const Zelt::Failure&) { return {}; }  // it is no angle, or the place can't be had with that one

// A lever is drawn from its corner, whose place is then a formula with the angle in it. So the corner goes round
// another point.
static Steady ask_steady(const MODL_feature* turning) {
    const auto is_plain = [](const RPO_dimension* dimension) {
        const RPO_method_e method = dimension->GetMethod();
        return dimension->IsAngle() ||
               ((method == RPO_horizontal || method == RPO_vertical) && !dimension->GetReference());
    };
    const auto counts_on_angle = [&](const RPO_dimension* dimension) {
        return !dimension->IsAngle() && MODL_counts_on_angle(dimension->GetExpression(), turning);
    };
    const std::vector<RPO_dimension*> driving = MODL_placement::ask_driving(turning);
    // An empty answer means that the held point itself stays. That also goes for dimensions that
    // are not plainly horizontal or vertical from one target, as their courses aren't looked into
    // here.
    if (std::ranges::none_of(driving, counts_on_angle) || !std::ranges::all_of(driving, is_plain)) return {};
    const std::set angles = MODL_ask_angles(turning);
    std::vector<const EXP_generic*> counted{MODL_ask_angle(turning)};
    // The angle comes first, then what it is worked out from, since the place may use the same
    // source and not the angle's own name. The list grows while it is read, hence the index, and
    // what is in it already isn't added again, so this comes to an end.
    for (std::size_t i = 0; i < counted.size(); ++i) {
        const std::optional<Steady> steady = ask_steady(turning, counted[i]);
        // What is no angle, as a sign, moves the point without turning it.
        if (steady && (steady->moved.empty() || angles.contains(counted[i]))) return *steady;
        for (const EXP_generic* used : EXP_ask_all_used(counted[i]))
            if (!std::ranges::count(counted, used)) counted.push_back(used);
    }
    return {};
}
// The ways found above are in the coordinates of this plane, and its z is the axis of the turn.
// Without a base the feature's own origin serves.
static Math::Transform ask_plane(const MODL_feature* turning) {
    const MODL_feature* base = MODL_ask_base(turning);
    return base ? base->GetStart() : turning->GetOrigin();
}
// True as well where the place doesn't count on the angle at all, as "moved" is empty then, too.
bool MODL_has_steady_point(const MODL_feature* turning) { return ask_steady(turning).moved.empty(); }
// With a centre that stays there is nothing in "moved", and this holds for any axis. Otherwise
// both trial movements must be square to the axis: a slider that went by (-20, 0) and (-7.8, 0) is
// steady along y, but not along x.
bool MODL_is_steady(const MODL_feature* feature, const MODL_feature* turning, const Math::Vector3& axis) {
    const std::vector<Zelt::Vec3> moved = ask_steady(turning).moved;
    const bool is_linked = turning->GetPart() != feature->GetPart();  // whose axes may be others
    const Zelt::Vec3 along = Math::to_zelt(ask_plane(turning).inverse()(axis));
    return std::ranges::all_of(
        moved, [&](Zelt::Vec3 way) { return !is_linked && std::abs(dot(way, along)) < noise_of_places; });
}

namespace {
// Answers are kept for each pair, and they go by the places at the time of asking. So one of these
// serves for a single question and isn't kept while the model goes on.
class Search {
public:
    // only_places: whatever its own angle is measured from.
    Search(const MODL_feature* feature, MODL_placement::Model* model, bool only_places = false)
        : m_part(OM_ask_object_tag(feature->GetPart())), m_model(model), m_only_places(only_places) {}

    std::optional<Math::Point3> find(const MODL_feature* feature, const MODL_feature* turning) {
        // The empty entry is there before the search begins, so a pair that leads back to itself
        // finds no point instead of going on for ever. The search adds entries of its own
        // meanwhile, which leaves this one in its place in a map.
        const auto [known, is_new] = m_found.try_emplace({feature, turning});
        if (is_new) known->second = look_for(feature, turning);
        return known->second;
    }
    // Features of another part, or all without a model, are taken as they were last stored. The
    // rest are asked where they stand in the update that is under way.
    Math::Transform start_of(const MODL_feature* feature) {
        if (!is_in_model(feature)) return feature->GetStart();
        return MODL_placement(*m_model).start_now(feature);
    }

private:
    std::optional<Math::Point3> look_for(const MODL_feature* feature, const MODL_feature* turning) {
        if (feature == turning) return find_held_point(turning);
        const MODL_feature* below = ask_below(feature);
        const std::optional<Math::Point3> pivot = below ? find(below, turning) : std::nullopt;
        // What is below may not turn with it while the target of a dimension does, so the
        // dimensions are tried before giving up.
        if (!pivot) return find_by_dimensions(feature, turning);
        if (!MODL_ask_source(feature)) {
            // From the coordinates of what is below to the common ones, and from there into the
            // feature's own. A start with scale 0 can't be inverted, so it gives no point.
            const Math::Transform start = start_of(feature);
            return start.scale ? std::optional(start.inverse()(start_of(below)(*pivot))) : std::nullopt;
        }

        const Math::Point3 here =
            Math::Transform{.scale = PART_ask_scale(OM_ask_object_tag(below->GetPart()),
                                                    OM_ask_object_tag(feature->GetPart()))}(*pivot);
        // A linked body begins where it was at first, and has moved since as its source has.
        if (const std::optional<Zelt::Frame>& first = feature->GetGiven()->first_start)
            return feature->GetOrigin().inverse()(MODL_to_transform(*first)(here));
        return MODL_ask_rules(below).serves == MODL_as_sketch ? std::optional(here) : std::nullopt;
    }

    bool is_in_model(const MODL_feature* feature) const {
        return m_model && OM_ask_object_tag(feature->GetPart()) == m_part;
    }
    // As the feature finds it. A sketch that is left out has its curves all the same.
    Zelt::Shape shape_of(const RM_entity* piece, const MODL_feature* feature) {
        // Null when the step of the model no longer shows a curve with that name, and the callers
        // then find no point.
        auto* maker = dynamic_cast<MODL_feature*>(piece->GetFeature());
        if (!maker || !is_in_model(feature)) return piece->GetShape();
        if (piece->GetWhole()) return MODL_placement(*m_model).shape_before(piece, feature);
        for (const Zelt::Curve& shown : m_model->step_of(maker).shown)
            if (RM_make_id(*maker, shown.name) == piece->GetId()) return shown.shape;
        return nullptr;
    }

    // What is measured from a feature turns with it, as a mesh does that lies on a door. All its dimensions must agree
    // about which point that is. The way between two points doesn't turn.
    std::optional<Math::Point3> find_by_dimensions(const MODL_feature* feature, const MODL_feature* turning) {
        const Math::Transform start = start_of(feature);
        std::optional<Math::Point3> found;
        for (const RPO_dimension* dimension : MODL_placement::ask_driving(feature)) {
            if (m_only_places && dimension->IsAngle()) continue;
            const RM_entity *target = dimension->GetTarget(), *tool = dimension->GetTool();
            const auto* measured = target ? dynamic_cast<const MODL_feature*>(target->GetFeature()) : nullptr;
            const bool is_earlier = measured && FREC_earlier()(measured, feature);
            const std::optional<Math::Point3> pivot = is_earlier ? find(measured, turning) : std::nullopt;
            // One dimension that is measured from something that doesn't turn, or between two
            // pieces, is enough to spoil the answer, since it would hold the feature back.
            if (!pivot || dimension->GetReference()) return {};
            if (dimension->IsAngle()) continue;
            // The point is shifted by the way from the target to the tool. With the pivot at (0,
            // 0), the target at (30, 0) and the tool at (30, 5), the feature goes round (0, 5).
            // Where the method needs a line, the pivot is taken as it is.
            Math::Point3 here = start_of(measured)(*pivot);
            if (!RPO_needs_line(dimension->GetMethod())) {
                const Zelt::Shape from = shape_of(target, feature), to = shape_of(tool, feature);
                if (!from || !to) return {};
                const Zelt::Vec3 held = dimension->FlattenTool(to, Math::to_zelt(start)).point;
                here = here + (start(Math::to_point(held)) - dimension->LocateTarget(from));
            }
            if (found && VEC3_mag(here - *found) > noise_of_places) return {};
            found = here;
        }
        return found && start.scale ? std::optional(start.inverse()(*found)) : std::nullopt;
    }

    // By its dimensions, which may all hold the same, or by its own "x" and "y".
    std::optional<Math::Point3> find_held_point(const MODL_feature* turning) {
        const Zelt::Frame start = Math::to_zelt(start_of(turning));
        std::vector<Zelt::Vec3> held;
        for (const RPO_dimension* dimension : MODL_placement::ask_driving(turning)) {
            if (dimension->IsAngle()) continue;
            const RM_entity* piece = dimension->GetTool();
            const Zelt::Shape tool = piece ? shape_of(piece, turning) : nullptr;
            if (!tool || RPO_joins_lines(dimension->GetMethod())) return {};
            held.push_back(dimension->FlattenTool(tool, start).point);
        }
        // Its own origin is the held point when "x" or "y" places it, or when no dimension does.
        // Added to the others, it must agree with them like any of these.
        if (held.empty() || turning->GetExpression("x") || turning->GetExpression("y")) held.push_back({});
        const auto differs = [&](Zelt::Vec3 point) { return Zelt::length(point - held.front()) > noise_of_places; };
        if (std::ranges::any_of(held, differs)) return {};
        const MODL_feature* base = MODL_ask_base(turning);
        const Math::Transform plane = base ? start_of(base) : turning->GetOrigin();
        // The way to the centre is in the plane's coordinates, the held point in the feature's, so
        // the way has to go through the common ones first. It is zero when the held point is the
        // centre.
        const Math::Vector3 beside = plane(Math::to_vector(ask_steady(turning).way));
        return Math::to_point(held.front()) + start_of(turning).inverse()(beside);
    }

    const tag_t m_part;
    MODL_placement::Model* const m_model;
    const bool m_only_places;
    std::map<std::pair<const MODL_feature*, const MODL_feature*>, std::optional<Math::Point3>> m_found;
};
}  // namespace

std::optional<Math::Point3> MODL_ask_pivot(const MODL_feature* feature, const MODL_feature* turning,
                                           MODL_placement::Model* model) try {
    // The point is in the feature's own coordinates. None for no turning feature, and none when a
    // shape or value can't be had.
    return turning ? Search(feature, model).find(feature, turning) : std::nullopt;
} catch (const Zelt::Failure&) { return {}; }

bool MODL_counts_from_pivot(const MODL_feature* feature, const std::string& role, MODL_placement::Model* model) try {
    const MODL_feature *carrying = MODL_placement::ask_carrying_feature(feature), *turning = MODL_ask_turning(carrying);
    if (!turning || !feature->GetStart().scale || MODL_turns_in_face(feature, turning)) return false;
    if (!MODL_is_place_by_angle(feature, role, turning, false) || !MODL_has_steady_point(turning)) return false;
    const std::optional<Math::Point3> pivot = MODL_ask_pivot(carrying, turning, model);
    if (!pivot) return false;
    const Math::Transform start = feature->GetStart(), now = Search(carrying, model).start_of(carrying);
    // The stored axis is taken along to where the carrying feature is now, while the way runs from
    // the feature's origin to the pivot.
    const Math::Vector3 axis = now(carrying->GetStart().inverse()(role == "x" ? start.axes.x : start.axes.y)),
                        way = now(*pivot) - feature->GetOrigin().origin;
    const EXP_generic &place = *feature->GetExpression(role), &angle = *MODL_ask_angle(turning);
    // The number must change just as the pivot's coordinate does along the turned axis. With the
    // pivot 100 along that axis, "100 * cos(angle) + 30" at 0 goes from 130 to -70 for half a
    // turn, and 100 * (-1 - 1) is -200 as well. So the 30 is counted from the pivot. Some change
    // is required, or an expression that moves nothing would pass.
    const auto goes_as_pivot = [&](const EXP_generic* expression) {
        bool counts = false;
        for (const char* degrees : {"180", "77"}) {
            EXP_values values = ask_values_with_more(expression, degrees);
            const double turn = MODL_ask_angle(angle, EXP_ask_value_with(&angle, &values)) - MODL_ask_angle(angle),
                         change = MODL_ask_length(place, EXP_ask_value_with(&place, &values)) - MODL_ask_length(place);
            const Math::Vector3 turned = MTX3_rot_about_axis(ask_plane(turning).axes.z, turn) * axis;
            if (std::abs(change - VEC3_dot(way, turned - axis)) > noise_of_places) return false;
            counts = counts || std::abs(change) > noise_of_places;
        }
        return counts;
    };
    return std::ranges::any_of(MODL_ask_angles(turning), goes_as_pivot);
} catch (const Zelt::Failure&) { return false; }  // it comes to no length with other angles

// Those at rest are in it, too, as an angle that is 0 now may have been another one then. The
// order matters to MODL_unfold, where each builds on the turn of those below.
static std::vector<const MODL_feature*> ask_chain(const MODL_feature* feature) {  // from the lowest
    const Features turning = ask_all_with_angle(feature);
    std::vector<const MODL_feature*> chain(turning.begin(), turning.end());
    std::ranges::sort(chain, FREC_earlier());
    return chain;
}
std::optional<MODL_folded> MODL_ask_folded(const MODL_feature* feature) {
    MODL_folded folded;
    for (const MODL_feature* one : ask_chain(feature)) {
        // The numbers serve as keys within one part, so a turning feature of another part leaves
        // no answer. With nothing that turns the map is empty, which is an answer.
        if (one->GetPart() != feature->GetPart()) return {};
        folded[one->GetNumber()] = one->GetStart().axes;
    }
    return folded;
}
MODL_folded MODL_ask_unfolded(const MODL_feature* feature) {
    MODL_folded unfolded;
    const std::vector<const MODL_feature*> chain = ask_chain(feature);
    // As if none had turned: each gets the axes of the plane in which the lowest turns.
    for (const MODL_feature* one : chain) unfolded[one->GetNumber()] = ask_plane(chain.front()).axes;
    return unfolded;
}
// Each is turned back about its own pivot, unless it only goes along with what is below it.
std::optional<Math::Transform> MODL_unfold(const MODL_feature* feature, const MODL_folded& then,
                                           MODL_placement::Model* model) try {
    Search search(feature, model, true);
    const Math::Transform now = search.start_of(feature);
    const std::vector<const MODL_feature*> chain = ask_chain(feature);
    Math::Matrix3 lay = chain.empty() ? now.axes : ask_plane(chain.front()).axes;
    Math::Transform turn;
    Math::Point3 origin = now.origin;
    for (const MODL_feature* one : chain) {
        const auto known = one->GetPart() == feature->GetPart() ? then.find(one->GetNumber()) : then.end();
        // One that isn't known keeps the axes of the one before it, and so is laid flat on that.
        if (known != then.end()) lay = known->second;
        const Math::Transform below = turn, back = Math::Transform{{}, search.start_of(one).axes}.inverse();
        // "back" undoes how it lies now and "lay" puts it as it was, both without an origin, so
        // this is a mere rotation. If it equals the one from below, this feature's own angle
        // hasn't changed and its pivot isn't needed.
        turn = Math::Transform{{}, lay}(back);
        if (VEC3_mag(turn.axes.x - below.axes.x) + VEC3_mag(turn.axes.z - below.axes.z) < noise_of_places) continue;
        const std::optional<Math::Point3> pivot = search.find(feature, one);
        if (!pivot || !MODL_has_steady_point(one)) return {};
        // The arm has been turned by what is below already, so only the rest is added. With the
        // pivot at (0, 0), the origin at (0, 10) and a quarter turn to undo, the arm goes from (0,
        // 10) to (10, 0), and the origin moves by (10, -10).
        const Math::Vector3 arm = now.origin - now(*pivot);
        origin = origin + (turn(arm) - below(arm));
    }
    return Math::Transform{origin, turn(now.axes), now.scale};
} catch (const Zelt::Failure&) { return {}; }
std::optional<Math::Point3> MODL_ask_origin_then(const MODL_feature* feature, const Math::Matrix3& then,
                                                 const MODL_folded& folded, MODL_placement::Model* model) {
    const std::optional<Math::Transform> start = MODL_unfold(feature, folded, model);
    // The axes must come out as they were then. If not, something else has turned the feature as
    // well, and the origin would be wrong, so there is none.
    const bool lies_so = start && VEC3_mag(start->axes.x - then.x) + VEC3_mag(start->axes.z - then.z) < noise_of_places;
    return lies_so ? std::optional(start->origin) : std::nullopt;
}
