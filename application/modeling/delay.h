// What waits while the model's update is delayed.
#pragma once
#include "corebase/archive.h"

bool is_model_out_of_date(tag_t part);  // a feature of it, or of a component
