// Whether an object is a body, a face or an edge.
#pragma once
#include "modelstore/displayable.h"
#include "modelstore/entity_types.h"

inline bool RM_is_solid(tag_t object, RM_solid_subtype_e subtype) {
    return RM_ask_entity_type(object) == RM_solid && RM_ask_entity_subtype(object) == subtype;
}
inline bool RM_is_solid(const QDS::DisplayableObject* entity, RM_solid_subtype_e subtype) {
    return entity->GetType() == RM_solid && entity->GetSubtype() == subtype;
}
