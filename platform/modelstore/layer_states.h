// Which layers of a part can be seen and picked, and which one takes new objects.
#pragma once
#include <array>

#include "corebase/om.h"

constexpr int LAYER_count = 256;  // numbered from 1
enum LAYER_state_e { LAYER_invisible = 0, LAYER_visible = 1, LAYER_selectable = 2, LAYER_work = 3 };
using LAYER_states_t = std::array<int, LAYER_count>;  // entry i for layer i + 1

// At first all are selectable, and layer 1 is the work layer.
const LAYER_states_t& PART_ask_layer_states(tag_t part);
int PART_ask_layer_state(tag_t part, int layer);  // invisible for what is no layer
int PART_ask_work_layer(tag_t part);

// False, with nothing changed, unless all are states and just one is the work layer. The update tells of a display
// change of the part's record of layers, and of none of the objects on them.
bool PART_set_layer_states(tag_t part, const LAYER_states_t& states);
bool PART_set_layer_state(tag_t part, int layer, LAYER_state_e state);  // a former work layer becomes selectable
