/*
 * Replaces what a selection holds with the given entities, each as it is shown in the work
 * component, and highlights the new list on request.
 */
#include "src/analysis/section_picks.h"

#include "modelstore/context.h"
#include "occtree/as_shown.h"

namespace QDS::ModlAOUI {

void select(const std::vector<RM_entity*>& entities, bool highlights, QDUI_selection_s* selection) {
    const tag_t component = CONTEXT_ask_work_occ();
    SEL_free_list(&selection->selected);
    for (const RM_entity* entity : entities)
        SEL_add_tag_to_list(&selection->selected, OCC_ask_as_shown(component, entity->tag()));
    if (highlights) SEL_highlight_list(&selection->selected);
}

}  // namespace QDS::ModlAOUI
