// For a filter procedure that knows why it refuses an object:  return SEL_refuse("it is no face");
#pragma once
#include <map>
#include <string>
#include <vector>

#include "corebase/om.h"

struct QDUI_selection_s;
struct SEL_selected_object_s;

int SEL_refuse(std::string reason);
// A procedure that takes what belongs to the work part, wherever the user sees it.
int SEL_filter_work_part(SEL_selected_object_s* object, QDUI_selection_s* selection);
// One that takes what is measured in the unit of the displayed part.
int SEL_filter_unit(SEL_selected_object_s* object, QDUI_selection_s* selection);

// Of several objects, those that were refused, by the reason.
using SEL_left_out_t = std::map<std::string, std::vector<tag_t>>;
void SEL_tell_left_out(const SEL_left_out_t& left_out);
