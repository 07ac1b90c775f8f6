// Gaps between solids that stand in one another. Their number is that of a gap, and a check has to know better.
#include "gaugework/overlap.h"

#include <algorithm>
#include <array>
#include <optional>
#include <unordered_map>

#include "gaugework/inputs.h"
#include "gaugework/interference.h"
#include "gaugework/measure.h"
#include "gaugework/sequencing.h"
#include "modelaid/px.h"
#include "modelstore/unit.h"
#include "numerix/to_zelt.h"
#include "occtree/as_shown.h"
#include "occtree/original.h"
#include "occtree/shadow.h"
#include "zelt/bounds.h"
#include "zelt/snaps.h"

using namespace QDS;

static bool is_gap(const SCALAR_definition_s& measured) {
    const bool is_reach = measured.result_kind == JA_MAXIMUM || measured.result_kind == JA_PROJECTED_MAXIMUM;
    return MEASURE_ask_rules(measured.kind).is_gap && !is_reach;
}

// A projected distance may begin and end beside the place where the solids meet; the shortest way doesn't.
static bool make_direct(SCALAR_definition_s* measured) {
    const MEASURE_way_s& way = MEASURE_ask_way(measured);
    if (!way.projects) return false;
    measured->method = way.takes == MEASURE_takes_sets ? JA_DISTANCE_COLLECTORS : JA_DISTANCE_OBJECTS;
    measured->result_kind = JA_MINIMUM;
    return true;
}

static tag_t ask_body_around(tag_t object) {  // whose face, edge or corner it is
    const tag_t original = OCC_ask_original_entity(object), body = ES_solid_ask_body(original);
    return body && body != original ? OCC_ask_as_shown(OCC_ask_part_occurrence(object), body) : NULL_TAG;
}

static std::vector<tag_t> ask_solids_of(tag_t object) {
    const tag_t body = ask_body_around(object);
    return MEASURE_ask_solid_bodies(body ? body : object);
}

namespace {
struct Solid {
    tag_t tag;
    Zelt::Ruler box;
};
}  // namespace

// Their boxes are smaller by half a film all round, so those that lie flat on each other are apart.
static std::vector<Solid> list_solids(const std::vector<tag_t>& objects) {
    using namespace QDS::Part::Unit;
    const double skin = Convert(GetBaseType(Metric, MEASURE_LENGTH),
                                GetBaseType(CONTEXT_ask_root_part(), MEASURE_LENGTH), MEASURE_interference::film / 2);
    const Zelt::Vec3 inwards{skin, skin, skin};
    std::vector<Solid> solids;
    for (const tag_t object : objects)
        for (const tag_t solid : ask_solids_of(object)) {
            const Zelt::Ruler box = *Zelt::loose_box(PX_ask_seen_shape(solid));
            solids.push_back({solid, {box.a + inwards, box.b - inwards}});
        }
    return solids;
}

using Pair = std::array<tag_t, 2>;  // one object on either side of the gap

// Only these can stand in one another.
static std::vector<Pair> list_close_solids(const std::vector<tag_t>& some, const std::vector<tag_t>& others) {
    std::vector<Pair> pairs;
    const std::vector<Solid> second = list_solids(MEASURE_leave_out_copies(others, some));
    for (const Solid& one : list_solids(MEASURE_leave_out_copies(some, others)))
        for (const Solid& other : second)
            if (!OCC_is_same_object(one.tag, other.tag) && !Zelt::are_apart(one.box, other.box))
                pairs.push_back({one.tag, other.tag});
    return pairs;
}

namespace {
struct Unresolved {};  // thrown where nobody can tell whether solids share anything
}  // namespace

static bool do_any_share(const std::vector<Pair>& solids, const MEASURE_interference& interference) {
    bool is_known = true;
    for (const Pair& pair : solids) {
        const auto volume = interference.ask_common_volume(pair[0], pair[1]);
        if (volume && *volume > 0) return true;
        is_known = is_known && volume;
    }
    if (!is_known) throw Unresolved();
    return false;
}

