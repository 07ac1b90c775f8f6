#include "modelstore/condemned.h"

#include <set>

#include "modelstore/solid.h"

static auto& condemned_objects = *new std::set<tag_t>;

bool RM_ask_condemned_state(tag_t object) {
    const auto* entity = TAG_ask<QDS::RM_entity>(object);
    return (entity && entity->IsInternal()) || condemned_objects.contains(object);
}
void RM_set_condemned_state(tag_t object, bool condemned) {
    if (auto* entity = TAG_ask<QDS::RM_entity>(object); entity && !entity->GetFeature())
        return entity->SetInternal(condemned);
    if (condemned)
        condemned_objects.insert(object);
    else
        condemned_objects.erase(object);
}
