// Components whose part is new, and how components are shown while they are worked on.
#pragma once
#include <string>

#include "corebase/archive.h"

constexpr int ASSY_takes_no_components = 650024;  // raised for a piece part (modelstore/part_facts.h)

// An empty part, placed in the parent as it stands; answers the instance. The component is named after its part.
// Errors are raised, with nothing changed.
tag_t ASSY_create_component_part(tag_t parent, const std::string& part_name, bool inches);

// Whether components that have only their looks loaded are left so. For the session.
bool ASSY_ask_visualize_geometry();
void ASSY_set_visualize_geometry(bool on);
