#include "modelstore/condemned.h"

#include <set>

static auto& condemned_objects = *new std::set<tag_t>;

bool RM_ask_condemned_state(tag_t object) { return condemned_objects.contains(object); }
void RM_set_condemned_state(tag_t object, bool condemned) {
    if (condemned)
        condemned_objects.insert(object);
    else
        condemned_objects.erase(object);
}
