// Arguments whose values are objects of the part.
#pragma once
#include "src/functions/call.h"
#include "widgetry/selection/sel.h"

std::string FUNC_write_objects(const FUNC_argument_s& argument);  // its value as it is, while it has none
SEL_list_s FUNC_read_objects(const std::string& value);
void FUNC_set_filter(QDUI_selection_s* selection, const std::vector<std::string>& selectable);
