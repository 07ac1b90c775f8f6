// What lists of parts and components need to know.
#pragma once
#include <string>
#include <vector>

#include "corebase/om.h"

// Sorts parts, or components by their parts, and answers their names.
std::vector<std::string> ASSY_sort_parts_by_name(std::vector<tag_t>* parts, bool with_extension);
// Their names, with the folder where different parts share one.
std::vector<std::string> ASSY_label_parts(const std::vector<tag_t>& parts, const std::vector<std::string>& names);

// ---- Facts of the session, for applications that have such things ----
enum ASSY_object_type_e { ASSY_plain_part = 0, ASSY_design_element = 3, ASSY_design_subset = 7 };
ASSY_object_type_e& ASSY_object_type(tag_t part);

struct ASSY_old_component_s {  // one that its parent records without an occurrence
    tag_t component, part;
    std::string name;
};
std::vector<ASSY_old_component_s>& ASSY_find_immediate_old_comps(tag_t parent);
