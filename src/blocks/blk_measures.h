// What a block's dimensionality may be.
#pragma once
#include "widgetry/dialogs/mt_component.h"

const MT_property_option_s* BLK_list_measures();
