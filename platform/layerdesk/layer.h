// The layers of the displayed part. Arrays have an entry for each of the 256, entry i for layer i + 1.
#pragma once
#include <bitset>
#include <vector>

#include "modelstore/layer_states.h"

constexpr int LAYER_invalid_layer = 3515000, LAYER_no_work_layer = 3515001, LAYER_invalid_category_name = 3515002,
              LAYER_category_exists = 3515003, LAYER_wrong_object = 3515004, LAYER_of_another_part = 3515005;

using LAYER_set = std::bitset<LAYER_count>;
std::vector<int> LAYER_ask_numbers(const LAYER_set& layers);  // the lowest first

bool base_Layer_IsUserLayer(int layer);
int base_Layer_AskWork();
void base_Layer_AskStates(int* states);
int base_Layer_SetStates(const int* states, bool fit_view = false);  // 0, or an error code with nothing changed
LAYER_set LAYER_ask_global_visible_mask();

// How many objects are on each layer of a part: those that can be shown, and the blanked ones. A body counts once.
void LAYER_count_objects(tag_t part, int mode, int* counts, int* other_counts);