static bool stand_in_one_another(const std::vector<tag_t>& some, const std::vector<tag_t>& others) {
    return do_any_share(list_close_solids(some, others), MEASURE_interference());
}

// What the gap begins with (0) or ends with (1).
static std::vector<tag_t> ask_ends(const SCALAR_definition_s& measured, int side) {
    return measured.inputs[side] ? std::vector{measured.inputs[side]} : JAUTL_ask_objects(&measured, side);
}

static bool meet(const Zelt::Shape& one, const Zelt::Shape& other) {
    const auto way = Zelt::distance(one, other);
    return way && length(way->b - way->a) < JA_exact_enough;
}

// How far the way runs through both; nothing where it never does. A sheet is thinner than what has pierced it.
static std::optional<double> ask_shared_length(const Zelt::Ruler& way, const std::array<Zelt::Shape, 2>& solids) {
    const auto are_around = [&](const Zelt::Vec3& place) {
        return std::ranges::all_of(solids, [&](const auto& solid) { return meet(*Zelt::point(place), solid); });
    };
    if (length(way.b - way.a) < JA_exact_enough) return are_around(way.a) ? std::optional(0.0) : std::nullopt;

    std::vector stops{way.a, way.b};
    for (const Zelt::Shape& solid : solids)
        if (const auto crossings = Zelt::crossings(*Zelt::line(way.a, way.b), solid))
            stops.insert(stops.end(), crossings->begin(), crossings->end());
    std::ranges::sort(stops, {}, [&](const Zelt::Vec3& stop) { return length(stop - way.a); });
    double shared = 0;
    for (std::size_t i = 1; i < stops.size(); ++i) {
        const Zelt::Vec3 piece = stops[i] - stops[i - 1];
        if (length(piece) > JA_exact_enough && are_around(stops[i - 1] + 0.5 * piece)) shared += length(piece);
    }
    return shared > 0 ? std::optional(shared) : std::nullopt;
}

// Beside a pin in a tight bore lies a thin skin of both. A ruler along that measures how deep the pin sits.
static double ask_thinnest(double ruler) {
    using namespace QDS::Part::Unit;
    const TypeRef stored = GetBaseType(CONTEXT_ask_root_part(), MEASURE_LENGTH);
    return std::max(MEASURE_interference::film, Convert(stored, GetBaseType(Metric, MEASURE_LENGTH), ruler / 100));
}

static bool runs_through_both(const Zelt::Ruler& way, const std::vector<Pair>& solids) {
    return std::ranges::any_of(solids, [&](const Pair& pair) {
        const auto shared = ask_shared_length(way, {PX_ask_seen_shape(pair[0]), PX_ask_seen_shape(pair[1])});
        return shared && do_any_share({pair}, MEASURE_interference(ask_thinnest(*shared)));  // else they only touch
    });
}

static std::optional<Zelt::Vec3> follow(const Zelt::Vec3& start, const Zelt::Vec3& ahead, const Zelt::Shape& object) {
    const auto crossings = Zelt::crossings(*Zelt::datum_axis(start, ahead), object);
    std::optional<Zelt::Vec3> first;
    for (const Zelt::Vec3& place : crossings ? *crossings : std::vector<Zelt::Vec3>())
        if (dot(place - start, ahead) > 0 && (!first || length(place - start) < length(*first - start))) first = place;
    return first;
}

// Out of the solid, of a face that looks away from where the way leads; nothing for anything else.
static std::optional<Zelt::Vec3> ask_averted_normal(const Zelt::Shape& shape, const Zelt::Ruler& way) {
    const auto form = Zelt::form(shape);
    if (!form || !Zelt::is_face(form->kind)) return {};
    const auto spot = Zelt::project(shape, way.a);
    const bool looks_away = spot && dot(way.b - way.a, spot->normal) < -JA_exact_enough;
    return looks_away ? std::optional(spot->normal) : std::nullopt;
}

