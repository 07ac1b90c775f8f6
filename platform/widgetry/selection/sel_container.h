// Containers: where a type of objects has one, picking such an object also picks what its collector finds.
#pragma once
#include "widgetry/selection/sel.h"

using SEL_CON_accept_t = std::function<bool(tag_t object, SEL_selected_object_s* entry)>;  // fills in the entry
using SEL_CON_collect_t = std::vector<SEL_selected_object_s> (*)(QDUI_selection_s* selection, tag_t container,
                                                                 const SEL_CON_accept_t& accepts);
int SEL_CON_register_ctx(int type, SEL_CON_collect_t collect);
void SEL_CON_unregister_container_ctx(int id);

std::vector<SEL_selected_object_s> SEL_CON_ask_contents(QDUI_selection_s* selection, tag_t container);
