// What can be seen and picked of a part: its solid body with faces and edges, its lines, points and datums. They keep
// their tags as long as they are there, however the part changes around them.
#pragma once
#include "modelstore/entity_types.h"
#include "modelstore/part.h"
#include "zelt/geometry.h"

struct RM_entity_s {
    int type, subtype;
    tag_t feature;
    std::string id;  // the tag of its first feature and its role there, "34:top", as the kernel follows it
    QDS::Zelt::Shape shape;
};

// For whoever builds the part: makes its entities those of the body, and the others. Those already there stay.
void RM_update_entities(tag_t part, const QDS::Zelt::Body& body, const std::vector<RM_entity_s>& others);

namespace QDS {

class RM_entity final : public PART_member {
public:
    std::string GetUserObjectName() const override;  // "Extrude(3) top", "Extrude(3) side 2 / top"
    int GetType() const { return m_type; }
    int GetSubtype() const { return m_subtype; }
    const std::string& GetId() const { return m_id; }
    const Zelt::Shape& GetShape() const { return m_shape; }  // in the space and unit of its part
    PART_member* GetFeature() const { return m_feature; }

private:
    friend void ::RM_update_entities(tag_t part, const QDS::Zelt::Body& body, const std::vector<RM_entity_s>& others);
    OM::Value<int> m_type{1, "type"}, m_subtype{2, "subtype"};
    OM::String m_id{3, "id"};
    OM::Value<Zelt::Shape> m_shape{4, "shape"};
    OM::Ref<PART_member> m_feature{5, "feature"};
};

}  // namespace QDS

bool RM_is_entity(tag_t object);
void RM_ask_entity_type_and_subtype(tag_t object, int* type, int* subtype);  // 0 and 0 for what is no entity
std::vector<QDS::RM_entity*> RM_ask_entities_of_part(tag_t part);            // the oldest first
std::vector<QDS::RM_entity*> RM_ask_entities_of_feature(tag_t feature);