static Zelt::Vec3 leave(const Zelt::Vec3& entry, const Zelt::Vec3& ahead, const Zelt::Shape& object) {
    Zelt::Vec3 exit = entry;
    while (const auto next = follow(exit + JA_exact_enough / length(ahead) * ahead, ahead, object)) {
        if (!meet(*Zelt::point(0.5 * (exit + *next)), object)) break;
        exit = *next;
    }
    return exit;
}

// What has gone right through a body fills the way back from one side of it to the other, as wide as its end is. Less
// of a screw is in the wall of its bore, also where a chamfer has made its end small, and less of a plate's side in a
// pin. What lies all inside, like a core in its mould, nothing has gone through.
static bool has_gone_through(const Zelt::Shape& end, const Zelt::Vec3& tip, const Zelt::Vec3& back, const Pair& pair) {
    constexpr double nearly_all = 0.9;
    const std::array solids{PX_ask_seen_shape(pair[0]), PX_ask_seen_shape(pair[1])};  // its own, and the body
    const auto entry = follow(tip, back, solids[1]);
    if (!entry) return false;
    const Zelt::Ruler wall{*entry, leave(*entry, back, solids[1])};
    const double thickness = length(wall.b - wall.a), shared = ask_shared_length(wall, solids).value_or(0);
    if (shared <= 0 || shared < thickness - JA_exact_enough) return false;
    const auto common = MEASURE_interference().ask_common_volume(pair[0], pair[1]);
    if (!common) throw Unresolved();
    return *common > nearly_all * thickness * Zelt::mass(end)->amount &&
           *common < nearly_all * Zelt::mass(solids[1])->amount;
}

// Of either end, as the distance is taken.
static std::array<Zelt::Shape, 2> ask_shapes(const Pair& ends) {
    return {*JAUTL_ask_shape(MEASURE_leave_out_copies({ends[0]}, {ends[1]})),
            *JAUTL_ask_shape(MEASURE_leave_out_copies({ends[1]}, {ends[0]}))};
}

// There is no gap where the way runs through both solids, nor between faces that have passed each other, and so both
// look away from the way, nor from a face to a body through which it has gone.
static bool is_pierced(const Zelt::Ruler& way, const Pair& ends) {
    const std::vector<Pair> solids = list_close_solids({ends[0]}, {ends[1]});
    if (solids.empty()) return false;
    if (runs_through_both(way, solids)) return true;

    const std::array<Zelt::Shape, 2> shapes = ask_shapes(ends);
    const std::array normals{ask_averted_normal(shapes[0], way), ask_averted_normal(shapes[1], {way.b, way.a})};
    if (normals[0] && normals[1])
        return dot(*normals[0], *normals[1]) < -JA_exact_enough &&
               do_any_share(solids, MEASURE_interference(ask_thinnest(length(way.b - way.a))));
    for (const int side : {0, 1})
        if (normals[side] && !ask_body_around(ends[1 - side]))
            for (const Pair& pair : solids)
                if (has_gone_through(shapes[side], side ? way.b : way.a, -1 * *normals[side],
                                     {pair[side], pair[1 - side]}))
                    return true;
    return false;
}

// Another pair than the nearest one may have no gap.
static bool is_any_pierced(const std::vector<tag_t>& some, const std::vector<tag_t>& others) {
    if (!stand_in_one_another(some, others)) return false;
    for (const tag_t one : some)
        for (const tag_t other : others) {
            const auto [first, second] = ask_shapes({one, other});
            const auto way = Zelt::distance(first, second);
            if (way && is_pierced(*way, {one, other})) return true;
        }
    return false;
}

