#include "spacework/foreign_geometry.h"

#include "corebase/facts.h"
#include "modelstore/displayable.h"

static tag_t shown(tag_t object) {
    const auto* found = PART_ask_shown<QDS::RM_object>(object);
    return found ? found->tag() : object;
}

static QDS::Facts<GEOM_facts_s> facts(shown);
GEOM_facts_s& GEOM_facts(tag_t object) { return facts[object]; }
const GEOM_facts_s& GEOM_ask_facts(tag_t object) { return facts.ask(object); }

tag_t ES_ask_object_for_view(tag_t object, tag_t view) {
    const auto& in_views = GEOM_ask_facts(object).in_views;
    const auto found = in_views.find(view);
    return found == in_views.end() ? NULL_TAG : found->second;
}
