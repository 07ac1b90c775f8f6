#include "featureops/way_back.h"

#include <algorithm>

#include "zelt/topology.h"

using QDS::RM_entity, QDS::Zelt::Body;

void MODL_way_back::note(const MODL_feature& feature, MODL_digest_t digest) {
    if (m_features.contains(feature.tag())) return;
    Past past{feature.GetLastChange(), feature.GetPlace(), feature.GetStart(), {}};
    for (const RM_entity* entity : RM_ask_entities_of_feature(feature.tag()))
        if (entity->GetType() != RM_solid)
            past.shown.push_back({entity->GetId().substr(RM_make_id(feature, "").size()), entity->GetShape()});
    m_features.try_emplace(feature.tag(), digest, std::move(past));
}

void MODL_way_back::note_body(const MODL_feature& feature, MODL_digest_t digest) {
    if (!digest || m_bodies.contains(feature.tag())) return;
    const std::vector<RM_entity*> own = RM_ask_entities_of_feature(feature.tag());
    const auto whole = std::ranges::find(own, RM_make_id(feature, "body"), &RM_entity::GetId);
    if (whole == own.end()) return;
    Body body{(*whole)->GetShape(), {}, {}};
    std::vector<QDS::Zelt::Shape> faces, edges;
    for (const RM_entity* piece : RM_ask_entities_of_body((*whole)->tag())) {
        const bool is_face = piece->GetSubtype() == RM_face;
        (is_face ? body.faces : body.edges).push_back({piece->GetId(), piece->GetShape(), {}});
        (is_face ? faces : edges).push_back(piece->GetShape());
    }
    const auto bounds = QDS::Zelt::edges_of_faces(faces, edges);
    for (std::size_t face = 0; face < bounds->size(); ++face)
        for (const int edge : bounds.value[face]) {
            body.faces[face].next.push_back(edge);
            body.edges[edge].next.push_back(face);
        }
    m_bodies.try_emplace(feature.tag(), digest, std::move(body));
}

template <class Known> static auto find_in(const Known& known, const MODL_feature& feature, MODL_digest_t digest) {
    const auto found = known.find(feature.tag());
    return found != known.end() && found->second.first == digest ? &found->second.second : nullptr;
}
auto MODL_way_back::find(const MODL_feature& feature, MODL_digest_t digest) const -> const Past* {
    return find_in(m_features, feature, digest);
}
const Body* MODL_way_back::find_body(const MODL_feature& feature, MODL_digest_t digest) const {
    return find_in(m_bodies, feature, digest);
}
