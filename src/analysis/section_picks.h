// What the dialogs of sections have in common: what they cut, and the curves that sections stand across.
#pragma once
#include "modelstore/solid.h"
#include "widgetry/sel.h"

namespace QDS::ModlAOUI {

// Whoever names a body or a feature means its faces, which take its place in the list.
SEL_filter_s filter_for_faces(std::initializer_list<SEL_triple_s> and_also);
void replace_by_faces(SEL_list_s* list);
int unpick_faces(SEL_selected_object_s* object, QDUI_selection_s* selection);  // the filter procedure for that

SEL_filter_s filter_for_profile();

// In place of what is selected, as the user sees and picks them: in the work component.
void select(const std::vector<RM_entity*>& entities, bool highlights, QDUI_selection_s* selection);

}  // namespace QDS::ModlAOUI
