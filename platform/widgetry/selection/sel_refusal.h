// For a filter procedure that knows why it refuses an object:  return SEL_refuse("it is no face");
#pragma once
#include <string>

struct QDUI_selection_s;
struct SEL_selected_object_s;

int SEL_refuse(std::string reason);
// A procedure that takes what belongs to the work part, wherever the user sees it.
int SEL_filter_work_part(SEL_selected_object_s* object, QDUI_selection_s* selection);