static bool is_in_overlap(const SCALAR_so* scalar, bool has_moved) {
    SCALAR_definition_s direct = scalar->GetDefinition();
    SCALAR_result_s now = scalar->GetResult();
    const bool was_projected = make_direct(&direct);
    if ((was_projected || has_moved) && MEASURE_take(scalar, direct, &now)) return false;

    const auto& [start, projected_end, end] = now.points;
    const Zelt::Ruler shortest{to_zelt(start), to_zelt(end)};
    const std::vector<tag_t> some = ask_ends(direct, 0), others = ask_ends(direct, 1);
    // What only touches where they are nearest may be pierced elsewhere.
    if (length(shortest.b - shortest.a) < JA_exact_enough) return stand_in_one_another(some, others);
    if (some.size() == 1 && others.size() == 1) return is_pierced(shortest, {some[0], others[0]});
    return is_any_pierced(some, others);
}

template <class... Given> static MQC_overlap_e answer(bool (*is_so)(Given...), Given... given) {
    try {
        return is_so(given...) ? MQC_overlap : MQC_no_overlap;
    } catch (const Unresolved&) { return MQC_overlap_unknown; }
}

namespace {
struct Seen {
    std::weak_ptr<const Zelt::Kernel> shape;
    Math::Transform place;
    bool operator==(const Seen& other) const {
        return place == other.place && !shape.owner_before(other.shape) && !other.shape.owner_before(shape);
    }
};
struct Grounds {  // of an answer
    SCALAR_definition_s measured;
    SCALAR_result_s result;
    bool has_moved, is_out_of_date;
    std::vector<Seen> objects;  // and the solids that they belong to
    bool operator==(const Grounds&) const = default;
};
}  // namespace

static std::vector<Seen> look_at(const std::vector<tag_t>& some, const std::vector<tag_t>& others) {
    std::vector<Seen> seen;
    const auto add = [&](tag_t object) {
        const auto* entity = PART_ask_shown<RM_entity>(object);
        seen.push_back({entity ? entity->GetShape() : nullptr, PX_ask_seen_transform(object)});
    };
    for (const tag_t object : MEASURE_leave_out_copies(some, others)) {
        add(object);
        std::ranges::for_each(ask_solids_of(object), add);
    }
    return seen;
}

// Each list of checks and each redraw of a label asks again, and the kernel needs long.
MQC_overlap_e MEASURE_ask_overlap(tag_t expression) {
    static auto& known = *new std::unordered_map<tag_t, std::pair<Grounds, MQC_overlap_e>>;
    const auto* result = TAG_ask<EXP_generic>(expression);
    const SCALAR_so* scalar = SCALAR_ask_of_expression(result);
    if (!scalar || !is_gap(scalar->GetDefinition())) return MQC_no_overlap;
    const CONTEXT_quiet_scope context;
    CONTEXT_set_root_part_quiet(scalar->GetPart()->tag());
    const OCC_displaced_scope displaced(MEASURE_ask_displacement);
    const SCALAR_definition_s& measured = scalar->GetDefinition();
    const std::vector<tag_t> some = ask_ends(measured, 0), others = ask_ends(measured, 1);
    Grounds now{measured, scalar->GetResult(), MEASURE_ask_asmo_value(result).has_value(),
                MEASURE_is_out_of_date(expression), look_at(some, others)};
    std::ranges::move(look_at(others, some), std::back_inserter(now.objects));
    if (const auto found = known.find(expression); found != known.end() && found->second.first == now)
        return found->second.second;
    const MQC_overlap_e overlap = answer(is_in_overlap, scalar, now.has_moved);
    known.insert_or_assign(expression, std::pair(std::move(now), overlap));
    return overlap;
}
MQC_overlap_e MEASURE_ask_overlap_of_solids(const std::vector<tag_t>& some, const std::vector<tag_t>& others) {
    return answer<const std::vector<tag_t>&, const std::vector<tag_t>&>(stand_in_one_another, some, others);
}

[[maybe_unused]] static const bool checks_know = (MQC_register_overlap(MEASURE_ask_overlap), true);
