// Which of its applications the user has the program in.
#pragma once
#include "corebase/om.h"

int AP_ask_application();
void AP_set_application(int application);

// Parts of other applications than modelling have a type. The simulation's are these three.
enum AP_part_type_t { AP_mesh = 3, AP_simulation = 4, AP_mesh_assembly = 6 };
bool AP_is_type(tag_t part, int type);
