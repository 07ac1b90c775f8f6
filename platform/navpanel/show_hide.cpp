#include "navpanel/show_hide.h"

#include <algorithm>

#include "modelaid/looks.h"
#include "modelstore/solid.h"
#include "occtree/occ.h"
#include "undoledger/undo.h"

bool PN_execute_show_hide(const std::vector<tag_t>& objects, bool show) {
    std::vector<tag_t> changing;
    for (const tag_t object : objects) {
        if (PART_ask_shown<QDS::DisplayableObject>(object) && ES_is_blanked(object) == show) changing.push_back(object);
        // What an assembly alone hides is shown there by whoever works on its part in place.
        const tag_t seen = show ? OCC_find_occurrence(CONTEXT_ask_work_occ(), object) : NULL_TAG;
        if (seen && seen != object && ES_is_blanked(seen)) changing.push_back(seen);
    }
    if (changing.empty()) return false;
    UNDO_change change(show ? "Show" : "Hide");
    for (const tag_t object : changing) LOOK_set_blanked(object, !show);
    change.keep();
    return true;
}

bool PN_is_hidden(const FEATURE_RECORD& feature) {
    std::vector<QDS::RM_entity*> begun = RM_ask_entities_of_feature(feature.tag());
    std::erase_if(begun, [](const QDS::RM_entity* entity) { return entity->GetWhole(); });
    return !begun.empty() && std::ranges::all_of(begun, &QDS::RM_entity::IsBlanked);
}
