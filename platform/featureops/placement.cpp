#include "featureops/placement.h"

#include <algorithm>

#include "modelstore/solid_pieces.h"
#include "numerix/to_zelt.h"
#include "spacework/face_span.h"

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

// ---- From where one on a face counts ----
// Tops of one height that meet are one face, called after the oldest boss, but larger than that made it.
static bool is_joint(const RM_entity* face) {
    constexpr double noise = 1e-6;
    const MODL_feature* maker = ask_maker(face->GetPart(), face->GetId());
    const bool may_be = maker && MODL_ask_rules(maker).stands_on == MODL_on_face;
    const Zelt::Shape made = may_be ? POINT_ask_made_face(face->tag()) : nullptr;
    if (!made) return false;
    const Zelt::Ruler was = *Zelt::box(made), is = *Zelt::box(face->GetShape());
    const Zelt::Vec3 below = was.a - is.a, above = is.b - was.b;
    return std::max({below.x, below.y, below.z, above.x, above.y, above.z}) > noise;
}
// Of an imported shaft, wherever its file has that.
static Math::Transform ask_end(const RM_entity* face, const std::string& type, Math::Transform begin) {
    const Zelt::Result<Zelt::Frame> along = MODL_ask_frame_on(type, face->GetShape(), begin);
    if (!along) return begin;
    const Zelt::Shape made = POINT_ask_made_face(face->tag()), whole = made ? made : face->GetShape();
    const Zelt::Form form = *Zelt::form(whole);
    const auto ask_way = [&](double v) {
        return dot(Zelt::evaluate(whole, form.u0, v)->point - along->origin, along->x);
    };
    begin.origin = begin.origin + std::min(ask_way(form.v0), ask_way(form.v1)) * Math::to_vector(along->x);
    return begin;
}
MODL_placement::Footing MODL_placement::ask_footing(const RM_entity* face, const std::string& type) {
    const bool on_several = is_joint(face);
    const MODL_feature* carrying = ask_carrying_feature(face->GetPart(), face->GetId(), on_several);
    if (!carrying) return {};
    const Math::Transform begin = ask_begin(type, carrying, carrying->m_start);
    const bool is_imported_shaft =
        MODL_ask_rules(type).positioned == MODL_by_rims && !MODL_ask_rules(carrying).has_history;
    return {is_imported_shaft ? ask_end(face, type, begin) : begin, on_several};
}
void MODL_placement::stand_on(MODL_feature* feature, const RM_entity* face, const Footing& footing) {
    feature->AddFace(face);
    feature->m_on_several = footing.on_several;
    if (footing.zero != ask_begin(feature)) stay_there(feature, footing.zero, {});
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
