#include "featureops/placement.h"

#include "modelstore/solid_pieces.h"
#include "numerix/to_zelt.h"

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

static MODL_feature* ask_maker(const PART_part* part, const std::string& face) {
    const std::vector<PART_member*> makers = RM_ask_makers(OM_ask_object_tag(part), face);
    return makers.empty() ? nullptr : dynamic_cast<MODL_feature*>(makers.front());
}
MODL_feature* MODL_placement::ask_carrying_feature(const PART_part* part, const std::string& face, bool on_several) {
    MODL_feature* maker = ask_maker(part, face);
    while (maker && on_several && !maker->m_edges->empty() && MODL_ask_rules(maker).stands_on == MODL_on_face) {
        MODL_feature* below = ask_maker(part, maker->m_edges->front());
        if (!below || !FREC_earlier()(below, maker)) break;
        on_several = maker->m_on_several;
        maker = below;
    }
    const bool has_place = !maker || !maker->m_target || MODL_ask_rules(maker).stands_on == MODL_on_face;
    return has_place ? maker : maker->m_target.get();  // a blend, say, has none
}
MODL_feature* MODL_placement::ask_carrying_feature(const MODL_feature* feature) {
    switch (MODL_ask_rules(feature).stands_on) {
        case MODL_on_face:
            if (feature->m_edges->empty()) return nullptr;
            return ask_carrying_feature(feature->GetPart(), feature->m_edges->front(), feature->m_on_several);
        case MODL_on_first_reference: {
            const std::vector<MODL_reference_s> references = feature->GetReferences();
            if (references.empty()) return nullptr;
            return ask_maker(feature->GetPart(), static_cast<const RM_entity*>(references.front().object)->GetId());
        }
        case MODL_on_sketch:
        case MODL_on_parent:
            break;
    }
    return nullptr;
}
// A groove counts up a boss and down a bore.
Math::Transform MODL_placement::ask_begin(const std::string& type, const MODL_feature* carrying,
                                          Math::Transform start) {
    if (MODL_ask_rules(type).positioned != MODL_by_rims || !MODL_ask_rules(carrying).cuts) return start;
    start.axes.y = -1 * start.axes.y;
    start.axes.z = -1 * start.axes.z;
    return start;
}
Math::Transform MODL_placement::ask_begin(const MODL_feature* feature) {
    const MODL_feature* carrying = ask_carrying_feature(feature);
    return ask_begin(feature->GetType(), carrying, carrying->m_start);
}
std::optional<Math::Transform> MODL_placement::ask_carrier(const MODL_feature* feature) {
    MODL_feature* carrying = ask_carrying_feature(feature);
    if (!carrying || !FREC_earlier()(carrying, feature)) return {};
    return ask_begin(feature->GetType(), carrying, MODL_to_transform(m_model.step_of(carrying).start));
}
Math::Transform MODL_placement::seen_from_origin(const MODL_feature* feature, const Math::Transform& place) {
    return feature->m_origin->inverse()(place);
}
Math::Transform MODL_placement::ask_carried(const MODL_feature* feature) {
    const std::optional<Math::Transform> carrier = ask_carrier(feature);
    if (!carrier) return feature->m_origin;
    const Math::Transform& noted = feature->m_carrier;
    const Math::Transform before = noted.scale ? noted : seen_from_origin(feature, *carrier);
    return *carrier == before ? Math::Transform() : (*carrier)(before.inverse());
}

Math::Transform MODL_placement::ask_zero(const MODL_feature* feature) {
    const Math::Transform from = ask_begin(feature)(feature->m_carrier->inverse());
    Math::Transform zero = feature->m_start;
    const Math::Vector3 way = from.origin - zero.origin;
    zero.origin = zero.origin + VEC3_dot(way, zero.axes.x) * zero.axes.x;
    const bool stays_on_axis = MODL_ask_rules(feature).positioned == MODL_by_rims;
    if (!stays_on_axis) zero.origin = zero.origin + VEC3_dot(way, zero.axes.y) * zero.axes.y;
    return zero;
}

void MODL_placement::stay_there(MODL_feature* feature, Math::Transform from, const MODL_place_s& numbers_there) {
    from.origin = from.origin - numbers_there.x * from.axes.x - numbers_there.y * from.axes.y;
    feature->m_carrier = from.inverse()(ask_begin(feature));
}
