// The layers that a view shows: those that its part shows, until it is given its own.
#pragma once
#include "layerdesk/layer.h"

LAYER_set base_Layer_AskVisibleInView(tag_t view);
// These answer false for what is no view. Whether a layer's objects can be picked stays the part's affair.
bool VIEW_set_visible_layers(tag_t view, const LAYER_set& visible);
bool VIEW_reset_layers_to_global(tag_t view);
