#include "layerdesk/layer.h"

#include "corebase/error_texts.h"
#include "modelstore/displayable.h"

static const ERROR_texts texts{
    {LAYER_invalid_layer, "A layer is a number from 1 to 256."},
    {LAYER_no_work_layer, "There has to be one work layer."},
    {LAYER_invalid_category_name,
     "A category's name begins with a letter, and has only letters, digits, blanks and _-.#"},
    {LAYER_category_exists, "A category of this name exists already."},
    {LAYER_wrong_object, "This cannot be done with one of the objects."},
    {LAYER_of_another_part,
     "What lies in a component has its layer in its own part. Make that the work part, or move the component."}};

std::vector<int> LAYER_ask_numbers(const LAYER_set& layers) {
    std::vector<int> numbers;
    for (int layer = 1; layer <= LAYER_count; ++layer)
        if (layers[layer - 1]) numbers.push_back(layer);
    return numbers;
}

bool base_Layer_IsUserLayer(int layer) { return layer >= 1 && layer <= LAYER_count; }
int base_Layer_AskWork() { return PART_ask_work_layer(CONTEXT_ask_root_part()); }
void base_Layer_AskStates(int* states) { std::ranges::copy(PART_ask_layer_states(CONTEXT_ask_root_part()), states); }

int base_Layer_SetStates(const int* states, bool) {
    LAYER_states_t all;
    std::copy_n(states, LAYER_count, all.begin());
    return PART_set_layer_states(CONTEXT_ask_root_part(), all) ? 0 : LAYER_no_work_layer;
}

LAYER_set LAYER_ask_global_visible_mask() {
    const LAYER_states_t& states = PART_ask_layer_states(CONTEXT_ask_root_part());
    LAYER_set mask;
    for (int i = 0; i < LAYER_count; ++i) mask[i] = states[i] != LAYER_invisible;
    return mask;
}

void LAYER_count_objects(tag_t part, int, int* counts, int* other_counts) {
    std::fill_n(counts, LAYER_count, 0);
    std::fill_n(other_counts, LAYER_count, 0);
    for (const QDS::DisplayableObject* object : RM_ask_displayable_objects(part))
        if (!object->GetWhole() && base_Layer_IsUserLayer(object->GetLayer()))
            ++(object->IsBlanked() ? other_counts : counts)[object->GetLayer() - 1];
}
