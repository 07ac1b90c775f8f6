// Which of its applications the user has the program in.
#pragma once
#include "corebase/om.h"

int AP_ask_application();
void AP_set_application(int application);
std::string AP_ask_application_name();  // empty when the present one has none
void AP_set_application_name(int application, const std::string& name);

// Parts of other applications than modelling have a type. The simulation's are these three.
enum AP_part_type_t { AP_mesh = 3, AP_simulation = 4, AP_mesh_assembly = 6 };
bool AP_is_type(tag_t part, int type);
