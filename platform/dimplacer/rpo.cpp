#include "dimplacer/rpo.h"

#include <algorithm>

#include "corebase/error_texts.h"
#include "corebase/facts.h"
#include "featurecore/iset.h"
#include "featureops/type_rules.h"
#include "modelstore/solid_pieces.h"
#include "modelstore/update.h"
#include "undoledger/undo.h"

using namespace QDS;

static const ERROR_texts texts{
    {RPO_overspecified, "The position is overspecified."},
    {RPO_underspecified, "The position is underspecified."},
    {RPO_parallel_to_normal, "The direction of the object is parallel to the normal of the placement face."},
    {RPO_first_edge_not_straight, "The target of a perpendicular dimension has to be straight."},
    {RPO_not_of_feature, "This is no positioning dimension of the feature."},
    {RPO_not_on_target, "The object is not on the body that the feature is on, or belongs to no feature."},
    {RPO_same_sketch, "Both objects belong to the sketch."},
    {RPO_same_feature, "Both objects belong to the same feature."},
    {RPO_not_on_sketch, "One of the objects has to be a curve of the sketch."},
    {RPO_not_on_feature, "One of the objects has to belong to the feature that is positioned."},
    {RPO_no_feature, "There is no feature to position."},
    {RPO_no_dimensions, "The feature has no positioning dimensions."},
    {RPO_bad_edge, "The edge can't be used for positioning."},
    {RPO_edge_not_straight, "The edge has to be straight."},
    {RPO_face_not_flat, "The face has to be flat."},
    {RPO_curve_not_straight, "The curve has to be a line."},
    {RPO_angle_to_bent_edge, "An angle needs a straight edge."},
    {RPO_angle_to_bent_face, "An angle needs a flat face."},
    {RPO_angle_to_bent_curve, "An angle needs a line."},
    {RPO_groove_by_face, "A groove is positioned by one of its edges, not by a face."},
    {RPO_groove_along_axis, "Along its axis, a groove can't be measured from a cylinder."},
    {RPO_constrained_from_outside, "The sketch is constrained to other objects already."},
    {RPO_on_path, "A sketch on a path is positioned by that."},
    {RPO_associated_origin, "The sketch is positioned by its origin."}};

RPO_parms_e RPO_ask_parms(RPO_method_e method) {
    switch (method) {
        case RPO_horizontal:
            return HORZ_DIST_PARMS;
        case RPO_vertical:
            return VERT_DIST_PARMS;
        case RPO_angular:
            return ANGL_EDGE_PARMS;
        case RPO_parallel_at_distance:
        case RPO_line_onto_line:
            return PARA_EDGE_PARMS;
        default:
            return RPO_needs_line(method) ? PERP_DIST_PARMS : PARA_DIST_PARMS;
    }
}

static QDS::Facts<RPO_facts_s> facts;
RPO_facts_s& RPO_facts(const FEATURE_RECORD* feature) { return facts[feature->tag()]; }
const RPO_facts_s& RPO_ask_facts(const FEATURE_RECORD* feature) { return facts.ask(feature->tag()); }

int rpo_ask_constrained(FEATURE_RECORD* feature) {
    const auto solution = RPO_ask_solution(static_cast<MODL_feature*>(feature));
    if (!solution || solution->has_needless) return RPO_overspecified;
    return solution->open ? RPO_underspecified : 0;
}
int move_rpo_feature(const FEATURE_RECORD* feature) {
    int error = 0;
    {
        UNDO_change change("Positioning", UNDO_hidden);
        error = UPDATE_do_update_no_message();
        if (!error) change.keep();
    }
    if (error) UPDATE_log_entity_to_update(feature->tag());  // which the update has taken off its list
    return error;
}
FEATURE_RECORD* RPO_ask_positioned(FEATURE_RECORD* feature) {
    FEATURE_RECORD* master = ISET_is_an_iset_frec(feature) ? ISET_ask_master_of_iset(feature) : nullptr;
    return master ? master : feature;
}
int count_rpo_dim(const FEATURE_RECORD* feature) {
    return static_cast<int>(std::ranges::count_if(
        RPO_ask_dimensions(feature), [](const RPO_dimension* dimension) { return dimension->GetExpression(); }));
}
bool RPO_can_be_edited(const FEATURE_RECORD* feature) {
    const FEATURE_RECORD* positioned = RPO_ask_positioned(const_cast<FEATURE_RECORD*>(feature));
    return RPO_can_be_positioned(positioned) && !feature->IsSuppressed() &&
           (!MODL_ask_rules(positioned).is_sketch() || count_rpo_dim(positioned));
}

static std::string (*describe_start)(const MODL_feature&, const Zelt::Frame&) = [](auto&, auto&) {
    return std::string();
};
void RPO_set_describer(std::string (*describe)(const MODL_feature&, const Zelt::Frame&)) { describe_start = describe; }
std::string RPO_describe_place(MODL_feature* feature) {
    const Zelt::Result<Zelt::Frame> start = RPO_ask_coming_start(feature);
    return start ? describe_start(*feature, *start) : "";
}

void blank_rpo_dim(RPO_blank_e mode, const FEATURE_RECORD* feature) { RPO_show_dimensions(feature, mode == RPO_show); }

FEATURE_RECORD* RPO_ask_owner(tag_t object) {
    const auto* entity = PART_ask_shown<RM_entity>(object);
    if (!entity) return nullptr;
    if (entity->GetSubtype() != RM_edge || !entity->GetWhole())
        return dynamic_cast<FEATURE_RECORD*>(entity->GetFeature());
    FEATURE_RECORD* latest = nullptr;
    for (PART_member* maker : RM_ask_makers(entity))
        if (auto* feature = dynamic_cast<FEATURE_RECORD*>(maker);
            feature && (!latest || FREC_earlier()(latest, feature)))
            latest = feature;
    return latest;
}

RPO_topology_s RPO_ask_avail_topology_for_rpo(const FEATURE_RECORD* record) {
    RPO_topology_s topology;
    auto* feature = const_cast<MODL_feature*>(dynamic_cast<const MODL_feature*>(record));
    if (!feature) return topology;
    const bool is_sketch = MODL_ask_rules(feature).is_sketch();
    for (const RM_entity* entity : RM_ask_entities_of_part(OM_ask_object_tag(feature->GetPart()))) {
        const tag_t tag = entity->tag();
        const FEATURE_RECORD* owner = RPO_ask_owner(tag);
        if (entity->GetType() == RM_datum_plane || entity->GetType() == RM_datum_axis) {
            if (!owner || FREC_earlier()(owner, feature)) topology.datums.push_back(tag);
            continue;
        }
        if (!entity->GetWhole() || !owner || (!is_sketch && entity->GetWhole() != feature->GetBody())) continue;
        const bool is_face = entity->GetSubtype() == RM_face;
        if (owner == feature)
            (is_face ? topology.tool_faces : topology.tool_edges).push_back(tag);
        else if (FREC_earlier()(owner, feature))
            (is_face ? topology.target_faces : topology.target_edges).push_back(tag);
    }
    return topology;
}
