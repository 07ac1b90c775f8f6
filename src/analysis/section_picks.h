// What the dialogs of sections have in common beside their faces: the curves that sections stand across.
#pragma once
#include "modelstore/solid.h"
#include "widgetry/selection/sel.h"

namespace QDS::ModlAOUI {

// In place of what is selected, as the user sees and picks them: in the work component.
void select(const std::vector<RM_entity*>& entities, bool highlights, QDUI_selection_s* selection);

}  // namespace QDS::ModlAOUI
