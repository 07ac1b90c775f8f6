#include "modelstore/solid.h"

#include <algorithm>
#include <map>
#include <unordered_map>

using QDS::RM_entity;
using QDS::Zelt::Body;
using QDS::Zelt::Element;

static const QDS::OM::Class<RM_entity, PART_member> entity_class{"QDS::RM_entity", "QDS::RM", 1};

// An id is the kernel's, a chain of faces: "34:side 2/34:top@36:wall" is "Extrude(3) side 2 / top at Hole(4) wall". A
// feature is not named twice in a row. Pieces that nothing else tells apart have numbers, "36:wall@2".
std::string RM_entity::GetUserObjectName() const {
    static const std::map<char, const char*> joints{{'/', " / "}, {'@', " at "}, {'+', " and "}, {'(', "("}};
    const std::string& id = m_id;
    std::string name;
    tag_t last_feature = NULL_TAG;
    for (std::size_t at = 0, end; at < id.size(); at = end) {
        end = std::min(id.find_first_of("/@+(", at + 1), id.size());
        const auto joint = joints.find(id[at]);
        const std::string face = id.substr(at + (joint != joints.end()), end - at - (joint != joints.end()));
        const std::size_t colon = face.find(':');
        if (colon == std::string::npos) {
            name += " (" + face + ")";
            continue;
        }
        if (joint != joints.end()) name += joint->second;
        const tag_t feature = std::stoul(face);
        if (std::exchange(last_feature, feature) != feature) name += OM_ask_user_name(feature) + " ";
        name += face.substr(colon + 1);
    }
    return name;
}

// ---- Asking ----
bool RM_is_entity(tag_t object) { return TAG_ask<RM_entity>(object); }
void RM_ask_entity_type_and_subtype(tag_t object, int* type, int* subtype) {
    const auto* entity = TAG_ask<RM_entity>(object);
    *type = entity ? entity->GetType() : 0;
    *subtype = entity ? entity->GetSubtype() : 0;
}

std::vector<RM_entity*> RM_ask_entities_of_part(tag_t part) {
    return OM_ask_referrers<RM_entity>(TAG_ask_pointer_of_tag(part), "part");
}
std::vector<RM_entity*> RM_ask_entities_of_feature(tag_t feature) {
    return OM_ask_referrers<RM_entity>(TAG_ask_pointer_of_tag(feature), "feature");
}

// ---- Keeping up with the part ----
// An edge belongs to the younger of its faces' features, as the rim of a hole does to the hole.
static std::vector<RM_entity_s> elements_of(const Body& body) {
    std::vector<RM_entity_s> elements;
    for (const Element& face : body.faces)
        elements.push_back({RM_solid, RM_face, static_cast<tag_t>(std::stoul(face.id)), face.id, face.shape});
    for (const Element& edge : body.edges) {
        tag_t feature = NULL_TAG;
        for (const int face : edge.next) feature = std::max(feature, elements[face].feature);
        elements.push_back({RM_solid, RM_edge, feature, edge.id, edge.shape});
    }
    return elements;
}

void RM_update_entities(tag_t part, const Body& body, const std::vector<RM_entity_s>& others) {
    std::vector<RM_entity_s> wanted = elements_of(body);
    wanted.insert(wanted.begin(), others.begin(), others.end());
    std::unordered_map<std::string, const RM_entity_s*> missing;  // by id: what has no object yet
    for (const RM_entity_s& entity : wanted) missing.emplace(entity.id, &entity);

    const auto take = [&](const std::string& id, RM_entity* object) {
        const auto found = missing.find(id);
        if (found == missing.end()) return false;
        if (object->m_id.get() != id) object->m_id = id;
        if (!same(object->m_shape, found->second->shape)) object->m_shape = found->second->shape;
        missing.erase(found);
        return true;
    };
    std::vector<RM_entity*> lost;
    for (RM_entity* object : RM_ask_entities_of_part(part))
        if (!take(object->m_id, object)) lost.push_back(object);
    // A face or an edge that was split lives on in a piece, a piece in the whole that is healed.
    for (RM_entity* object : lost)
        if (const Element* element = find(body, object->m_id); !element || !take(element->id, object))
            OM_delete_object(object);

    for (const RM_entity_s& entity : wanted) {
        if (!missing.erase(entity.id)) continue;
        auto* object = OM_create_object<RM_entity>();
        object->SetPart(TAG_ask<PART_part>(part));
        object->m_type = entity.type;
        object->m_subtype = entity.subtype;
        object->m_id = entity.id;
        object->m_shape = entity.shape;
        object->m_feature = TAG_ask<PART_member>(entity.feature);
    }
}
