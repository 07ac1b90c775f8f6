// Gaps between solids that stand in one another. Their number is that of a gap, and a check has to know better.
#include "gaugework/overlap.h"

#include <algorithm>

#include "gaugework/interference.h"
#include "gaugework/measure.h"
#include "gaugework/properties.h"
#include "gaugework/sequencing.h"
#include "modelaid/px.h"
#include "modelstore/unit.h"
#include "numerix/to_zelt.h"
#include "numerix/vec3.h"
#include "occtree/as_shown.h"
#include "occtree/original.h"
#include "occtree/shadow.h"
#include "proofline/check.h"

using namespace QDS;

static bool is_gap(const SCALAR_definition_s& measured) {
    constexpr SCALAR_kind_e kinds[] = {SCALAR_distance,       SCALAR_projected_distance, SCALAR_local_distance,
                                       SCALAR_component_sets, SCALAR_collectors,         SCALAR_projected_collectors,
                                       SCALAR_generic};
    const bool is_reach = measured.result_kind == JA_MAXIMUM || measured.result_kind == JA_PROJECTED_MAXIMUM;
    return std::ranges::count(kinds, measured.kind) && !is_reach;
}

// A projected distance may begin and end beside the place where the solids meet; the shortest way doesn't.
static bool make_direct(SCALAR_definition_s* measured) {
    const bool is_of_sets = measured->method == JA_DISTANCE_PROJECTED_COLLECTORS;
    if (!is_of_sets && measured->method != JA_DISTANCE_PROJECTED) return false;
    measured->method = is_of_sets ? JA_DISTANCE_COLLECTORS : JA_DISTANCE_OBJECTS;
    measured->result_kind = JA_MINIMUM;
    return true;
}

static std::vector<tag_t> ask_solids_of(tag_t object) {  // or the one whose face it is
    const tag_t original = OCC_ask_original_entity(object), body = ES_solid_ask_body(original);
    if (!body || body == original) return MEASURE_ask_solid_bodies(object);
    return MEASURE_ask_solid_bodies(OCC_ask_as_shown(OCC_ask_part_occurrence(object), body));
}

bool MEASURE_stand_in_one_another(tag_t first, tag_t second) {
    MEASURE_interference interference;
    for (const tag_t one : ask_solids_of(first))
        for (const tag_t other : ask_solids_of(second))
            if (!OCC_is_same_object(one, other) && *interference.ask_common_volume(one, other) > 0) return true;
    return false;
}

// Of what the gap begins with (0) or ends with (1).
static std::vector<tag_t> ask_solids_around(const Zelt::Shape& place, const SCALAR_definition_s& measured, int side) {
    const tag_t input = measured.inputs[side];
    std::vector<tag_t> solids;
    for (const tag_t object : input ? std::vector{input} : JAUTL_ask_objects(&measured, side))
        for (const tag_t solid : ask_solids_of(object)) {
            const auto way = Zelt::distance(place, PX_ask_seen_shape(solid));
            if (way && length(way->b - way->a) < JA_exact_enough) solids.push_back(solid);
        }
    return solids;
}

// Beside a pin in a tight bore lies a thin skin of both. A ruler along that measures how deep the pin sits.
static double ask_thinnest(double ruler) {
    using namespace QDS::Part::Unit;
    const TypeRef stored = GetBaseType(CONTEXT_ask_root_part(), MEASURE_LENGTH);
    return std::max(MEASURE_interference::film, Convert(stored, GetBaseType(Metric, MEASURE_LENGTH), ruler / 100));
}

bool MEASURE_is_in_overlap(tag_t expression) {
    const auto* result = TAG_ask<EXP_generic>(expression);
    const SCALAR_so* scalar = SCALAR_ask_of_expression(result);
    if (!scalar || !is_gap(scalar->GetDefinition())) return false;
    const CONTEXT_quiet_scope context;
    CONTEXT_set_root_part_quiet(scalar->GetPart()->tag());
    const OCC_displaced_scope displaced(MEASURE_ask_displacement);
    SCALAR_definition_s direct = scalar->GetDefinition();
    SCALAR_result_s now = scalar->GetResult();
    const bool was_projected = make_direct(&direct);
    if ((was_projected || MEASURE_ask_asmo_value(result)) && MEASURE_take(scalar, direct, &now)) return false;

    const auto& [start, projected_end, end] = now.points;
    const Zelt::Shape middle = *Zelt::point(to_zelt(start + 0.5 * (end - start)));
    const std::vector<tag_t> others = ask_solids_around(middle, direct, 1);
    if (others.empty()) return false;
    MEASURE_interference interference(ask_thinnest(VEC3_mag(end - start)));
    for (const tag_t one : ask_solids_around(middle, direct, 0))
        for (const tag_t other : others)
            if (one != other && *interference.ask_common_volume(one, other) > 0) return true;  // else they only touch
    return false;
}

[[maybe_unused]] static const bool checks_know = (MQC_register_overlap(MEASURE_is_in_overlap), true);
