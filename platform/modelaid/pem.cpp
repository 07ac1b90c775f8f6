/*
 * Turns objects and features into the tags that stand for them in the displayed part, and keeps
 * the session's list of what a part module holds out of sight.
 */
#include "modelaid/pem.h"

#include "modelstore/solid.h"
#include "occtree/occ.h"
#include "occtree/original.h"

using namespace QDS;

tag_t PEM__find_displayed_object(tag_t object, tag_t occurrence) {
    const tag_t prototype = OCC_ask_original_entity(object);
    const auto* entity = TAG_ask<DisplayableObject>(prototype);
    // A sleeping or unknown prototype has nothing to show, but an occurrence passes this test
    // whatever its prototype's state.
    if (!OCC_is_part_occurrence(object) && (!entity || entity->IsAsleep())) return NULL_TAG;
    if (entity && occurrence && OCC_ask_prototype_of_occ(occurrence) == PART_ask_part_of_object(prototype))
        return OCC_find_occurrence(occurrence, prototype);
    return PART_ask_part_of_object(object) == CONTEXT_ask_root_part() ? object : NULL_TAG;
}

bool PEM__find_display_objects_for_frec(tag_t feature, tag_t occurrence, OM::Set* displayed) {
    const std::vector<RM_entity*> entities = RM_ask_entities_of_feature(feature);
    bool all = !entities.empty();
    for (const RM_entity* entity : entities) {
        // Several faces of one body all lead to that body, which the set then holds once.
        const RM_entity* whole = entity->GetWhole() ? entity->GetWhole() : entity;
        const tag_t found = PEM__find_displayed_object(whole->tag(), occurrence);
        if (found) displayed->insert(found);
        // The loop goes on after a miss, so the caller still gets the others when the answer is
        // false.
        all = all && found;
    }
    return all;
}

static auto& out_of_sight = *new std::set<tag_t>;
bool PEM_is_shown_in_part_module(tag_t object) { return !out_of_sight.contains(object); }
void PEM_set_shown_in_part_module(tag_t object, bool shown) {
    if (shown)
        out_of_sight.erase(object);
    else
        out_of_sight.insert(object);
}
