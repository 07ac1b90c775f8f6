// Picks of faces for dialogs that take many. Whoever names a body or a feature means its faces, which take its place.
//
//   QDUI_selection_s selection;
//   selection.filter = UI_filter_for_faces();
//   selection.filter_procedure = UI_unpick_faces;
//   selection.callback = [&](auto*, auto*) { UI_replace_by_faces(&selection.selected); };
#pragma once
#include "widgetry/selection/sel.h"

SEL_filter_s UI_filter_for_faces(std::initializer_list<SEL_triple_s> and_also = {});
SEL_filter_s UI_filter_for_curves(SEL_filter_s and_also = {});  // and edges
void UI_replace_by_faces(SEL_list_s* list);  // what is gone from the model makes room for what is picked instead
int UI_unpick_faces(SEL_selected_object_s* object, QDUI_selection_s* selection);
